#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

#include "params/colour.h"

namespace purnel {

/// What is free to be sewn next, each with a rank of its own and its thread.
class ReadySet {
 public:
  bool empty() const { return by_rank_.empty(); }

  void add(std::size_t rank, Rgb thread) {
    by_rank_.emplace(rank, thread);
    by_thread_.emplace(thread, rank);
  }

  /// Takes out the lowest rank that needs no change from the thread in the needle, or else the lowest of all.
  std::size_t take(std::optional<Rgb> in_needle) {
    auto [rank, thread] = *by_rank_.begin();
    if (in_needle) {
      auto same = by_thread_.lower_bound({*in_needle, 0});
      if (same != by_thread_.end() && same->first == *in_needle) std::tie(thread, rank) = *same;
    }
    by_rank_.erase({rank, thread});
    by_thread_.erase({thread, rank});
    return rank;
  }

 private:
  std::set<std::pair<std::size_t, Rgb>> by_rank_;
  std::set<std::pair<Rgb, std::size_t>> by_thread_;
};

}  // namespace purnel

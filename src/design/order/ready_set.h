#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "params/colour.h"

namespace purnel {

/// What is free to be sewn next, each with a rank of its own and its thread.
class ReadySet {
 public:
  bool empty() const { return threads_.empty(); }

  void add(std::size_t rank, Rgb thread) {
    threads_.emplace(rank, thread);
    by_thread_.emplace(thread, rank);
  }

  /// Puts a rank that is free before the others when the thread has to be changed. Of several the one with
  /// the lowest `turn` goes first.
  void prefer(std::size_t rank, int turn) { preferred_.emplace(turn, rank); }

  /// The lowest rank that has this thread.
  std::optional<std::size_t> first_of(Rgb thread) const {
    auto first = by_thread_.lower_bound({thread, 0});
    if (first == by_thread_.end() || first->first != thread) return std::nullopt;
    return first->second;
  }

  /// Takes out the lowest rank that needs no change from the thread in the needle, or else the preferred one,
  /// or else the lowest of all.
  std::size_t take(std::optional<Rgb> in_needle) {
    std::optional<std::size_t> same = in_needle ? first_of(*in_needle) : std::nullopt;
    std::size_t rank = same ? *same : first_after_a_change();
    by_thread_.erase({threads_.at(rank), rank});
    threads_.erase(rank);
    return rank;
  }

 private:
  std::size_t first_after_a_change() {
    auto is_gone = [&](const auto& preferred) { return !threads_.contains(preferred.second); };
    while (!preferred_.empty() && is_gone(*preferred_.begin())) preferred_.erase(preferred_.begin());
    return preferred_.empty() ? threads_.begin()->first : preferred_.begin()->second;
  }

  std::map<std::size_t, Rgb> threads_;  // by rank
  std::set<std::pair<Rgb, std::size_t>> by_thread_;
  std::set<std::pair<int, std::size_t>> preferred_;  // may hold ranks that are taken
};

}  // namespace purnel

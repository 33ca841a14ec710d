#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <utility>
#include <vector>

namespace purnel {

/// Which of some numbered things belong together, when that comes to light pair by pair?
///
/// A set is known by its lowest member, so whoever goes through the things in order meets that one first.
/// For fewer than 2³² things.
class DisjointSets {
 public:
  using Number = std::uint32_t;

  /// Each thing starts in a set of its own.
  explicit DisjointSets(std::size_t count = 0) : earlier_(count) {
    std::iota(earlier_.begin(), earlier_.end(), Number{0});
  }

  /// No things so far. Those to come go into `room`, which the caller has reserved.
  explicit DisjointSets(std::vector<Number> room) : earlier_(std::move(room)) { earlier_.clear(); }

  /// One more thing, with the next number.
  void add() { earlier_.push_back(static_cast<Number>(earlier_.size())); }

  std::size_t first_of(std::size_t thing) {
    while (earlier_[thing] != thing) thing = earlier_[thing] = earlier_[earlier_[thing]];
    return thing;
  }

  void unite(std::size_t a, std::size_t b) {
    a = first_of(a);
    b = first_of(b);
    earlier_[std::max(a, b)] = static_cast<Number>(std::min(a, b));
  }

 private:
  std::vector<Number> earlier_;  // a lower member of the same set; the first one has its own number
};

}  // namespace purnel

#pragma once

#include <algorithm>
#include <cstddef>
#include <numeric>
#include <vector>

namespace purnel {

/// Which of some numbered things belong together, when that comes to light pair by pair?
///
/// A set is known by its lowest member, so whoever goes through the things in order meets that one first.
class DisjointSets {
 public:
  /// Each thing starts in a set of its own.
  explicit DisjointSets(std::size_t count = 0) : earlier_(count) {
    std::iota(earlier_.begin(), earlier_.end(), std::size_t{0});
  }

  /// One more thing, with the next number.
  void add() { earlier_.push_back(earlier_.size()); }

  std::size_t first_of(std::size_t thing) {
    while (earlier_[thing] != thing) thing = earlier_[thing] = earlier_[earlier_[thing]];
    return thing;
  }

  void unite(std::size_t a, std::size_t b) {
    a = first_of(a);
    b = first_of(b);
    earlier_[std::max(a, b)] = std::min(a, b);
  }

 private:
  std::vector<std::size_t> earlier_;  // a lower member of the same set; the first one has its own number
};

}  // namespace purnel

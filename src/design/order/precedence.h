#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Objects this near to each other (0.1 mm) may overlap once the cloth has moved.
inline constexpr double touching_gap = 5;

/// Which positions of a sewing order have to wait for which. Only later ones wait for earlier ones, so
/// something is always free to go next.
class Precedence {
 public:
  explicit Precedence(std::size_t positions) : successors_(positions) {}

  void add(std::size_t earlier, std::size_t later) { successors_[earlier].push_back(later); }

  /// Makes positions wait for the earlier ones that they touch. `touch(earlier, later)` is asked where their
  /// boxes come within `gap`, unless the one waits for the other anyway: a pile of n objects gives n edges,
  /// not n².
  void add_touching(std::span<const Box> boxes, double gap,
                    const std::function<bool(std::size_t, std::size_t)>& touch);

  const std::vector<std::size_t>& successors(std::size_t position) const { return successors_[position]; }

  /// For each position, for how many it waits.
  std::vector<std::size_t> waiting_counts() const;

 private:
  std::vector<std::vector<std::size_t>> successors_;
};

}  // namespace purnel

#include "stitch/satin/skeleton/overlap/gaps.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {

namespace {

using Index = std::ptrdiff_t;  // steps go both ways

Point turned(Point way, double angle) {
  return std::cos(angle) * way + std::sin(angle) * left_of(way);
}

/// Reads the samples as they were measured and writes a copy.
class GapFiller {
 public:
  explicit GapFiller(const ColumnSamples& samples)
      : measured_(samples.list),
        spacing_(samples.spacing),
        last_(std::ssize(measured_) - 1),
        filled_(measured_) {}

  std::vector<ColumnSample> fill(bool carry_start, bool carry_end) && {
    Index before = -1;
    for (Index i = 0; i <= last_; ++i) {
      if (!at(i).kept) continue;
      if (before < 0)
        continue_by_arc(i, -1, carry_start);
      else if (i > before + 1)
        bridge(before, i);
      before = i;
    }
    continue_by_arc(before, 1, carry_end);
    return std::move(filled_);
  }

 private:
  const ColumnSample& at(Index i) const { return measured_.at(static_cast<std::size_t>(i)); }
  ColumnSample& filled_at(Index i) { return filled_.at(static_cast<std::size_t>(i)); }

  /// Over how many samples the direction at a kept one is taken.
  Index lead_of(Index i) const {
    return std::max<Index>(to_count<Index>(std::round(0.5 * at(i).sides.width())), 2);
  }

  /// The direction in which the line arrives at a kept sample, going up the list (1) or down (−1).
  Point heading(Index i, Index step) const {
    return unit(at(i).point - at(std::clamp<Index>(i - step * lead_of(i), 0, last_)).point);
  }

  /// A cubic Hermite curve, on which the width changes evenly.
  void bridge(Index before, Index after) {
    const ColumnSample &from = at(before), &to = at(after);
    double size = distance(from.point, to.point);
    Point leaving = heading(before, 1), arriving = -heading(after, -1);
    if (!is_direction(leaving) || !is_direction(arriving)) leaving = arriving = unit(to.point - from.point);
    for (Index i = before + 1; i < after; ++i) {
      double t = static_cast<double>(i - before) / static_cast<double>(after - before), t2 = t * t,
             t3 = t2 * t;
      ColumnSample& sample = filled_at(i);
      sample.point = (2 * t3 - 3 * t2 + 1) * from.point + (t3 - 2 * t2 + t) * size * leaving +
                     (3 * t2 - 2 * t3) * to.point + (t3 - t2) * size * arriving;
      Point tangent = unit((6 * t2 - 6 * t) * from.point + (3 * t2 - 4 * t + 1) * size * leaving +
                           (6 * t - 6 * t2) * to.point + (3 * t2 - 2 * t) * size * arriving);
      sample.normal = cross(tangent, sample.normal) < 0 ? -left_of(tangent) : left_of(tangent);
      sample.sides = {from.sides.left + t * (to.sides.left - from.sides.left),
                      from.sides.right + t * (to.sides.right - from.sides.right)};
    }
  }

  /// Of the line as it arrives at a kept sample, but never so tight that the inner rail would fold. 0 where
  /// too little of it is good to tell.
  double curvature(Index i, Index step) const {
    Index lead = lead_of(i), near = i - step * lead, far = near - step * lead;
    if (far < 0 || far > last_) return 0;
    for (Index k = std::min(near, far); k <= std::max(near, far); ++k)
      if (!at(k).good) return 0;
    double turn = turn_angle(unit(at(near).point - at(far).point), heading(i, step));
    double tightest = 1 / (std::fmax(at(i).sides.left, at(i).sides.right) + 1);
    return std::clamp(turn / (static_cast<double>(lead) * spacing_), -tightest, tightest);
  }

  void continue_by_arc(Index outermost, Index step, bool carried) {
    const ColumnSample& from = at(outermost);
    Point direction = heading(outermost, step);
    if (!is_direction(direction)) return;
    double bend = curvature(outermost, step), side = cross(from.normal, direction) > 0 ? -1 : 1;
    Point point = from.point;
    double along = 0;
    for (Index i = outermost + step; i >= 0 && i <= last_; i += step) {
      point += spacing_ * turned(direction, (along + spacing_ / 2) * bend);
      along += spacing_;
      filled_at(i) = {.point = point,
                      .normal = side * left_of(turned(direction, along * bend)),
                      .sides = from.sides,
                      .good = at(i).good,
                      .carried = carried};
    }
  }

  const std::vector<ColumnSample>& measured_;
  double spacing_;
  Index last_;
  std::vector<ColumnSample> filled_;
};

}  // namespace

std::vector<ColumnSample> refill_gaps(const ColumnSamples& samples, bool carry_start, bool carry_end) {
  return GapFiller(samples).fill(carry_start, carry_end);
}

}  // namespace purnel

#pragma once

#include <optional>

#include "geom/segment_index.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

/// Two places further apart than this, 9.6 mm, are never tied by a sync pair.
inline constexpr double longest_sync = 96;

/// A rail that is asked for directions and hit by rays. Borrows the rail's points.
class RailProbe {
 public:
  explicit RailProbe(const Polyline& rail, bool closed = false);

  const RailTable& table() const { return table_; }
  double length() const { return table_.total(); }

  /// The point at arc length `s`, which stops at the ends, or goes round and round in a ring column.
  Point at(double s) const;

  /// The direction from `reach` before `s` to `reach` after it.
  Point tangent(double s, double reach = 2) const { return unit(at(s + reach) - at(s - reach)); }

  struct Hit {
    double along = 0;  // arc length on the rail
    double distance = 0;
    Point direction;  // of the ray
  };

  /// Where a ray first meets the rail, its own start apart. `direction` is a unit vector.
  std::optional<Hit> cast(Point from, Point direction) const;

  /// The nearer hit of the two rays square to `tangent`; the left one of equals.
  std::optional<Hit> cast_across(Point from, Point tangent) const;

 private:
  RailTable table_;
  SegmentIndex segments_;
  bool closed_;
};

}  // namespace purnel

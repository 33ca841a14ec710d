#pragma once

#include <optional>
#include <span>
#include <vector>

#include "design/travel/nearby/edge_grid.h"
#include "geom/point.h"

namespace purnel {

/// Closed lines that thread can follow.
class TravelOutline {
 public:
  /// Each ring has its first point again at its end.
  explicit TravelOutline(std::vector<Polyline> rings);

  struct Place {
    std::size_t ring = 0;
    double along = 0;  // from the ring's start
  };
  /// The place nearest to a point; none when that lies over 1.5 mm away.
  std::optional<Place> nearest(Point point) const;

  double length(std::size_t ring) const { return along_[ring].back(); }
  Point at(const Place& place) const;

  /// The ring's own points between two places on it, in the order in which the way passes them.
  Polyline between(const Place& start, const Place& end, bool forward) const;

 private:
  std::vector<Polyline> rings_;
  std::vector<std::vector<double>> along_;  // of each point of each ring
  EdgeGrid edges_;
};

/// A way along an outline from near one point to near another, whichever way round is shorter: the
/// stitches after `from` up to and including `to`. None when the points lie at different rings or over
/// 1.5 mm off, or when the way is longer than allowed.
std::optional<Polyline> outline_travel(const TravelOutline& outline, Point from, Point to,
                                       double most_length);

/// Lines as running stitches of at most 3 mm each, without the first point of each line and without the
/// very last point, which the next stitch brings. Empty when they aren't sewable.
Polyline travel_run_stitches(std::span<const Polyline> lines);

}  // namespace purnel

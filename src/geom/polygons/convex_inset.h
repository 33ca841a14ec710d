#pragma once

#include <optional>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Shrinks one convex ring by many different depths: what `offset_shape` gives, in a small part of its time.
/// Every edge moves inwards, and those that their neighbours overtake drop out.
class ConvexInset {
 public:
  /// `ring` is simple. None unless it turns the same way, noticeably, at every point.
  static std::optional<ConvexInset> of(const Ring& ring);

  /// Runs the way the ring does and starts at its leftmost point. Empty when nothing is left.
  Ring shrunk_by(double depth) const;

 private:
  /// The line of the places with `dot(place, inwards) == level`.
  struct Edge {
    Point inwards;
    double level = 0;
  };

  std::vector<Edge> edges_;
  double way_round_ = 1;  // the sign of its area
};

}  // namespace purnel

#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/polyline.h"

namespace purnel {

/// Measures places by a smoothed guide: in its frame x is the length along it and y the distance to its left.
///
/// Beyond its ends the guide goes straight on. Past the centre of a bend the frame folds over; whoever uses
/// it has to stay clear of that, by `curvature_at`.
class GuideFrame {
 public:
  /// None for a guide of over 2 m, or of under 2 mm before or after smoothing.
  static std::optional<GuideFrame> of(std::span<const Point> guide, int smoothing_passes);

  /// Into the frame. With `hint`, the x of a point nearby, only that stretch of the guide is looked at.
  Point guide_project(Point point, std::optional<double> hint = std::nullopt) const;
  Point to_design(Point place) const;

  /// Positive where the guide turns left. It changes every `step`.
  double curvature_at(double along) const;
  double step() const { return step_; }
  double total_length() const { return static_cast<double>(curvatures_.size()) * step_; }

 private:
  GuideFrame(Polyline points, double step);

  std::size_t segment_at(double along) const;
  PathSample guide_point_at(double along) const;
  double nearest_along(Point point, std::optional<double> hint) const;

  Polyline points_;
  std::vector<Point> tangents_;     // at the points
  std::vector<double> curvatures_;  // between them
  double step_;
};

}  // namespace purnel

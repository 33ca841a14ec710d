#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "geom/curves/cubic.h"
#include "geom/point.h"

// Evenly spaced points along lines and curves. Their number has a cap, so that no outline exhausts memory.

namespace purnel {

struct Resampled {
  std::vector<Point> points;
  double spacing = 0;  // the one actually used: the whole length divided by the number of steps

  /// A length as the nearest whole number of steps.
  std::size_t steps_in(double length) const;
};

/// At least 8 points, from the ring's first one on. None for fewer than 3 points, for points that aren't
/// finite, and for a ring no longer than `spacing`.
std::optional<Resampled> resample_ring(std::span<const Point> ring, double spacing);

/// Both ends stay exactly. None for a line without length or with points that aren't finite.
std::optional<Resampled> resample_at_equal_steps(std::span<const Point> line, double step);

/// About one point a `step`, and at least 9 on each cubic, both of its ends among them.
std::vector<Point> sample_cubics(std::span<const FitCubic> cubics, double step);

}  // namespace purnel

#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

// Gaussian smoothing along evenly spaced points. `sigma` counts points, not pixels.

namespace purnel {

/// Weights that sum to 1 and reach three sigmas to each side; sigma is at least 0.3.
std::vector<double> gaussian_kernel(double sigma);

/// Rings of fewer than 3 points stay as they are.
Ring smooth_ring(std::span<const Point> ring, double sigma);

/// `smooth_polyline` takes a smaller sigma as this one.
inline constexpr double least_line_sigma = 0.4;

/// Both ends stay exactly, and a straight end isn't drawn in. Lines of up to 4 points stay as they are.
Polyline smooth_polyline(std::span<const Point> line, double sigma);

}  // namespace purnel

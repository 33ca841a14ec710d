#pragma once

#include <span>

#include "geom/point.h"

namespace purnel {

/// Positive when the ring runs clockwise on the screen, where y grows downwards.
double signed_area(std::span<const Point> ring);

/// The area of the first ring less that of all others, whichever way they run.
double area_without_holes(std::span<const Ring> rings);

/// Of rings whose holes run against their outlines, as the polygon operations give them.
double shape_area(std::span<const Ring> rings);

/// Its closing edge included.
double ring_length(std::span<const Point> ring);

/// Of all rings together.
double outline_length(std::span<const Ring> rings);

/// The width of a long band with this area and this outline, 2 · area / length. `rings` holds the outline
/// first.
double band_width(std::span<const Ring> rings);

/// Whether a shape with this area and this outline is a dot: hardly longer than wide, be it a disc or a
/// square.
bool is_dot(double area, double outline);

}  // namespace purnel

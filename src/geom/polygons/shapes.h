#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

// Areas in, areas out. The rings of every result are simple and don't cross or overlap; all outer
// boundaries of all results run one way round and all holes the other, so either fill rule reads a
// result alike, and the rings of several results put together are their union under the non-zero rule.
// The order of polygons and the first point of each ring are the same in every run.
//
// Rings of under 3 points count for nothing, nor does one with a coordinate that is not finite or
// beyond 10 m.

namespace purnel {

/// One connected area: its outer boundary first, then its holes.
using OverlayPolygon = std::vector<Ring>;

struct FilledShape {
  Shape rings;
  FillRule rule = FillRule::NonZero;
};

/// The separate areas of a shape read under `rule`.
std::vector<OverlayPolygon> overlay_shape(std::span<const Ring> rings, FillRule rule);

/// The same for a result of `normalize_shape`, which isn't worked out again.
std::vector<OverlayPolygon> overlay_normalized(Shape shape);

/// All rings of all polygons in one list.
Shape overlay_to_rings(std::vector<OverlayPolygon> polygons);

Shape normalize_shape(std::span<const Ring> rings, FillRule rule);

/// A less B; `b` is read under the non-zero rule.
Shape subtract_shapes(std::span<const Ring> a, FillRule rule, std::span<const Ring> b);

/// What A and B have in common; `b` is read under the non-zero rule.
Shape intersect_shapes(std::span<const Ring> a, FillRule rule, std::span<const Ring> b);

/// What at least one of the shapes covers; they must be results of these operations.
Shape union_shapes(std::span<const Shape> shapes);
Shape union_filled_shapes(std::span<const FilledShape> shapes);

Shape clip_shapes_to_rect(std::span<const Ring> rings, const Box& rect);

/// In radians. An offset cuts off the point of a sharper corner.
inline constexpr double sharpest_kept_corner = 0.5;

/// The shape grown by `d`, or shrunk when it is negative.
Shape offset_shape(std::span<const Ring> rings, FillRule rule, double d);

/// The same for a result of `normalize_shape`, which isn't worked out again.
Shape offset_normalized(std::span<const Ring> rings, double d);

/// The separate areas of a shape, without the edges that are too short to have a direction.
std::vector<OverlayPolygon> areas_to_offset(std::span<const Ring> rings, FillRule rule);

/// What the rings wind round more often the way of an outer boundary than the other way. Their points must
/// be finite, and may lie some way beyond 10 m.
Shape wound_forwards(std::span<const Ring> rings);

}  // namespace purnel

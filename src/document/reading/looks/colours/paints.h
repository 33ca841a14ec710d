#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/design_object.h"
#include "document/reading/looks/colours/brushes.h"
#include "svg/tree.h"

namespace purnel {

/// Below this, more shows of what lies under a paint than of the paint. Drawing programs write a half as
/// 0.498.
inline constexpr double least_solid_opacity = 0.49;

/// What lets less through looks as it is painted.
inline constexpr double nearly_solid = 0.98;

/// Of a line that is as wide one sees that it lies on its shape with one half, and beside it with the other.
inline constexpr double broad_line = 20;

struct ObjectPaint {
  const SvgPaint& paint;
  double opacity = 1;
};

/// What the drawing paints an object with; none for embroidery letters without a fill. The opacity is without
/// that of the groups around it.
std::optional<ObjectPaint> paint_of(const SvgTree& tree, const DesignObject& object);

/// What a paint comes to at one place of an object.
struct PaintedPlace {
  Point place;
  Rgb colour;
  double opacity = 1;
};

/// Some dozen places, spread evenly over an area or along lines.
std::vector<PaintedPlace> painted_places(const SvgTree& tree, Brushes& brushes, const DesignObject& object,
                                         const ObjectPaint& look);

/// The first one that is painted with a pattern.
const DesignObject* first_pattern(const SvgTree& tree, std::span<const DesignObject* const> objects);

}  // namespace purnel

#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/design_object.h"
#include "svg/tree.h"

namespace purnel {

/// Below this, more shows of what lies under a paint than of the paint.
inline constexpr double least_solid_opacity = 0.5;

struct ObjectPaint {
  const SvgPaint& paint;
  double opacity = 1;
};

/// What the drawing paints an object with; none for embroidery letters without a fill. The opacity is without
/// that of the groups around it.
std::optional<ObjectPaint> paint_of(const SvgTree& tree, const DesignObject& object);

/// What a gradient comes to at some dozen places, spread evenly over an object. Empty where it can't be
/// told.
std::vector<GradientStop> gradient_samples(const SvgTree& tree, const DesignObject& object,
                                           const SvgGradient& gradient);

/// Which of a tree's objects has a gradient that shows, over a third of it or more, in other colours than
/// the first one, in which it is sewn? Null when none has.
const DesignObject* first_gradient(const SvgTree& tree, std::span<const DesignObject* const> objects);

/// The first one that is painted with a pattern, and so sewn in black.
const DesignObject* first_pattern(const SvgTree& tree, std::span<const DesignObject* const> objects);

}  // namespace purnel

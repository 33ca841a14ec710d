#pragma once

#include <functional>
#include <optional>
#include <span>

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

/// Whether a gradient has such colours on a third of an object or more. False where that can't be told.
bool shows_over_a_third(const SvgTree& tree, const DesignObject& object, const SvgGradient& gradient,
                        const std::function<bool(const GradientStop&)>& is_such);

/// Which of a tree's objects has a gradient that shows, over a third of it or more, in other colours than
/// the first one, in which it is sewn? Null when none has.
const DesignObject* first_gradient(const SvgTree& tree, std::span<const DesignObject* const> objects);

/// The first one that is painted with a pattern, and so sewn in black.
const DesignObject* first_pattern(const SvgTree& tree, std::span<const DesignObject* const> objects);

}  // namespace purnel

#pragma once

#include <span>
#include <vector>

#include "document/design_object.h"
#include "geom/point.h"

// Which letters would a fill blur, so that they are better satin? And what does that take?

namespace purnel {

/// A fill blurs strokes that are hardly wider, however high the letters are.
inline constexpr double widest_blurred = 12;

/// A fill of lower capitals can't be read, however bold they are.
inline constexpr double lowest_filled_capitals = 60;

/// The mean one of these letters, in 0.1 mm.
double stroke_width(const std::vector<DesignObject*>& letters);

/// What satin takes to find out how the columns of an area meet, which `normalize_shape` has made.
double steps_for_satin(std::span<const Ring> area);

}  // namespace purnel

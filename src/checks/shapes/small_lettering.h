#pragma once

#include <span>

#include "geom/point.h"

namespace purnel {

/// Whether most of an object's shapes are letters less than `lowest` high: strokes of about the same height,
/// side by side.
bool looks_like_small_lettering(std::span<const Shape> shapes, double lowest);

}  // namespace purnel

#pragma once

#include <span>

#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

enum class Likeness : bool { ByRgb, ByOklab };

/// Makes one colour of two that look alike and whose pixels are much mingled: noise has split an even area
/// between them. The `protected_colours` stay as they are.
void merge_touching_colours(QuantisedPicture& quantised, PixelGrid grid,
                            std::span<const Rgb> protected_colours, Likeness likeness);

}  // namespace purnel

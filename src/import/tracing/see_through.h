#pragma once

#include "image/rgba_image.h"

namespace purnel {

/// Gives what is evenly see-through the colour that it has on white, and makes it solid. Else the tracer
/// would sew its paint at full strength, or find nothing there. Soft shadows and glows stay as they are, and
/// so does the clear sheet. `thread` is the width of one, in pixels.
void lay_on_white(RgbaImage& picture, double thread);

}  // namespace purnel

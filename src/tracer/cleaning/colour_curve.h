#pragma once

#include "image/rgba_image.h"

namespace purnel {

/// Whether 95 % of the opaque pixels lie along one plane curve through the colours, as those of a grey
/// picture or of a gradient do. A few colours explain such a picture well without its being flat.
bool colours_on_a_curve(const RgbaImage& picture);

}  // namespace purnel

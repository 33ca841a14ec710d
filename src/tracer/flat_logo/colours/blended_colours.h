#pragma once

#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Makes one colour of two close ones when the picture holds all the shades between them, so that a soft
/// gradient or a noisy area doesn't fall into patches. Colours that only meet at an edge stay, in their
/// order.
std::vector<Rgb> merge_blended_colours(const LogoPicture& picture, std::vector<Rgb> palette);

}  // namespace purnel

#pragma once

#include <string>
#include <vector>

#include "fonts/font_face.h"

namespace purnel {

/// The faces in a font file or collection; none when it is damaged or has no outlines.
std::vector<FontFace> faces_in_file(const std::string& file);

}  // namespace purnel

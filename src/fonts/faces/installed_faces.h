#pragma once

#include <vector>

#include "fonts/font_face.h"

namespace purnel {

/// The TrueType and CFF faces of the system and of the user, in the order of their files' names. They come
/// from fontconfig's cache: no font file is opened.
std::vector<FontFace> installed_faces();

}  // namespace purnel

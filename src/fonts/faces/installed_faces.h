#pragma once

#include <string>
#include <vector>

#include "fonts/font_face.h"

namespace purnel {

/// The TrueType and CFF faces of the system and of the user, in the order of their files' names. They come
/// from fontconfig's cache: no font file is opened.
std::vector<FontFace> installed_faces();

/// The families that viewers look for in place of a text's list, in their order: to those that it names, the
/// system's rules add what may stand in for each, and at last for its generic word. A text without such a
/// word gets one.
std::vector<std::string> with_stand_ins(const std::vector<std::string>& families);

}  // namespace purnel

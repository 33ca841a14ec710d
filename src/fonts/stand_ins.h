#pragma once

#include <string>
#include <vector>

#include "fonts/font_face.h"

namespace purnel {

/// The faces that viewers take for a text that lists these families, generic words included, the most fitting
/// first. Where the system has no rules for that, they are those families that are there. Never a font of
/// signs or in colours.
std::vector<const FontFace*> stand_ins(const std::vector<std::string>& families, const FaceStyle& style);

}  // namespace purnel

#pragma once

#include <set>
#include <string>
#include <string_view>

#include "fonts/font_face.h"

namespace purnel {

// Which characters of a text a font can't draw.

/// Whether a character leaves a mark: blanks, control characters, joiners and the like don't.
bool is_visible_character(char32_t c);

/// The visible characters that the family's embroidery font or regular face lacks, each once, in the order in
/// which they first appear; none for a family that isn't there.
std::u32string missing_characters(std::string_view family, std::string_view text);

/// The scripts of which the face has fewer than half of the letters that the text uses: fonts for one script
/// often have a few letters of others, such as the Greek ones of formulas.
std::set<std::string_view> lacked_scripts(const FontFace& face, std::u32string_view text);

}  // namespace purnel

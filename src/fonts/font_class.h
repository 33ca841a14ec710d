#pragma once

#include <cstdint>

namespace purnel {

class Font;
struct FontFace;

/// The kind of letter that a face has. The numbers are stored in designs.
enum class FontClass : std::uint8_t {
  Serif = 0,
  SansSerif = 1,
  Script = 2,
  Monospace = 3,
  Unclassified = 255
};

/// By what the font's tables say; where they are silent, by the shape of its capital I.
FontClass classify_font_face(const Font& font);

/// Whether signs stand in the places of A to Z, as in fonts of arrows and hearts.
bool is_symbol_face(const FontFace& face);

}  // namespace purnel

#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"
#include "fonts/bx/bx_glyph.h"

namespace purnel {

// BX files: embroidery fonts, whose letters are stitches. Numbers are little-endian.
//
//   "BX001"
//   the header, see bx_texts.h
//   "BRITONLEAPDIG003", a byte, and in a u32 the size of the letters
//   the letters, see bx_letters.h: a bzip2 stream without its first four bytes
//
// There is also a kind whose letters are shapes. It has no such stream, or no stitches in it, and isn't read.

/// Never changed, so any number of threads may ask it.
struct BxFont {
  std::string name;
  std::optional<std::string> notice;  // of its maker's rights
  std::optional<std::string> usage;
  std::map<char32_t, BxGlyph> letters;
  double letter_height = 0;  // of a capital above the baseline, in font units: what a font size stands for

  /// A letter that the font has only in the other case is drawn in that. Null when it has neither.
  const BxGlyph* glyph(char32_t character) const;
};

/// `fallback_name` serves when the file doesn't say its own. Throws an `Error` when no letter can be read;
/// single damaged letters are left out.
BxFont parse_bx_font(ByteView bytes, std::string_view fallback_name);

BxFont load_bx_font(const std::filesystem::path& path);

/// The name that `parse_bx_font` would give it, without unpacking anything.
std::string bx_font_name(ByteView bytes, std::string_view fallback_name);

}  // namespace purnel

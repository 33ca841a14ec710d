#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "fonts/bx/bx_font.h"
#include "geom/transform.h"

namespace purnel {

struct SvgText;
struct TextStyle;

/// One character of a text in an embroidery font, in the element's own units.
struct BxLetter {
  const BxGlyph* glyph = nullptr;  // null for one that is blank, hidden or not in the font
  Transform transform;             // from the font's units
  std::array<Point, 4> quad;       // its room in the line: top start, top end, bottom end, bottom start
  std::size_t char_number = 0;     // its place in `SvgText::dx`
};

/// A text in an embroidery font. Capitals are as tall as the font size, and letters stand stitch to stitch,
/// with nothing but the letter spacing between them. A chunk is set as its first span says.
struct BxText {
  std::shared_ptr<const BxFont> font;
  std::vector<BxLetter> letters;  // without those beyond the ends of their path
  std::u32string missing;         // the characters that would have shown, each once
  bool overruns_path = false;
};

/// The first family that a style calls by name, if that is an embroidery font, even one that can't be read.
std::optional<std::string> bx_family(const TextStyle& style);

/// The text's first span decides for all of it. Null unless its `bx_family` can be read.
std::shared_ptr<const BxFont> bx_font_for_text(const SvgText& text);

/// Needs the text's chunks. None unless it is in an embroidery font.
std::optional<BxText> lay_out_bx_text(const SvgText& text);

/// How wide a blank is that the font has no letter for, in font sizes.
inline constexpr double bx_blank_width = 0.33;

}  // namespace purnel

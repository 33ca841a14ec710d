#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "svg/text.h"
#include "svg/text/font_choice.h"

namespace purnel {

/// Glyphs that are moved and turned together: a letter with its accents, or a ligature.
struct Cluster {
  struct Glyph {
    std::uint32_t id = 0;
    Point place;  // in the font's units, from the cluster's start on the baseline
  };

  std::size_t start = 0;  // its characters
  std::size_t end = 0;
  std::size_t element = 0;
  std::shared_ptr<const Font> font;
  std::vector<Glyph> glyphs;
  double scale = 1;    // from the font's units to the text's
  double advance = 0;  // in the text's units
  double spacing = 0;  // the room that letter and word spacing ask for after it
};

/// The clusters of a chunk from left to right. `fonts` are those of the text's elements.
std::vector<Cluster> shape_chunk(const SvgText& text, const TextChunk& chunk,
                                 const std::vector<StyleFonts>& fonts, FontChoice& choice);

}  // namespace purnel

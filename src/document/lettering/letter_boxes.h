#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "document/document.h"

namespace purnel {

// Where each letter of a lettering stands, so that stitches can be told apart by their letter.

/// The room that one letter takes in its line. Blanks have one too, and a ligature has one in all; the
/// numbers in `Params::letters` count these.
struct LetterBox {
  std::array<Point, 4> corners;  // top left, top right, bottom right, bottom left, as the letter stands

  std::optional<LetterJoin> join;  // this letter's own, from `Params::letters`

  /// The lettering's rule for letters that are at most `near_distance` apart.
  std::optional<LetterJoin> near_join;
  double near_distance = 0;
};

/// The boxes of one object from left to right, line by line, each with its own `join`. None unless it is
/// lettering.
std::vector<LetterBox> glyph_outlines(const Document& document, std::size_t index,
                                      const std::vector<std::pair<std::uint64_t, LetterJoin>>& letters);

/// By the objects' places, in their order; never an empty list.
using LetterGlyphs = std::vector<std::pair<std::size_t, std::vector<LetterBox>>>;

/// The boxes of all letterings that say how their letters are to be joined.
LetterGlyphs lettering_glyph_sizes(const Document& document);

}  // namespace purnel

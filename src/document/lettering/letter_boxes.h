#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "document/document.h"
#include "document/lettering/letter_box.h"

namespace purnel {

// Where each letter of a lettering stands, so that stitches can be told apart by their letter.

/// The boxes of one object from left to right, line by line, each with its own `join`. None unless it is
/// lettering.
std::vector<LetterBox> glyph_outlines(const Document& document, std::size_t index,
                                      const std::vector<std::pair<std::uint64_t, LetterJoin>>& letters);

/// The boxes of all letterings that say how their letters are to be joined.
LetterGlyphs lettering_glyph_sizes(const Document& document);

}  // namespace purnel

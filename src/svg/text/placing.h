#pragma once

#include <vector>

#include "svg/text.h"
#include "svg/text/chunks.h"
#include "svg/text/shaping.h"

namespace purnel {

/// Sets shaped letters where a text asks for them: by their shifts, `textLength`, each chunk's place and
/// anchor, its path, and the baselines. `lines` has the clusters of each chunk, `fonts` those of each
/// element.
std::vector<PositionedGlyph> place_glyphs(const SvgText& text, const std::vector<std::vector<Cluster>>& lines,
                                          const std::vector<CharacterPlace>& places,
                                          const std::vector<StyleFonts>& fonts);

}  // namespace purnel

#pragma once

#include <cstddef>
#include <optional>
#include <unordered_set>
#include <vector>

#include "document/document.h"
#include "svg/text/bx_text.h"

namespace purnel {

/// What a text in an embroidery font sews and what it covers, letter by letter, in 0.1 mm on the page.
struct BxTextOutlines {
  std::vector<Polyline> stitch_lines;
  Shape fill_rings;
};

/// Places the letters of one drawing's embroidery fonts, until they have more stitches than can be sewn.
class BxOutliner {
 public:
  /// `frame` leads from the text's units to pixels. None for a text that is too much.
  std::optional<BxTextOutlines> bx_glyph_outlines(const BxText& text, const Transform& frame);

 private:
  std::size_t points_ = 0;
  std::size_t cells_ = 0;
  std::unordered_set<const BxGlyph*> traced_;
};

/// Whether an object's `edited` stitches are those of its embroidery font. They are laid anew whenever the
/// design is read, and follow their element by themselves.
bool has_font_stitches(const Document& document, const DesignObject& object);

}  // namespace purnel

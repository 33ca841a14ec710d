#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "fonts/font.h"
#include "svg/style/text_style.h"
#include "svg/text/bx_text.h"
#include "svg/text/text_path.h"
#include "svg/tree.h"

namespace purnel {

// A `text` element: what it says, and where its letters come to lie. Lengths are in the element's own units;
// the `SvgNode` that holds it has its id and the transform to the page.

struct TextOnPath {
  std::shared_ptr<const TextPath> path;  // never null; one that isn't there has no length
  double start_offset = 0;
};

/// The `text` element itself, or a `tspan` or `textPath` in it, with all that it inherits.
struct TextElement {
  std::size_t parent = 0;  // the first element is the `text`, and its own parent
  std::size_t start = 0;   // its characters, those of the elements in it included
  std::size_t end = 0;

  TextStyle style;
  bool visible = true;
  std::optional<SvgFill> fill;
  std::optional<SvgStroke> stroke;

  std::vector<double> x, y, dx, dy, rotate;  // for its first character, its second, and so on
  std::optional<double> text_length;
  bool stretches_glyphs = false;  // to come to `text_length`; else only the gaps between them change
  std::optional<TextOnPath> on_path;
};

/// Characters that stand in one element, and so look alike.
struct TextSpan {
  std::size_t start = 0;
  std::size_t end = 0;
  std::size_t element = 0;
};

/// Characters that are set, and anchored, as one line. One begins at each x or y, and at each end of a
/// `textPath`. An empty element with an x or y gives an empty one, with one empty span.
struct TextChunk {
  std::size_t start = 0;
  std::size_t end = 0;
  std::optional<double> x;  // on a path it counts along the path
  std::optional<double> y;
  TextAnchor anchor = TextAnchor::Start;
  std::optional<TextOnPath> on_path;
  std::vector<TextSpan> spans;
};

struct PositionedGlyph {
  std::shared_ptr<const Font> font;  // with the variations that its style asks for
  std::uint32_t id = 0;
  Transform transform;    // from the font's units, y up, to the element's
  std::size_t start = 0;  // the characters of the letter or ligature that it is part of
  std::size_t end = 0;
  std::size_t element = 0;
};

/// The contours of neighbouring glyphs of one element, to be filled by the non-zero rule.
struct TextOutline {
  std::size_t element = 0;
  std::vector<PathCommand> commands;
};

/// A font that a text asks for in vain.
struct MissingFont {
  std::string name;
  std::string stand_in;  // the family that draws the text, but for letters that it lacks
  friend bool operator==(const MissingFont&, const MissingFont&) = default;
};

struct SvgText {
  // What the file says:
  std::u32string characters;          // without the white space that doesn't count
  std::vector<TextElement> elements;  // in the order of their start tags
  bool is_lettering = false;          // the `dx` of its `text` has a place for each line break

  // What follows from it without any font:
  std::vector<TextChunk> chunks;
  /// The shift before each character. Both lists have one more place after each chunk: character i, which
  /// stands in chunk k, has place i + k.
  std::vector<double> dx, dy;

  // And with fonts:
  /// Chunk by chunk, from left to right. Blanks and hidden letters have glyphs, those beyond the ends of
  /// their path have none.
  std::vector<PositionedGlyph> glyphs;
  std::vector<TextOutline> outlines;  // of all that is visible and has a fill or a stroke
  /// The first name of each list of which no family was there, and the embroidery fonts that it asks for.
  std::vector<MissingFont> missing_fonts;
  std::u32string boxed_letters;    // that their font lacks, each once: its box is filled in their place
  std::u32string missing_letters;  // the others that it lacks: its box is blank, or they have no fill
  bool overruns_path = false;      // letters that would have shown lie beyond its ends
  bool has_no_font = false;        // not even one to stand in

  /// In an embroidery font it has this in place of glyphs and outlines.
  std::optional<BxText> bx;

  std::u32string_view text(std::size_t start, std::size_t end) const {
    return std::u32string_view(characters).substr(start, end - start);
  }
};

}  // namespace purnel

/*
 * Finds the room of each letter in a lettering. The glyphs of the object's laid-out text become
 * boxes with four corners, which are carried into the design's coordinates and then matched by
 * number with the joins that the object's parameters name. The function for a whole document does
 * this for the letterings that have such joins or a `link`, and adds the `link` to every box.
 */
#include "document/lettering/letter_boxes.h"

#include "base/text/unicode.h"
#include "document/lettering/read_lettering.h"
#include "document/reading/flatten.h"
#include "svg/text.h"

namespace purnel {

namespace {

/// From the font's ascender to its descender, and across the glyph's advance.
std::array<Point, 4> glyph_box(const PositionedGlyph& glyph) {
  // Each corner goes through the glyph's own transform, so a letter on an arc or a guide gets a
  // tilted box.
  double width = glyph.font->advance(glyph.id);
  double top = glyph.font->ascender(), bottom = glyph.font->descender();
  const Transform& place = glyph.transform;
  return {place({0, top}), place({width, top}), place({width, bottom}), place({0, bottom})};
}

/// In the units of the text.
std::vector<std::array<Point, 4>> text_boxes(const SvgText& text, const Lettering& lettering) {
  // The order settles the numbers of the letters: first the glyphs, then the `bx` letters. Of the
  // latter, those numbered beyond the lettering's text are left out.
  std::vector<std::array<Point, 4>> boxes;
  for (const PositionedGlyph& glyph : text.glyphs) boxes.push_back(glyph_box(glyph));
  if (!text.bx) return boxes;
  std::size_t characters = character_count(lettering.text);
  for (const BxLetter& letter : text.bx->letters) {
    if (letter.char_number < characters) boxes.push_back(letter.quad);
  }
  return boxes;
}

}  // namespace

std::vector<LetterBox> glyph_outlines(const Document& document, std::size_t index,
                                      const std::vector<std::pair<std::uint64_t, LetterJoin>>& letters) {
  std::optional<Lettering> lettering = object_lettering(document, index);
  const SvgNode* node = lettering ? document.tree->find(document.objects[index].id) : nullptr;
  if (!node || !node->text) return {};
  std::vector<LetterBox> boxes;
  for (std::array<Point, 4> corners : text_boxes(*node->text, *lettering)) {
    // Scaled first and moved second, as `document.center` is already in the design's units.
    for (Point& corner : corners) corner = node->transform(corner) * units_per_pixel - document.center;
    boxes.emplace_back().corners = corners;
  }
  for (auto [number, join] : letters) {
    // A number past the last box is passed over, and the first join named for a letter stays.
    if (number < boxes.size() && !boxes[number].join) boxes[number].join = join;
  }
  return boxes;
}

LetterGlyphs lettering_glyph_sizes(const Document& document) {
  LetterGlyphs glyphs;
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    std::optional<Lettering> lettering = object_lettering(document, i);
    if (!lettering) continue;
    auto letters =
        document.objects[i].params.letters.value_or(std::vector<std::pair<std::uint64_t, LetterJoin>>{});
    if (!lettering->link && letters.empty()) continue;
    std::vector<LetterBox> boxes = glyph_outlines(document, i, letters);
    if (lettering->link) {
      for (LetterBox& box : boxes) {
        box.near_join = lettering->link->first;
        // From mm to the design's units of 0.1 mm: a `link` of 3 mm becomes 30.
        box.near_distance = 10 * lettering->link->second;
      }
    }
    // Text that shows no letters gets no entry, which keeps the promise of `LetterGlyphs` that no
    // list is empty.
    if (!boxes.empty()) glyphs.emplace(i, std::move(boxes));
  }
  return glyphs;
}

}  // namespace purnel

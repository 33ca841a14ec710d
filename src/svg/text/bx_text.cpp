/*
 * Sets a text in an embroidery font chunk by chunk, one glyph for a character. `set_line` first
 * measures a chunk along a straight baseline from zero, because the anchor needs the whole width;
 * only then does `lay_out_bx_text` shift the line and give each character its frame, at a point or
 * on a path. A pen runs through the chunks, so that one without an x or y goes on where the last
 * one ended. The text's `chunks`, `dx` and `dy` must have been filled in before.
 */
#include "svg/text/bx_text.h"

#include <algorithm>
#include <unordered_set>

#include "base/text/unicode.h"
#include "fonts/bx_library.h"
#include "fonts/coverage.h"
#include "svg/text.h"

namespace purnel {

namespace {

// How far a letter's room reaches from the baseline, in font sizes.
constexpr double room_above = 1.1;
constexpr double room_below = 0.3;

/// A character of a chunk before the chunk is anchored.
struct SetCharacter {
  char32_t character = 0;
  const BxGlyph* glyph = nullptr;
  bool visible = true;
  std::size_t number = 0;
  Point offset;  // of its start on the baseline, from that of the chunk
  double width = 0;
};

struct SetLine {
  std::vector<SetCharacter> characters;
  // Shifts, widths and letter spacing together, the spacing after the last character too; the
  // anchor and the pen both count it.
  Point advance;
};

SetLine set_line(const SvgText& text, std::size_t chunk_index, const TextStyle& style, const BxFont& font) {
  SetLine line;
  for (const TextSpan& span : text.chunks[chunk_index].spans) {
    for (std::size_t i = span.start; i < span.end; ++i) {
      char32_t character = text.characters[i];
      // Each chunk before this one has added a place to `dx` and `dy`: character 5 in chunk 2 has
      // place 7.
      std::size_t number = i + chunk_index;
      const BxGlyph* glyph = font.glyph(character);
      double width = is_white_space(character) ? bx_blank_width * style.font_size : 0;
      // A glyph's own width wins over that of a blank: at size 10 with a letter height of 20, one
      // 14 units wide takes 7. A character that is neither white space nor in the font takes none.
      if (glyph) width = glyph->width() * (style.font_size / font.letter_height);
      line.advance += {text.dx.at(number), text.dy.at(number)};
      line.characters.push_back(
          {character, glyph, text.elements[span.element].visible, number, line.advance, width});
      line.advance.x += width + style.letter_spacing.value;
    }
  }
  return line;
}

double anchor_shift(TextAnchor anchor, double width) {
  if (anchor == TextAnchor::Start) return 0;
  return anchor == TextAnchor::Middle ? width / 2 : width;
}

/// The frame whose origin is a character's start on the baseline; none when its middle is off its path, of
/// which only the first subpath counts.
std::optional<Transform> character_frame(Point place, double width,
                                         const std::optional<TextOnPath>& on_path) {
  if (!on_path) return frame_at(place);
  // The letter turns about its middle: with an offset of 10, a place at 20 and a width of 6 the
  // path is asked for 33, and the frame then steps back by 3.
  double along = on_path->start_offset + place.x + width / 2;
  std::optional<TextPath::Place> middle = on_path->path->at(along);
  if (!middle || along > on_path->path->first_subpath_length()) return std::nullopt;
  return frame_at(middle->point, middle->direction) * frame_at({-width / 2, place.y});
}

BxLetter letter_in(const Transform& frame, const SetCharacter& set, double size, const BxFont& font) {
  double top = -room_above * size, bottom = room_below * size;
  BxLetter letter;
  letter.quad = {frame({0, top}), frame({set.width, top}), frame({set.width, bottom}), frame({0, bottom})};
  letter.char_number = set.number;
  if (set.glyph && set.visible) {
    double scale = size / font.letter_height;
    letter.glyph = set.glyph;
    // Flips y, which grows upward in the font, and brings the left edge of the glyph's box to 0
    // and its baseline to that of the frame.
    letter.transform =
        frame * Transform{scale, 0, 0, -scale, -scale * set.glyph->box.min.x, scale * set.glyph->baseline};
  }
  return letter;
}

}  // namespace

std::optional<std::string> bx_family(const TextStyle& style) {
  auto named = std::ranges::find(style.families(), false, &FontFamily::generic);
  if (named == style.families().end()) return std::nullopt;
  if (!find_bx_font(named->name) && !font_library().fault(named->name)) return std::nullopt;
  return named->name;
}

std::shared_ptr<const BxFont> bx_font_for_text(const SvgText& text) {
  if (text.chunks.empty()) return nullptr;
  std::optional<std::string> family = bx_family(text.elements[text.chunks[0].spans.at(0).element].style);
  return family ? find_bx_font(*family) : nullptr;
}

std::optional<BxText> lay_out_bx_text(const SvgText& text) {
  BxText result{bx_font_for_text(text), {}, {}};
  if (!result.font) return std::nullopt;
  std::unordered_set<char32_t> missing;
  Point pen;
  for (std::size_t i = 0; i < text.chunks.size(); ++i) {
    const TextChunk& chunk = text.chunks[i];
    const TextStyle& style = text.elements[chunk.spans.at(0).element].style;
    SetLine line = set_line(text, i, style, *result.font);
    Point anchored{anchor_shift(chunk.anchor, line.advance.x), 0};
    pen = Point{chunk.x.value_or(pen.x), chunk.y.value_or(pen.y)} - anchored;
    // On a path a chunk without an x begins at 0, not at the pen, and its y only moves the pen.
    Point start = chunk.on_path ? Point{chunk.x.value_or(0), 0} - anchored : pen;
    for (const SetCharacter& set : line.characters) {
      bool is_missed = !set.glyph && set.visible && is_visible_character(set.character);
      if (is_missed && missing.insert(set.character).second) result.missing += set.character;
      if (std::optional<Transform> frame = character_frame(start + set.offset, set.width, chunk.on_path)) {
        result.letters.push_back(letter_in(*frame, set, style.font_size, *result.font));
      } else if (set.glyph && set.visible) {
        result.overruns_path = true;
      }
    }
    pen += line.advance;
  }
  return result;
}

}  // namespace purnel

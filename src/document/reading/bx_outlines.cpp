#include "document/reading/bx_outlines.h"

#include "document/reading/flatten.h"
#include "svg/text.h"

namespace purnel {

namespace {

// A day's sewing, and a thousand letters that are each 30 cm tall.
constexpr std::size_t most_points = 1'000'000;
constexpr std::size_t most_cells = 100'000'000;

/// Each line ends in a trim or a jump, with their locks.
constexpr std::size_t points_between_lines = 10;

std::size_t point_count(const std::vector<Polyline>& lines) {
  std::size_t count = 0;
  for (const Polyline& line : lines) count += line.size() + points_between_lines;
  return count;
}

void add_placed(const std::vector<Polyline>& lines, const Transform& to_pixels,
                std::vector<Polyline>& placed) {
  for (Polyline line : lines) {
    for (Point& point : line) point = to_pixels(point) * units_per_pixel;
    placed.push_back(std::move(line));
  }
}

}  // namespace

std::optional<BxTextOutlines> BxOutliner::bx_glyph_outlines(const BxText& text, const Transform& frame) {
  BxTextOutlines outlines;
  for (const BxLetter& letter : text.letters) {
    if (!letter.glyph) continue;
    if (points_ <= most_points) points_ += point_count(letter.glyph->stitch_lines);
    if (traced_.insert(letter.glyph).second) cells_ += bx_glyph_cells(*letter.glyph);
    if (points_ > most_points || cells_ > most_cells) return std::nullopt;
    points_ += point_count(letter.glyph->fill());
    add_placed(letter.glyph->stitch_lines, frame * letter.transform, outlines.stitch_lines);
    add_placed(letter.glyph->fill(), frame * letter.transform, outlines.fill_rings);
  }
  return outlines;
}

bool has_font_stitches(const Document& document, const DesignObject& object) {
  const SvgNode* node = document.tree->find(object.id);
  return node && node->text && node->text->bx;
}

}  // namespace purnel

#include "tracer/centre_lines/pen_strokes.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <numeric>

#include "base/budget.h"
#include "base/disjoint_sets.h"
#include "base/numbers.h"
#include "geom/ring.h"
#include "params/threads/thread_width.h"
#include "tracer/centre_lines/middle_lines.h"

namespace purnel {

namespace {

constexpr double least_length = 40;

/// What is thinner is hardly seen.
constexpr double narrowest_on_average = 0.5;

/// A grid of 0.1 mm over what is larger than any hoop would take too much memory.
constexpr double most_cells = 1 << 24;

/// What sticks out of a shape no farther than this is only its edge.
constexpr double bump = 1;

/// Whether a place that is too wide for a line is only a knot in one: under 1.1 mm wide, and soon over.
bool is_knot(const OverlayPolygon& shrunk) {
  constexpr double longest_outline = 30, depth = 1.5;
  return outline_length(shrunk) < longest_outline && offset_normalized(shrunk, -depth).empty();
}

/// The middle of where a shape is too wide for a line, but for knots.
Shape core_of(const Shape& shape) {
  Shape core;
  for (OverlayPolygon& piece : overlay_normalized(offset_normalized(shape, -widest_line / 2))) {
    if (!is_knot(piece)) std::ranges::move(piece, std::back_inserter(core));
  }
  return core;
}

/// Whether a pen's lines may have this core: a few spots where it was pressed, each under 1.3 mm wide.
bool are_spots(const Shape& core, const Shape& shape) {
  constexpr double largest_part = 0.03, depth = 2.5;
  return shape_area(core) <= largest_part * shape_area(shape) && offset_normalized(core, -depth).empty();
}

/// Whether a shape without a core is a line, and no scrap or edge.
bool is_line(const Shape& shape, double widest_average) {
  const double around = outline_length(shape), width = 2 * shape_area(shape) / around;
  return around >= 2 * least_length && width >= narrowest_on_average && width <= widest_average &&
         box_area(box_around(shape)) <= most_cells;
}

void add(OverlayPolygon part, Shape& shape) {
  std::ranges::move(part, std::back_inserter(shape));
}

}  // namespace

bool is_pen_stroke(const Shape& shape) {
  return is_line(shape, widest_on_average) && are_spots(core_of(shape), shape);
}

PenStrokes pen_strokes(const Shape& shape, double widest_average) {
  PenStrokes strokes;
  std::vector<OverlayPolygon> letters;
  std::vector<Box> boxes;
  std::vector<OverlayPolygon> pieces = overlay_normalized(shape);
  for (OverlayPolygon& piece : pieces) {
    if (may_be_letters(piece)) {
      boxes.push_back(box_around(piece));
      letters.push_back(std::move(piece));
      continue;
    }
    const Shape core = core_of(piece);
    if (core.empty()) {
      if (is_line(piece, widest_average)) add(std::move(piece), strokes.alone);
      continue;
    }
    const Shape body = offset_normalized(core, widest_line / 2 + bump);
    for (OverlayPolygon& part : overlay_normalized(subtract_shapes(piece, FillRule::NonZero, body)))
      if (is_line(part, widest_average)) add(std::move(part), strokes.hanging);
  }

  const std::vector<std::vector<std::size_t>> words = find_words(boxes);
  if (words.size() == 1 && letters.size() == pieces.size()) return {};
  for (const std::vector<std::size_t>& word : words) {
    Shape whole;
    for (std::size_t letter : word) add(std::move(letters[letter]), whole);
    if (is_line(whole, widest_average) && core_of(whole).empty()) add(std::move(whole), strokes.alone);
  }
  return strokes;
}

Shape lost_in_rows(const Shape& hanging) {
  constexpr double length = 100;
  Shape lost;
  for (OverlayPolygon& part : overlay_normalized(hanging))
    if (outline_length(part) >= 2 * length && band_width(part) <= thread_width) add(std::move(part), lost);
  return lost;
}

bool may_be_letters(std::span<const Ring> rings) {
  constexpr double largest_letter = 100;
  return std::ranges::all_of(rings, [](const Ring& ring) {
    const Point size = box_size(box_around(ring));
    return std::max(size.x, size.y) <= largest_letter;
  });
}

std::vector<std::vector<std::size_t>> find_words(const std::vector<Box>& letters) {
  std::vector<std::size_t> row(letters.size());
  std::iota(row.begin(), row.end(), std::size_t{0});
  std::ranges::stable_sort(row, total_less, [&](std::size_t i) { return letters[i].min.x; });

  constexpr double beside = 8;  // a point belongs to the letter before it, however small it is
  auto reach = [](const Box& box) { return std::max({box_size(box).x, box_size(box).y, beside}); };
  DisjointSets words(letters.size());
  for (auto here = row.begin(); here != row.end(); ++here) {
    const Box& letter = letters[*here];
    auto next = here + 1;
    for (; next != row.end() && letters[*next].min.x <= letter.max.x + reach(letter); ++next) {
      const Box& other = letters[*next];
      if (box_gap(letter, other) <= std::min(reach(letter), reach(other))) words.unite(*here, *next);
    }
    spend(static_cast<double>(next - here));
  }
  std::map<std::size_t, std::vector<std::size_t>> found;
  for (std::size_t i = 0; i < letters.size(); ++i) found[words.first_of(i)].push_back(i);
  std::vector<std::vector<std::size_t>> result;
  for (auto& [first, word] : found) result.push_back(std::move(word));
  return result;
}

}  // namespace purnel

#include "import/tracing/pen_lines.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

#include "base/parallel.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "params/threads/thread_width.h"
#include "stitch/lines/join_strokes.h"
#include "tracer/centre_lines/middle_lines.h"

namespace purnel {

namespace {

/// A line is nowhere wider than this, but for the knots where several meet.
constexpr double widest = 8;
constexpr double widest_on_average = 5;
constexpr double narrowest_on_average = 1;
constexpr double least_length = 40;

/// What sticks out of a region no farther than this is only its edge.
constexpr double bump = 1;

/// Of a colour's area. With fewer lines it isn't a pen's.
constexpr double least_share = 0.25;

/// A grid of 0.1 mm over what is larger than any hoop would take too much memory.
constexpr double most_cells = 1 << 24;

/// Whether a place that is too wide for a line is only a knot in one: under 1.1 mm wide, and soon over.
bool is_knot(const OverlayPolygon& shrunk) {
  constexpr double longest_outline = 30, depth = 1.5;
  return outline_length(shrunk) < longest_outline && offset_normalized(shrunk, -depth).empty();
}

/// What is left of a shape without its lines and other thin parts.
Shape body_of(const Shape& shape) {
  Shape body;
  for (OverlayPolygon& piece : overlay_shape(offset_normalized(shape, -widest / 2), FillRule::NonZero)) {
    if (!is_knot(piece)) std::ranges::move(piece, std::back_inserter(body));
  }
  return offset_normalized(body, widest / 2 + bump);
}

bool is_line(const OverlayPolygon& part) {
  const double width = band_width(part);
  return outline_length(part) >= 2 * least_length && width >= narrowest_on_average &&
         width <= widest_on_average && box_area(box_around(part)) <= most_cells;
}

struct CutRegion {
  Shape whole;
  Shape lines;
};

CutRegion cut_region(const TracedItem& item) {
  CutRegion cut;
  Shape large;
  for (OverlayPolygon& piece : overlay_shape(item.rings, FillRule::EvenOdd)) {
    if (!may_be_letters(piece)) std::ranges::copy(piece, std::back_inserter(large));
    std::ranges::move(piece, std::back_inserter(cut.whole));
  }
  const Shape thin = subtract_shapes(large, FillRule::NonZero, body_of(large));
  for (OverlayPolygon& part : overlay_shape(thin, FillRule::NonZero)) {
    if (is_line(part)) std::ranges::move(part, std::back_inserter(cut.lines));
  }
  return cut;
}

/// Each way that the pen went is one subpath, because between two of them the thread is cut.
void add_lines(TracedItem& item, const std::vector<Polyline>& lines, double scale) {
  constexpr double join_distance = 3;
  using Command = GeomElement::Kind;
  for (const Polyline& way : join_strokes(lines, join_distance)) {
    item.bounds = box_around(item.bounds, box_around(way));
    for (const Point& point : way)
      item.path.push_back({&point == &way.front() ? Command::Move : Command::Line, point / scale, {}, {}});
  }
}

}  // namespace

void draw_pen_lines(std::vector<TracedItem>& items, double scale) {
  const std::vector<CutRegion> cuts = parallel_map(
      items.size(), [&](std::size_t i) { return items[i].is_region() ? cut_region(items[i]) : CutRegion(); });
  std::map<Rgb, double> surplus;  // over the least share
  for (std::size_t i = 0; i < items.size(); ++i)
    surplus[items[i].colour] += shape_area(cuts[i].lines) - least_share * shape_area(cuts[i].whole);

  auto is_drawn = [&](std::size_t i) { return !cuts[i].lines.empty() && surplus.at(items[i].colour) > 0; };
  const auto lines = parallel_map(items.size(), [&](std::size_t i) {
    return is_drawn(i) ? middle_lines(cuts[i].lines, widest) : std::vector<Polyline>();
  });

  struct Pen {
    TracedItem item;
    std::vector<Polyline> lines;
  };
  std::map<Rgb, Pen> pens;
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (lines[i].empty()) continue;
    const auto [pen, is_new] = pens.try_emplace(items[i].colour);
    TracedItem& item = pen->second.item;
    if (is_new) {
      item.kind = TracedItem::Kind::RoundLine;
      item.stroke_width = thread_width / scale;
      item.source_index = items[i].source_index;
      item.colour = items[i].colour;
      item.traced_colour = items[i].traced_colour;
    }
    item.weight += std::exchange(items[i].weight, 0);
    std::ranges::copy(lines[i], std::back_inserter(pen->second.lines));
    rebuild_item(items[i], subtract_shapes(cuts[i].whole, FillRule::NonZero, cuts[i].lines), scale);
  }
  std::erase_if(items, [](const TracedItem& item) { return item.is_region() && item.rings.empty(); });
  for (auto& [colour, pen] : pens) {
    add_lines(pen.item, pen.lines, scale);
    if (!pen.item.path.empty()) items.push_back(std::move(pen.item));
  }
}

}  // namespace purnel

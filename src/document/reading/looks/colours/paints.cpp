/*
 * Finds the paint of an object and what it comes to at places spread over that object. The places
 * are chosen from the outline, the brushes give a tint for each, gaps in patterns are closed, and
 * last the object's own opacity is multiplied in. Tints and places correspond by index throughout.
 */
#include "document/reading/looks/colours/paints.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

#include "base/budget.h"
#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "document/reading/text_objects.h"
#include "geom/angles.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/winding.h"
#include "svg/bounds.h"
#include "svg/text.h"

namespace purnel {

namespace {

// Sets both the grid of places and the cell size given to the brushes, so the two stay in step.
constexpr int places_across = 9;

/// Some dozen places, spread evenly over an area or along lines.
Polyline sample_places(const DesignObject& object) {
  constexpr int across = places_across;
  const ObjectOutline& outline = object.outline;
  const Shape& rings = outline.shown_rings();
  for (const Ring& ring : rings) spend(steps_per_point * static_cast<double>(ring.size()));
  Box box = outline_box(object);
  Point cell = box_size(box) / across;
  std::vector<PathSample> samples;
  for (int i = 0; i < across * across; ++i) {
    // The middle of a grid cell: i = 10 is column 1, row 1, so 1.5 cells from the box's corner
    // each way.
    Point place = box.min + Point{(i % across + 0.5) * cell.x, (i / across + 0.5) * cell.y};
    if (shape_contains(rings, outline.fill_rule, place)) samples.push_back({place, {}});
  }
  if (rings.empty()) {
    // Each line is divided by its own length, so a short one gets about as many places as a long
    // one.
    for (const LinePath& line : outline.lines)
      std::ranges::copy(resample_polyline(line.points, polyline_length(line.points) / across),
                        std::back_inserter(samples));
  }
  // The grid may miss a thin shape.
  if (samples.empty() && !rings.empty())
    for (Point place : rings.front()) samples.push_back({place, {}});
  constexpr std::size_t most = across * across;
  if (samples.size() > most) {
    // Thinning in place works because the index read is never below the one written: of 200
    // samples, i = 1 reads 2 and i = 80 reads 197.
    for (std::size_t i = 0; i < most; ++i) samples[i] = samples[i * samples.size() / most];
    samples.resize(most);
  }
  Polyline places;
  // Places on a broad line lie by turns left and right of its middle, at 40 wide 10 to either
  // side, so that both halves are seen.
  double aside = outline.width < broad_line ? 0 : outline.width / 4;
  for (const PathSample& sample : samples) {
    places.push_back(sample.point + aside * left_of(sample.direction));
    aside = -aside;
  }
  return places;
}

/// What its paint is measured by. A clip path may have cut the object, but not that.
Brushes::Canvas canvas_of(const SvgNode& node, const DesignObject& object) {
  std::optional<Box> box = path_bounds(node.commands);
  // Without a path of its own, as with text, the object's outline is taken back from the page into
  // the node's coordinates. Where that can't be done either, the box stays a default one.
  std::optional<Transform> to_own = box ? std::nullopt : from_page(node.transform);
  if (to_own) box = outline_box(object, *to_own);
  return {node.transform, box.value_or(Box{})};
}

/// Thread covers the gaps of a pattern like the rest. But one that is mostly gaps is see-through all over:
/// loose dots on a dress.
void close_gaps(std::vector<Tint>& tints) {
  constexpr double about_half = 0.45;
  Tint average = average_of(tints);
  if (average.opacity < about_half) {
    tints.assign(tints.size(), average);
    return;
  }
  auto is_solid = [](const Tint& tint) { return tint.opacity >= least_solid_opacity; };
  auto first = std::ranges::find_if(tints, is_solid);
  // Tints that are all 0.47 pass the average yet none is solid, so they stay as they are.
  if (first == tints.end()) return;
  // A gap takes the tint of the last solid place before it, and gaps at the start that of the
  // first solid one: gap, red, gap, blue becomes red, red, red, blue.
  Tint last = *first;
  for (Tint& tint : tints) {
    if (is_solid(tint)) last = tint;
    tint = last;
  }
}

}  // namespace

std::optional<ObjectPaint> paint_of(const SvgTree& tree, const DesignObject& object) {
  const SvgNode& node = tree.node(object.source.node);
  // An object made from a stroke must come from a node that has one, as this isn't checked.
  if (object.part == ElementPart::Stroke) return ObjectPaint{node.stroke->paint, node.stroke->opacity};
  // A text is sewn as its first letter is painted.
  const std::optional<SvgFill>& fill = node.text ? sewn_elements(*node.text).at(0)->fill : node.fill;
  return fill ? std::optional(ObjectPaint{fill->paint, fill->opacity}) : std::nullopt;
}

std::vector<PaintedPlace> painted_places(const SvgTree& tree, Brushes& brushes, const DesignObject& object,
                                         const ObjectPaint& look) {
  Polyline places = sample_places(object);
  std::vector<Tint> tints = brushes.tints(look.paint, canvas_of(tree.node(object.source.node), object),
                                          places, box_size(outline_box(object)) / places_across);
  // Comes before the object's opacity is multiplied in, or solid dots in an object at 0.4 would
  // count as gaps.
  if (look.paint.kind == SvgPaint::Kind::Pattern) close_gaps(tints);
  std::vector<PaintedPlace> painted;
  for (std::size_t i = 0; i < places.size(); ++i)
    painted.push_back({places[i], tints[i].colour, tints[i].opacity * look.opacity});
  return painted;
}

const DesignObject* first_pattern(const SvgTree& tree, std::span<const DesignObject* const> objects) {
  auto has_pattern = [&](const DesignObject* object) {
    std::optional<ObjectPaint> look = paint_of(tree, *object);
    // Objects that already have a thread set are passed over.
    return look && look->paint.kind == SvgPaint::Kind::Pattern && !object->params.thread;
  };
  auto found = std::ranges::find_if(objects, has_pattern);
  return found == objects.end() ? nullptr : *found;
}

}  // namespace purnel

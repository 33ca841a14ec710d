#include "document/reading/looks/thin_areas.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/budget.h"
#include "document/reading/looks/unseen.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "params/threads/thread_width.h"
#include "tracer/centre_lines/middle_lines.h"

namespace purnel {

namespace {

constexpr double widest_on_average = 4.5, widest = 7;
/// What is thinner is hardly seen.
constexpr double narrowest_on_average = 0.5;
constexpr double least_outline = 300;
/// A dot is as good as a line.
constexpr double speck_outline = 50;
constexpr double part_of_budget = 0.1;

/// They become lines together, or none of them does.
using Alike = std::vector<DesignObject*>;

/// Quick, and sure where it says no: of each object at least this much is left of the largest ring, whatever
/// the others do.
bool may_be_thin(const Alike& objects) {
  double around = 0, least_area = 0;
  for (const DesignObject* object : objects) {
    double largest = 0, all = 0;
    for (const Ring& ring : object->outline.rings) {
      const double area = std::abs(signed_area(ring));
      largest = std::max(largest, area);
      all += area;
    }
    around += outline_length(object->outline.rings);
    least_area += std::max(2 * largest - all, 0.0);
  }
  return around >= least_outline && 2 * least_area <= widest_on_average * around;
}

bool is_thin(const Shape& shape) {
  const double around = outline_length(shape), area = shape_area(shape), width = 2 * area / around;
  return around >= least_outline && width >= narrowest_on_average && width <= widest_on_average &&
         shape_area(offset_normalized(shape, -widest / 2)) <= 0.03 * area;
}

bool has_free_stitch(const SvgTree& tree, const DesignObject& object) {
  return object.unasked_kind == StitchKind::Fill && !has_own_stitches(tree, object);
}

std::vector<LinePath> middle_of(const ObjectOutline& area) {
  std::vector<LinePath> lines;
  for (Polyline& line : middle_lines(normalize_shape(area.rings, area.fill_rule), widest))
    lines.push_back({std::move(line), false});
  return lines;
}

void draw_if_thin(const SvgTree& tree, const Alike& objects) {
  if (!may_be_thin(objects)) return;
  std::vector<FilledShape> shapes;
  for (const DesignObject* object : objects)
    shapes.push_back({object->outline.rings, object->outline.fill_rule});
  if (!is_thin(union_filled_shapes(shapes))) return;

  std::vector<std::vector<LinePath>> middles;  // of all, before the first is changed
  for (const DesignObject* object : objects)
    middles.push_back(has_free_stitch(tree, *object) ? middle_of(object->outline) : std::vector<LinePath>());
  for (std::size_t i = 0; i < objects.size(); ++i) {
    if (middles[i].empty()) continue;
    objects[i]->outline = {.kind = ObjectOutline::Kind::Lines,
                           .rings = {},
                           .width = thread_width,
                           .lines = std::move(middles[i])};
    objects[i]->params.kind = objects[i]->unasked_kind = StitchKind::Run;
  }
}

}  // namespace

void draw_thin_areas(const SvgTree& tree, ReadObjects& read) {
  const Budget budget = Budget::trial(part_of_budget);
  std::vector<Alike> groups;
  std::map<Rgb, Alike> letters;
  for (DesignObject& object : read.objects) {
    if (!object.outline.is_area() || object.is_text) continue;
    if (may_be_letters(object.outline.rings)) {
      if (outline_length(object.outline.rings) > speck_outline) letters[object.svg_rgb].push_back(&object);
    } else if (has_free_stitch(tree, object)) {
      groups.push_back({&object});
    }
  }
  for (auto& [colour, objects] : letters) groups.push_back(std::move(objects));
  for (const Alike& objects : groups) {
    try {
      draw_if_thin(tree, objects);
    } catch (const Error&) {  // they stay fills
    }
  }
}

}  // namespace purnel

#include "document/reading/looks/paints.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "document/reading/text_objects.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/winding.h"
#include "params/threads/colour_difference.h"
#include "svg/bounds.h"
#include "svg/text.h"

namespace purnel {

namespace {

/// Colours that differ less pass for two shades of one thread.
constexpr double other_colour = 20;

/// Some dozen places, spread evenly over an area or along lines.
Polyline sample_places(const DesignObject& object) {
  constexpr int across = 8;
  const ObjectOutline& outline = object.outline;
  for (const Ring& ring : outline.rings) spend(steps_per_point * static_cast<double>(ring.size()));
  Box box = outline_box(object);
  Point cell = box_size(box) / across;
  Polyline places;
  for (int i = 0; i < across * across; ++i) {
    Point place = box.min + Point{(i % across + 0.5) * cell.x, (i / across + 0.5) * cell.y};
    if (shape_contains(outline.rings, outline.fill_rule, place)) places.push_back(place);
  }
  for (const LinePath& line : outline.lines) {
    for (const PathSample& sample : resample_polyline(line.points, polyline_length(line.points) / across))
      places.push_back(sample.point);
  }
  // The grid may miss a thin shape.
  return places.empty() && !outline.rings.empty() ? outline.rings.front() : places;
}

/// How far along its stops a gradient is at a place in its own units. A focus beside the centre isn't minded.
double offset_at(const SvgGradient& gradient, Point place) {
  Point way = gradient.to - gradient.from;
  double offset = gradient.radial ? distance(place, gradient.to) / gradient.to_radius
                                  : dot(place - gradient.from, way) / dot(way, way);
  if (gradient.spread == SvgGradient::Spread::Repeat) return offset - std::floor(offset);
  return gradient.spread == SvgGradient::Spread::Reflect ? std::abs(std::remainder(offset, 2)) : offset;
}

GradientStop stop_at(const std::vector<GradientStop>& stops, double offset) {
  auto next = std::ranges::upper_bound(stops, offset, {}, &GradientStop::offset);
  if (next == stops.begin()) return *next;
  const GradientStop& last = next[-1];
  if (next == stops.end()) return last;
  double share = (offset - last.offset) / (next->offset - last.offset);
  auto mix = [&](std::uint8_t from, std::uint8_t to) {
    return static_cast<std::uint8_t>(std::lround(std::lerp(from, to, share)));
  };
  return {offset,
          {mix(last.colour.r, next->colour.r), mix(last.colour.g, next->colour.g),
           mix(last.colour.b, next->colour.b)},
          std::lerp(last.opacity, next->opacity, share)};
}

/// What a gradient comes to at some dozen places, spread evenly over an object. Empty where it can't be
/// told.
std::vector<GradientStop> gradient_samples(const SvgTree& tree, const DesignObject& object,
                                           const SvgGradient& gradient) {
  const Transform& frame = tree.node(object.source.node).transform;
  std::optional<Transform> to_own = from_page(frame);
  if (!to_own) return {};
  Transform units = gradient.in_box_units ? box_frame(outline_box(object, *to_own)) : Transform{};
  std::optional<Transform> to_gradient = from_page(frame * units * gradient.transform);
  if (!to_gradient) return {};
  std::vector<GradientStop> samples;
  for (Point place : sample_places(object))
    samples.push_back(stop_at(gradient.stops, offset_at(gradient, (*to_gradient)(place))));
  return samples;
}

}  // namespace

std::optional<ObjectPaint> paint_of(const SvgTree& tree, const DesignObject& object) {
  const SvgNode& node = tree.node(object.source.node);
  if (object.part == ElementPart::Stroke) return ObjectPaint{node.stroke->paint, node.stroke->opacity};
  // A text is sewn as its first letter is painted.
  const std::optional<SvgFill>& fill = node.text ? sewn_elements(*node.text).at(0)->fill : node.fill;
  return fill ? std::optional(ObjectPaint{fill->paint, fill->opacity}) : std::nullopt;
}

bool shows_over_a_third(const SvgTree& tree, const DesignObject& object, const SvgGradient& gradient,
                        const std::function<bool(const GradientStop&)>& is_such) {
  spend(steps_per_point * static_cast<double>(gradient.stops.size()));
  if (std::ranges::none_of(gradient.stops, is_such)) return false;
  std::vector<GradientStop> samples = gradient_samples(tree, object, gradient);
  return !samples.empty() && 3 * std::ranges::count_if(samples, is_such) >= std::ssize(samples);
}

const DesignObject* first_gradient(const SvgTree& tree, std::span<const DesignObject* const> objects) {
  for (const DesignObject* object : objects) {
    std::optional<ObjectPaint> look = paint_of(tree, *object);
    if (!look || !look->paint.gradient || object->params.thread) continue;
    Lab sewn = srgb_to_lab(look->paint.colour);
    auto is_other = [&](const GradientStop& stop) {
      return stop.opacity >= least_solid_opacity && ciede2000(sewn, srgb_to_lab(stop.colour)) > other_colour;
    };
    if (shows_over_a_third(tree, *object, *look->paint.gradient, is_other)) return object;
  }
  return nullptr;
}

const DesignObject* first_pattern(const SvgTree& tree, std::span<const DesignObject* const> objects) {
  auto has_pattern = [&](const DesignObject* object) {
    std::optional<ObjectPaint> look = paint_of(tree, *object);
    return look && look->paint.kind == SvgPaint::Kind::Pattern && !object->params.thread;
  };
  auto found = std::ranges::find_if(objects, has_pattern);
  return found == objects.end() ? nullptr : *found;
}

}  // namespace purnel

#include "document/differences/see_through.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "document/reading/text_objects.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/winding.h"
#include "svg/bounds.h"
#include "svg/text.h"

namespace purnel {

namespace {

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

double opacity_at(const std::vector<GradientStop>& stops, double offset) {
  auto next = std::ranges::upper_bound(stops, offset, {}, &GradientStop::offset);
  if (next == stops.begin()) return next->opacity;
  const GradientStop& last = next[-1];
  if (next == stops.end()) return last.opacity;
  return std::lerp(last.opacity, next->opacity, (offset - last.offset) / (next->offset - last.offset));
}

/// `frame` is the object's own, in which its gradient lies.
bool is_see_through(const DesignObject& object, const Transform& frame, const SvgPaint& paint,
                    double opacity) {
  if (opacity < least_solid_opacity) return true;
  if (!paint.gradient) return false;
  const SvgGradient& gradient = *paint.gradient;
  spend(static_cast<double>(gradient.stops.size()));
  auto is_faint = [&](double own) { return own * opacity < least_solid_opacity; };
  if (std::ranges::none_of(gradient.stops, is_faint, &GradientStop::opacity)) return false;

  std::optional<Transform> to_own = from_page(frame);
  if (!to_own) return false;
  Transform units = gradient.in_box_units ? box_frame(outline_box(object, *to_own)) : Transform{};
  std::optional<Transform> to_gradient = from_page(frame * units * gradient.transform);
  if (!to_gradient) return false;
  Polyline places = sample_places(object);
  auto faint = std::ranges::count_if(places, [&](Point place) {
    return is_faint(opacity_at(gradient.stops, offset_at(gradient, (*to_gradient)(place))));
  });
  return faint > 0 && 3 * faint >= std::ssize(places);
}

}  // namespace

const DesignObject* first_see_through(const SvgTree& tree, std::span<const DesignObject* const> objects) {
  std::vector<double> opacities = tree.opacities();
  for (const DesignObject* object : objects) {
    const SvgNode& node = tree.node(object->source.node);
    auto is_faint = [&](const auto& painted) {
      return painted && is_see_through(*object, node.transform, painted->paint,
                                       painted->opacity * opacities[object->source.node]);
    };
    // A text is sewn as its first letter is painted.
    const std::optional<SvgFill>& fill = node.text ? sewn_elements(*node.text).at(0)->fill : node.fill;
    if (object->part == 0 ? is_faint(fill) : is_faint(node.stroke)) return object;
  }
  return nullptr;
}

}  // namespace purnel

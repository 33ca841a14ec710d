#include "document/reading/looks/opening.h"

#include <algorithm>

#include "base/budget.h"
#include "base/error.h"
#include "document/reading/flatten.h"
#include "document/reading/looks/paints.h"
#include "document/reading/objects.h"
#include "geom/angles.h"
#include "geom/box.h"
#include "svg/text.h"

namespace purnel {

namespace {

/// Of the corners of flattened curves nothing is missing that would show.
constexpr double least_corner = 0.05;

/// Gathers what a stencil lets through, from the bottom up.
class OpeningBuilder {
 public:
  explicit OpeningBuilder(const SvgStencil& stencil) : any_colour_(stencil.any_colour) {
    std::vector<double> opacities = stencil.content.opacities();
    for (std::size_t i = 0; i < opacities.size(); ++i) {
      const SvgNode& node = stencil.content.nodes()[i];
      if (node.visible) draw(node.commands, node, node.transform, opacities[i]);
      if (!node.text) continue;
      for (const TextOutline& outline : node.text->outlines)
        draw(outline.commands, node.text->elements[outline.element], node.transform, opacities[i]);
    }
  }

  Shape area() const { return union_filled_shapes(open_); }

 private:
  template <class Painted>
  void draw(const std::vector<PathCommand>& commands, const Painted& look, const Transform& frame,
            double opacity) {
    std::vector<LinePath> lines = flatten_path(commands, frame);
    if (look.fill) {
      FilledShape area{{}, look.fill->rule};
      for (const LinePath& line : lines) area.rings.push_back(line.points);
      paint(std::move(area), look.fill->paint, look.fill->opacity * opacity);
    }
    if (look.stroke) {
      paint(stroked_area(lines, width_on_page(*look.stroke, frame)), look.stroke->paint,
            look.stroke->opacity * opacity);
    }
  }

  /// Throws an `Error` for a gradient of which one part opens and another doesn't.
  void paint(FilledShape area, const SvgPaint& paint, double opacity) {
    // "Everything" is often written as a rectangle that is larger than polygons may be.
    constexpr double far = farthest_place - 100;
    for (Ring& ring : area.rings) {
      for (Point& point : ring) point = {std::clamp(point.x, -far, far), std::clamp(point.y, -far, far)};
    }
    const std::vector<GradientStop> plain = {{0, paint.colour, 1}};
    const std::vector<GradientStop>& stops = paint.gradient ? paint.gradient->stops : plain;
    spend(static_cast<double>(stops.size()));
    auto is_solid = [&](const GradientStop& stop) { return stop.opacity * opacity >= least_solid_opacity; };
    auto closes = [&](const GradientStop& stop) { return is_solid(stop) && !is_light(stop.colour); };
    std::ptrdiff_t solid = std::ranges::count_if(stops, is_solid);
    std::ptrdiff_t closing = std::ranges::count_if(stops, closes);
    if (solid == 0) return;
    if (solid < std::ssize(stops) || (closing > 0 && closing < solid)) throw Error("the mask fades");
    if (closing > 0) {
      open_ = {{subtract_shapes(this->area(), FillRule::NonZero, normalize_shape(area.rings, area.rule))}};
    } else {
      open_.push_back(std::move(area));
    }
  }

  bool is_light(Rgb colour) const {
    return any_colour_ ||
           0.2125 * colour.r + 0.7154 * colour.g + 0.0721 * colour.b > 255 * least_solid_opacity;
  }

  bool any_colour_;
  std::vector<FilledShape> open_;
};

}  // namespace

Shape opening_of(const SvgStencil& stencil) {
  return OpeningBuilder(stencil).area();
}

FilledShape stroked_area(const std::vector<LinePath>& lines, double width) {
  FilledShape area;
  for (const LinePath& line : lines) {
    const Polyline& points = line.points;
    spend(8 * steps_per_point * static_cast<double>(points.size()));
    if (line.dot) {
      auto [min, max] = grown({points.front(), points.front()}, width / 2);
      area.rings.push_back({min, {min.x, max.y}, max, {max.x, min.y}});
      continue;
    }
    std::size_t count = points.size() - (line.closed ? 0 : 1);
    for (std::size_t i = 0; i < count; ++i) {
      auto side_of = [&](std::size_t edge) {
        return left_of(unit(points[(edge + 1) % points.size()] - points[edge % points.size()])) * (width / 2);
      };
      Point from = points[i], to = points[(i + 1) % points.size()], side = side_of(i);
      area.rings.push_back({from + side, to + side, to - side, from - side});
      if (i + 1 == count && !line.closed) break;
      Point next = side_of(i + 1);
      if (std::abs(cross(side, next)) < least_corner * width * width) continue;
      // All rings run one way round, or one would be a hole in another.
      if (cross(side, next) > 0) std::swap(side, next);
      area.rings.push_back({to + side, to + next, to - side, to - next});
    }
  }
  return area;
}

}  // namespace purnel

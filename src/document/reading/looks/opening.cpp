#include "document/reading/looks/opening.h"

#include <algorithm>

#include "base/budget.h"
#include "base/error.h"
#include "document/reading/flatten.h"
#include "document/reading/looks/paints.h"
#include "document/reading/objects.h"
#include "document/reading/pen_area.h"
#include "svg/text.h"

namespace purnel {

namespace {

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
      paint(pen_area(lines, width_on_page(*look.stroke, frame)), look.stroke->paint,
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

}  // namespace purnel

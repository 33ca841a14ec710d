#include "document/reading/looks/see_through.h"

#include "document/reading/looks/paints.h"

namespace purnel {

namespace {

bool is_see_through(const SvgTree& tree, const DesignObject& object, const SvgPaint& paint, double opacity) {
  if (opacity < least_solid_opacity) return true;
  if (!paint.gradient) return false;
  auto is_faint = [&](const GradientStop& stop) { return stop.opacity * opacity < least_solid_opacity; };
  return shows_over_a_third(tree, object, *paint.gradient, is_faint);
}

}  // namespace

const DesignObject* first_see_through(const SvgTree& tree, std::span<const DesignObject* const> objects) {
  std::vector<double> opacities = tree.opacities();
  for (const DesignObject* object : objects) {
    std::optional<ObjectPaint> look = paint_of(tree, *object);
    if (look && is_see_through(tree, *object, look->paint, look->opacity * opacities[object->source.node]))
      return object;
  }
  return nullptr;
}

}  // namespace purnel

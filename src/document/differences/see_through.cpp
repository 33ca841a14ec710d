#include "document/differences/see_through.h"

#include <algorithm>

#include "base/budget.h"
#include "document/differences/paints.h"

namespace purnel {

namespace {

bool is_see_through(const SvgTree& tree, const DesignObject& object, const SvgPaint& paint, double opacity) {
  if (opacity < least_solid_opacity) return true;
  if (!paint.gradient) return false;
  const std::vector<GradientStop>& stops = paint.gradient->stops;
  spend(static_cast<double>(stops.size()));
  auto is_faint = [&](const GradientStop& stop) { return stop.opacity * opacity < least_solid_opacity; };
  if (std::ranges::none_of(stops, is_faint)) return false;
  std::vector<GradientStop> samples = gradient_samples(tree, object, *paint.gradient);
  auto faint = std::ranges::count_if(samples, is_faint);
  return faint > 0 && 3 * faint >= std::ssize(samples);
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

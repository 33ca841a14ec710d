#include "document/reading/looks/ground.h"

#include <ranges>

#include "base/budget.h"
#include "document/reading/objects.h"
#include "document/reading/pen_area.h"

namespace purnel {

Ground::Layer::Layer(const DesignObject& object, double opacity)
    : object_(&object), opacity_(opacity), box_(outline_box(object)) {
  if (!object.outline.is_area()) box_ = grown(box_, object.outline.width / 2);
}

bool Ground::Layer::holds(Point place) {
  if (!purnel::holds(box_, place)) return false;
  const ObjectOutline& outline = object_->outline;
  if (!inside_ && outline.is_area()) inside_.emplace(outline.rings, outline.fill_rule);
  if (!inside_) inside_.emplace(pen_area(outline.lines, outline.width).rings, FillRule::NonZero);
  spend(static_cast<double>(inside_->edges_near(place)) / 4);
  return inside_->contains(place);
}

std::vector<Ground::Layer*> Ground::under(const DesignObject& object, std::uint32_t first_node) {
  while (layers_.size() < objects_.size()) {
    auto [added, opacity] = objects_[layers_.size()];
    layers_.emplace_back(*added, opacity);
  }
  spend(static_cast<double>(layers_.size()));
  Box box = outline_box(object);
  std::vector<Layer*> near;
  for (Layer& layer : std::views::reverse(layers_)) {
    if (layer.object().source.node >= first_node && overlap(layer.box(), box)) near.push_back(&layer);
  }
  return near;
}

}  // namespace purnel

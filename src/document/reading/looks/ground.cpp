#include "document/reading/looks/ground.h"

#include <ranges>

#include "base/budget.h"
#include "document/reading/objects.h"

namespace purnel {

Ground::Layer::Layer(const DesignObject& object, double opacity)
    : object_(&object), opacity_(opacity), box_(outline_box(object)) {}

bool Ground::Layer::holds(Point place) {
  if (!object_->outline.is_area() || !purnel::holds(box_, place)) return false;
  if (!inside_) inside_.emplace(object_->outline.rings, object_->outline.fill_rule);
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

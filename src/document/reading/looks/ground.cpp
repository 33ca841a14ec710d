#include "document/reading/looks/ground.h"

#include <ranges>

#include "base/budget.h"
#include "document/reading/objects.h"

namespace purnel {

namespace {

SegmentIndex middles_of(const std::vector<LinePath>& lines) {
  SegmentIndex index;
  for (const LinePath& line : lines) {
    spend(4 * steps_per_point * static_cast<double>(line.points.size()));
    line.closed ? index.add_ring(line.points) : index.add_line(line.points);
  }
  return index;
}

}  // namespace

Ground::Layer::Layer(const DesignObject& object, double opacity)
    : object_(&object), opacity_(opacity), box_(outline_box(object)) {
  if (object.outline.shown_rings().empty()) box_ = grown(box_, object.outline.width / 2);
}

bool Ground::Layer::holds(Point place) {
  if (!purnel::holds(box_, place)) return false;
  const ObjectOutline& outline = object_->outline;
  if (outline.shown_rings().empty()) {
    if (!lines_) lines_ = middles_of(outline.lines);
    spend(static_cast<double>(lines_->size()) / 32);
    return lines_->distance_to(place) <= outline.width / 2;
  }
  if (!inside_) inside_.emplace(outline.shown_rings(), outline.fill_rule);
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

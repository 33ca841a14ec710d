#include "design/travel/travel_grids.h"

#include <cmath>
#include <vector>

#include "base/hash.h"
#include "design/order/object_bounds.h"

namespace purnel {

namespace {

constexpr double margin = 20;
constexpr double neighbourhood = 50;

bool is_near(const Box& box, Point point, double reach) {
  return point.x > box.min.x - reach && point.x < box.max.x + reach && point.y > box.min.y - reach &&
         point.y < box.max.y + reach;
}

Box with_point(const Box& box, Point point) {
  return {{std::fmin(box.min.x, point.x), std::fmin(box.min.y, point.y)},
          {std::fmax(box.max.x, point.x), std::fmax(box.max.y, point.y)}};
}

}  // namespace

RouteGrid* TravelGrids::grid(std::size_t position, const KeyedShape* area, std::span<const KeyedShape> extra,
                             Point point) {
  Box box = area ? box_around(area->shape.rings) : outlines_.bounds(order_[position]);
  if (is_empty(box)) return nullptr;
  if (is_near(box, point, reach_)) box = with_point(box, point);
  box = grown(box, margin);

  // What is sewn later follows from the position, so it needn't be looked at to know a grid again.
  Fingerprint key;
  key.write_u64(position);
  for (double side : {box.min.x, box.min.y, box.max.x, box.max.y}) key.write_f64(side);
  key.write_u64(area ? area->key : 0);
  for (const KeyedShape& shape : extra) key.write_u64(shape.key);
  auto [kept, is_new] = kept_.try_emplace(key.finish());
  if (is_new) kept->second.grid = build(position, area, extra, box);
  kept->second.last_turn = turn_;
  return kept->second.grid.get();
}

std::unique_ptr<RouteGrid> TravelGrids::build(std::size_t position, const KeyedShape* area,
                                              std::span<const KeyedShape> extra, const Box& box) {
  std::vector<ShapeView> shapes;
  if (area) shapes.push_back(area->shape);
  for (const KeyedShape& shape : extra) shapes.push_back(shape.shape);
  Box near = grown(box, neighbourhood);
  for (std::size_t object : order_.subspan(position + 1)) {
    const Box& bounds = outlines_.bounds(object);
    if (is_empty(bounds) || !overlap(bounds, near)) continue;
    if (const KeyedShape* later = outlines_.outline(object)) shapes.push_back(later->shape);
  }
  if (shapes.empty()) return nullptr;
  std::optional<RouteGrid> grid = RouteGrid::build(shapes, box);
  return grid ? std::make_unique<RouteGrid>(std::move(*grid)) : nullptr;
}

void TravelGrids::next_object() {
  std::erase_if(kept_, [this](const auto& entry) { return entry.second.last_turn < turn_; });
  ++turn_;
}

}  // namespace purnel

/*
 * Makes the route grids in which travel can hide and keeps them under a fingerprint of what went
 * into them. `build_travel_grid` looks a place up, builds its grid when it isn't known, and drops
 * the oldest ones once too many bytes are kept. `is_near` starts from the same box, and so the
 * same cell size, to answer roughly without building a grid. The outlines and the order are only
 * referred to and have to outlive the object.
 */
#include "design/travel/travel_grids.h"

#include <cmath>
#include <vector>

#include "base/hash.h"
#include "geom/box.h"

namespace purnel {

namespace {

constexpr double margin = 20;
constexpr double neighbourhood = 50;

/// Trying out orders makes a grid for every set of columns that it comes by.
constexpr std::size_t most_kept_bytes = 32 << 20;

/// Roughly: one for each cell, and its lists.
std::size_t bytes_of(const RouteGrid* grid) {
  // `keep` adds this and `forget` takes it off again, so it has to come out the same for a grid
  // both times. A null grid is kept too and counts 512.
  return 512 + (grid ? grid->size() + 32 * std::size_t{grid->rows()} : 0);
}

bool is_within_reach(const Box& box, Point point, double reach) {
  return point.x > box.min.x - reach && point.x < box.max.x + reach && point.y > box.min.y - reach &&
         point.y < box.max.y + reach;
}

std::vector<Box> boxes_in_order(const SewnOutlines& outlines, std::span<const std::size_t> order) {
  std::vector<Box> boxes;
  boxes.reserve(order.size());
  for (std::size_t object : order) {
    const KeyedShape* outline = outlines.outline(object);
    // An object that hides nothing still gets a box, so that an index in this list remains a
    // position in the order.
    boxes.push_back(outline ? outline->box : empty_box);
  }
  return boxes;
}

}  // namespace

TravelGrids::TravelGrids(const SewnOutlines& outlines, std::span<const std::size_t> order,
                         const PlanSettings& settings)
    : outlines_(outlines),
      order_(order),
      reach_(settings.travel_limit),
      later_(boxes_in_order(outlines, order)) {}

Box TravelGrids::box_of(const HidingPlace& place) const {
  Box box = place.area ? place.area->box : outlines_.bounds(order_[place.position]);
  // Has to come before the point is taken in, which would make a box out of nothing.
  if (is_empty(box)) return box;
  // With a limit of 50, a box from 0 to 100 in x and a point at x = 140 beside it give -20 to 160;
  // a point at 150 is left out, and the box becomes -20 to 120.
  if (is_within_reach(box, place.point, reach_)) box = box_around(box, Box{place.point, place.point});
  return grown(box, margin);
}

std::shared_ptr<RouteGrid> TravelGrids::build_travel_grid(const HidingPlace& place) {
  Box box = box_of(place);
  if (is_empty(box)) return nullptr;

  // What is sewn later follows from the position, so it needn't be looked at to know a grid again.
  Fingerprint key;
  // The point counts only through the box. `area_parts` stays out of the key because the grid
  // isn't built from it.
  key.write_u64(place.position);
  for (double side : {box.min.x, box.min.y, box.max.x, box.max.y}) key.write_f64(side);
  key.write_u64(place.area ? place.area->key : 0);
  for (const KeyedShape& shape : place.extra) key.write_u64(shape.key);
  std::uint64_t known = key.finish();
  {
    std::lock_guard lock(lock_);
    auto kept = kept_.find(known);
    // The grid may be null: that nothing hides here is remembered as well.
    if (kept != kept_.end()) return kept->second.grid;
  }
  // Built without the lock, so that others can go on meanwhile. Two threads may then build the
  // same grid; `keep` takes the first, and the other caller still gets its own.
  std::shared_ptr<RouteGrid> grid = build_anew(place, box);
  std::lock_guard lock(lock_);
  keep(known, {place.position, grid});
  return grid;
}

void TravelGrids::keep(std::uint64_t key, Kept kept) {
  auto [place, is_new] = kept_.try_emplace(key, std::move(kept));
  if (!is_new) return;
  kept_bytes_ += bytes_of(place->second.grid.get());
  oldest_first_.push_back(key);
  // A grid that is larger than the whole limit throws out everything, itself included; the
  // caller's pointer keeps it alive.
  for (; kept_bytes_ > most_kept_bytes; oldest_first_.pop_front()) forget(oldest_first_.front());
}

void TravelGrids::forget(std::uint64_t key) {
  // Leaves the key in `oldest_first_`, which the callers have to clear themselves.
  kept_bytes_ -= bytes_of(kept_.at(key).grid.get());
  kept_.erase(key);
}

std::shared_ptr<RouteGrid> TravelGrids::build_anew(const HidingPlace& place, const Box& box) const {
  std::vector<ShapeView> shapes;
  if (place.area) shapes.push_back(place.area->shape);
  for (const KeyedShape& shape : place.extra) shapes.push_back(shape.shape);
  for (std::size_t later : later_.find(place.position, grown(box, neighbourhood))) {
    if (const KeyedShape* outline = outlines_.outline(order_[later])) shapes.push_back(outline->shape);
  }
  if (shapes.empty()) return nullptr;
  std::optional<RouteGrid> grid = build_route_grid(shapes, box);
  return grid ? std::make_shared<RouteGrid>(std::move(*grid)) : nullptr;
}

bool TravelGrids::is_near(const HidingPlace& place, Point point, double radius) const {
  Box box = box_of(place);
  if (is_empty(box)) return false;
  double cell_size = RouteGrid::cell_size_for(box);
  // With cells of 4, a radius of 5 gives a reach of 12 and a radius of 30 gives 34.
  double reach = std::fmax(3 * cell_size, radius + cell_size);
  if (place.area && place.area_parts.empty() && place.area->is_near(point, reach)) return true;
  for (const KeyedShape* part : place.area_parts) {
    if (part->is_near(point, reach)) return true;
  }
  for (const KeyedShape& shape : place.extra) {
    if (shape.is_near(point, reach)) return true;
  }
  for (std::size_t later : later_.find(place.position, grown({point, point}, reach))) {
    const KeyedShape* outline = outlines_.outline(order_[later]);
    if (outline && outline->is_near(point, reach)) return true;
  }
  return false;
}

void TravelGrids::forget_before(std::size_t position) {
  // The key is dropped from the list and the map in one go; `at` would throw for a key that only
  // the list still had.
  std::erase_if(oldest_first_, [&](std::uint64_t key) {
    bool is_past = kept_.at(key).position < position;
    if (is_past) forget(key);
    return is_past;
  });
}

}  // namespace purnel

#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <unordered_map>

#include "design/order/covering/later_objects.h"
#include "design/plan_settings.h"
#include "design/travel/routes/route_grid.h"
#include "design/travel/sewn_outlines.h"

namespace purnel {

/// Where travel for one object can hide: under its own area, if that is given, under some more shapes,
/// and under everything that is sewn later.
struct HidingPlace {
  std::size_t position = 0;  // of the object in the sewing order
  std::optional<KeyedShape> area;
  std::span<const KeyedShape> extra;
  Point point;  // taken into the grid when it lies within the travel limit

  /// What the area is made of, when that is known: they outlive it, so their indexes are built only once.
  std::span<const KeyedShape* const> area_parts = {};
};

/// Builds the grids in which travel is searched, and keeps the latest 32 MB of them while they may be asked
/// for again. For any number of threads.
class TravelGrids {
 public:
  TravelGrids(const SewnOutlines& outlines, std::span<const std::size_t> order, const PlanSettings& settings);

  /// Null when nothing there hides anything.
  std::shared_ptr<RouteGrid> build_travel_grid(const HidingPlace& place);

  /// Whether anything that hides thread comes so near to a point that the grid could have an inside cell
  /// within `radius` of it. Much cheaper than the grid.
  bool is_near(const HidingPlace& place, Point point, double radius) const;

  /// Nobody is going to ask for grids of objects before this place any more.
  void forget_before(std::size_t position);

 private:
  Box box_of(const HidingPlace& place) const;
  std::shared_ptr<RouteGrid> build_anew(const HidingPlace& place, const Box& box) const;

  struct Kept {
    std::size_t position;
    std::shared_ptr<RouteGrid> grid;
  };
  void keep(std::uint64_t key, Kept kept);
  void forget(std::uint64_t key);

  const SewnOutlines& outlines_;
  std::span<const std::size_t> order_;
  double reach_;
  LaterObjects later_;
  std::mutex lock_;
  std::unordered_map<std::uint64_t, Kept> kept_;
  std::deque<std::uint64_t> oldest_first_;  // their keys
  std::size_t kept_bytes_ = 0;
};

}  // namespace purnel

#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <unordered_map>

#include "design/plan_settings.h"
#include "design/travel/later_objects.h"
#include "design/travel/route_grid.h"
#include "design/travel/sewn_outlines.h"

namespace purnel {

/// Where travel for one object can hide: under its own area, if that is given, under some more shapes,
/// and under everything that is sewn later.
struct HidingPlace {
  std::size_t position = 0;  // of the object in the sewing order
  std::optional<KeyedShape> area;
  std::span<const KeyedShape> extra;
  Point point;  // taken into the grid when it lies within the travel limit
};

/// Builds the grids in which travel is searched, and keeps them while they may be asked for again.
class TravelGrids {
 public:
  TravelGrids(SewnOutlines& outlines, std::span<const std::size_t> order, const PlanSettings& settings);

  /// Null when nothing there hides anything. The grid lives until two objects later.
  RouteGrid* grid(const HidingPlace& place);

  /// Whether anything that hides thread comes so near to a point that the grid could have an inside cell
  /// within `radius` of it. Much cheaper than the grid.
  bool is_near(const HidingPlace& place, Point point, double radius);

  /// The next object's turn: grids that the last one didn't ask for are let go.
  void next_object();

 private:
  Box box_of(const HidingPlace& place) const;
  std::unique_ptr<RouteGrid> build(const HidingPlace& place, const Box& box);

  struct Kept {
    std::unique_ptr<RouteGrid> grid;
    std::uint64_t last_turn = 0;
  };

  SewnOutlines& outlines_;
  std::span<const std::size_t> order_;
  double reach_;
  LaterObjects later_;
  std::unordered_map<std::uint64_t, Kept> kept_;
  std::uint64_t turn_ = 0;
};

}  // namespace purnel

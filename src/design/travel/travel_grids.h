#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <unordered_map>

#include "design/plan_settings.h"
#include "design/travel/route_grid.h"
#include "design/travel/sewn_outlines.h"

namespace purnel {

/// Builds the grids in which travel is searched, and keeps them while they may be asked for again.
///
/// A grid covers the surroundings of one object. In it travel is hidden under the object's own area, when
/// that is given, and under everything that is sewn later.
class TravelGrids {
 public:
  TravelGrids(SewnOutlines& outlines, std::span<const std::size_t> order, const PlanSettings& settings)
      : outlines_(outlines), order_(order), reach_(settings.travel_limit) {}

  /// For the object at a place in the sewing order. `point` is taken into the grid when it lies within the
  /// travel limit. Null when nothing there hides anything. The grid lives until two objects later.
  RouteGrid* grid(std::size_t position, const KeyedShape* area, std::span<const KeyedShape> extra,
                  Point point);

  /// The next object's turn: grids that the last one didn't ask for are let go.
  void next_object();

 private:
  std::unique_ptr<RouteGrid> build(std::size_t position, const KeyedShape* area,
                                   std::span<const KeyedShape> extra, const Box& box);

  struct Kept {
    std::unique_ptr<RouteGrid> grid;
    std::uint64_t last_turn = 0;
  };

  SewnOutlines& outlines_;
  std::span<const std::size_t> order_;
  double reach_;
  std::unordered_map<std::uint64_t, Kept> kept_;
  std::uint64_t turn_ = 0;
};

}  // namespace purnel

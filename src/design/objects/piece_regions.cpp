#include "design/objects/piece_regions.h"

#include <algorithm>
#include <limits>

#include "base/numbers.h"
#include "geom/segment.h"
#include "geom/winding.h"

namespace purnel {

namespace {

double distance_to_region(Point point, const OverlayPolygon& region) {
  double nearest = std::numeric_limits<double>::infinity();
  for (const Ring& ring : region) {
    if (ring.size() >= 2) nearest = std::fmin(nearest, distance_to_ring(point, ring));
  }
  return nearest;
}

std::size_t region_of(Point point, const std::vector<OverlayPolygon>& regions) {
  for (std::size_t i = 0; i < regions.size(); ++i) {
    if (shape_contains(regions[i], FillRule::EvenOdd, point)) return i;
  }
  std::size_t nearest = 0;
  double nearest_distance = distance_to_region(point, regions.front());
  for (std::size_t i = 1; i < regions.size(); ++i) {
    double here = distance_to_region(point, regions[i]);
    if (!total_less(here, nearest_distance)) continue;
    nearest = i;
    nearest_distance = here;
  }
  return nearest;
}

}  // namespace

std::vector<std::vector<std::size_t>> piece_regions(const ObjectStitches& stitches) {
  if (!stitches.area || stitches.area->rings.size() < 2) return {};
  if (!stitches.stops.empty() || !stitches.group_colours.empty()) return {};
  auto sewn = [](const PieceGroup& group) { return !group.empty(); };
  if (std::count_if(stitches.groups.begin(), stitches.groups.end(), sewn) < 2) return {};

  std::vector<OverlayPolygon> regions = overlay_shape(stitches.area->rings, stitches.area->rule);
  if (regions.size() < 2) return {};

  std::vector<std::vector<std::size_t>> result;
  for (const PieceGroup& group : stitches.groups) {
    std::vector<std::size_t>& of_group = result.emplace_back();
    for (const StitchPiece& piece : group) {
      of_group.push_back(region_of(piece.points.at(piece.points.size() / 2), regions));
    }
  }
  return result;
}

}  // namespace purnel

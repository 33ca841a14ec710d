#include "design/objects/piece_regions.h"

#include <algorithm>
#include <limits>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

namespace {

/// One of the separate areas. Drawings of a thousand islands have thousands of pieces.
struct Region {
  explicit Region(const OverlayPolygon& rings) : inside(rings, FillRule::EvenOdd), box(box_around(rings)) {
    for (const Ring& ring : rings) edges.add_ring(ring);
  }

  WindingIndex inside;
  Box box;
  SegmentIndex edges;
};

std::size_t region_of(Point point, const std::vector<Region>& regions) {
  spend(static_cast<double>(regions.size()) / 2);
  for (std::size_t i = 0; i < regions.size(); ++i) {
    if (regions[i].inside.contains(point)) return i;
  }
  // Pulled out over the edge: it belongs to the nearest one.
  std::size_t nearest = 0;
  double nearest_distance = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < regions.size(); ++i) {
    if (!holds(grown(regions[i].box, nearest_distance), point)) continue;
    double here = regions[i].edges.distance_to(point);
    if (!(here < nearest_distance)) continue;
    nearest = i;
    nearest_distance = here;
  }
  return nearest;
}

}  // namespace

void find_piece_regions(ObjectStitches& stitches) {
  if (!stitches.area || stitches.area->rings.size() < 2) return;
  if (!stitches.stops.empty() || !stitches.group_colours.empty()) return;
  auto sewn = [](const PieceGroup& group) { return !group.empty(); };
  if (std::count_if(stitches.groups.begin(), stitches.groups.end(), sewn) < 2) return;

  stitches.separate_areas = overlay_shape(stitches.area->rings, stitches.area->rule);
  if (stitches.separate_areas.size() < 2) return;
  std::vector<Region> regions(stitches.separate_areas.begin(), stitches.separate_areas.end());

  for (const PieceGroup& group : stitches.groups) {
    std::vector<std::size_t>& of_group = stitches.piece_regions.emplace_back();
    for (const StitchPiece& piece : group) {
      of_group.push_back(region_of(piece.points.at(piece.points.size() / 2), regions));
    }
  }
}

}  // namespace purnel

#include "design/planner/piece_region.h"

#include <algorithm>

#include "geom/box.h"

namespace purnel {

PieceRegion::PieceRegion(const Shape& outline, double hop)
    : outline_(&outline), hop_(hop), reach_(grown(box_around(outline), hop)), shape_(outline) {}

std::optional<double> PieceRegion::distance_to(Point point) const {
  if (!holds(reach_, point)) return std::nullopt;
  if (shape_.contains(point)) return 0;
  std::optional<double> nearest;
  const SegmentIndex& edges = shape_.edges();
  edges.near_point(point, hop_, [&](std::size_t i) {
    double away = distance_to_segment(point, edges[i].from, edges[i].to);
    if (away <= nearest.value_or(hop_)) nearest = away;
  });
  return nearest;
}

bool PieceRegion::comes_within(double gap, const PieceRegion& other) const {
  return overlap(reach_, other.reach_) &&
         (has_vertex_within(gap, other) || other.has_vertex_within(gap, *this));
}

bool PieceRegion::has_vertex_within(double gap, const PieceRegion& other) const {
  auto is_near = [&](Point vertex) {
    std::optional<double> away = other.distance_to(vertex);
    return away && *away <= gap;
  };
  return std::ranges::any_of(*outline_, [&](const Ring& ring) { return std::ranges::any_of(ring, is_near); });
}

std::vector<PieceRegion> piece_regions_of(std::span<const Shape> outlines, double hop) {
  std::vector<PieceRegion> regions;
  regions.reserve(outlines.size());
  for (const Shape& outline : outlines) regions.emplace_back(outline, hop);
  return regions;
}

}  // namespace purnel

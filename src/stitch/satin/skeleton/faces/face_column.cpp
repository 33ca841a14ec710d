#include "stitch/satin/skeleton/faces/face_column.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/arc_length.h"
#include "stitch/satin/column/rail_probe.h"
#include "stitch/satin/column/sync_chain.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/faces/face_ends.h"
#include "stitch/satin/skeleton/faces/rail_corners.h"

namespace purnel {

namespace {

/// A rung may be this wide even where that is more than three times the column's median width.
constexpr double widest_in_ring = 12, widest_in_open = 20, widest_with_cut_corners = 32;

/// The shape's own edges round a face: without the cuts.
SegmentIndex face_edges(const ShapeFace& face) {
  SegmentIndex edges;
  Polyline run = {face.outline.front()};
  for (std::size_t i = 0; i < face.outline.size(); ++i) {
    if (!face.edges[i].is_boundary()) edges.add_line(std::exchange(run, {}));
    run.push_back(face.outline[(i + 1) % face.outline.size()]);
  }
  edges.add_line(run);
  for (const Ring& hole : face.holes) edges.add_ring(hole);
  return edges;
}

std::optional<Column> ring_column(const ShapeFace& face) {
  if (face.holes.size() > 1 || std::ranges::any_of(face.edges, &FaceEdge::is_cut_end)) return std::nullopt;
  Shape rings = {face.outline, face.holes[0]};
  std::variant<Column, ColumnRefusal> result = single_column(rings);
  Column* column = std::get_if<Column>(&result);
  if (!column || !column_fits_shape(*column, rings, face_edges(face), 0, widest_in_ring)) return std::nullopt;
  return std::move(*column);
}

/// An end as it was found and, for a cut, drawn together into either of its points: the cut is then the
/// beginning of a rail.
std::vector<EndPair> ways_to_end(const EndPair& end) {
  if (!end.is_cut) return {end};
  return {end, {end.last, end.last}, {end.first, end.first}};
}

/// Those with fewer ends drawn together come first.
std::vector<std::array<EndPair, 2>> candidate_ends(const FaceEnds& ends) {
  std::vector<EndPair> starts = ways_to_end(ends.pairs[0]), stops = ways_to_end(ends.pairs[1]);
  std::vector<std::array<EndPair, 2>> candidates;
  for (int changed : {0, 1, 2}) {
    for (std::size_t i = 0; i < starts.size(); ++i) {
      for (std::size_t j = 0; j < stops.size(); ++j)
        if ((i > 0) + (j > 0) == changed) candidates.push_back({starts[i], stops[j]});
    }
  }
  return candidates;
}

/// Forward round the outline, both ends included.
Polyline face_path(const Ring& outline, std::size_t from, std::size_t to) {
  Polyline path = {outline[from]};
  while (from != to) {
    from = (from + 1) % outline.size();
    path.push_back(outline[from]);
  }
  return path;
}

/// A place on the centre line from which a rung is cast to both sides.
struct RungPlace {
  Point point;
  Point across;
  double reach = 0;
};

/// Every 0.5 mm, but not at the ends and in junctions, where the centre line doesn't run as the column does.
std::vector<RungPlace> rung_places(const BranchCentreline& line, const FaceEnds& ends, const ShapeProbe& face,
                                   const Boundary& boundary) {
  constexpr double spacing = 5;
  RailTable centre = rail_table(line.points);
  double total = centre.total();
  auto count = to_count<std::size_t>(total / spacing);
  std::vector<RungPlace> places;
  for (std::size_t i = 1; i < count; ++i) {
    double along = static_cast<double>(i) * total / static_cast<double>(count);
    if (along < ends.margins[0] || total - along < ends.margins[1]) continue;
    Point point = point_at_length(centre, along);
    auto is_near = [point](const JointDisc& disc) {
      return distance(point, disc.centre) < 1.3 * disc.radius;
    };
    if (!face.contains(point) || std::ranges::any_of(line.discs, is_near)) continue;
    double half_width = distance_to_boundary(point, boundary), window = std::fmax(half_width, 3);
    Point ahead = unit(point_at_length(centre, along + window) - point_at_length(centre, along - window));
    places.push_back({point, left_of(ahead), 1.8 * half_width + 1.5});
  }
  return places;
}

std::vector<SyncPair> syncs_at(std::span<const RungPlace> places, const Column& column) {
  RailProbe rail_a(column.rail_a), rail_b(column.rail_b);
  auto is_clear_of_ends = [](double along, const RailProbe& rail) {
    return along > 1 && along < rail.length() - 1;
  };
  std::vector<SyncPair> pairs;
  for (const RungPlace& place : places) {
    // The centre line may run against the column, so rail a is on either side of it.
    for (Point towards_a : {place.across, -place.across}) {
      std::optional<RailProbe::Hit> a = rail_a.cast(place.point, towards_a);
      if (!a || a->distance > place.reach) continue;
      std::optional<RailProbe::Hit> b = rail_b.cast(place.point, -towards_a);
      if (!b || b->distance > place.reach) continue;
      if (is_clear_of_ends(a->along, rail_a) && is_clear_of_ends(b->along, rail_b))
        pairs.push_back({a->along, b->along});
      break;
    }
  }
  return longest_rising_chain(std::move(pairs));
}

std::optional<Column> open_column(ShapeFace& face, const BranchCentreline& line, const Boundary& boundary,
                                  bool cut_corners) {
  constexpr std::size_t forgiven_bridges = 3;
  std::optional<FaceEnds> ends = find_face_ends(face, line, boundary);
  if (!ends) return std::nullopt;
  ShapeProbe probe(std::span(&face.outline, 1));
  SegmentIndex edges = face_edges(face);
  std::vector<RungPlace> places = rung_places(line, *ends, probe, boundary);
  double widest = cut_corners ? widest_with_cut_corners : widest_in_open;

  for (const auto& [start, stop] : candidate_ends(*ends)) {
    Column column{face_path(face.outline, start.last, stop.first),
                  reversed_polyline(face_path(face.outline, stop.last, start.first))};
    if (column.rail_a.size() < 2 || column.rail_b.size() < 2) continue;
    if (cut_corners)
      column = {cut_rail_corners(column.rail_a, column.rail_b),
                cut_rail_corners(column.rail_b, column.rail_a)};
    column.syncs = syncs_at(places, column);
    if (column_fits_shape(column, probe, edges, forgiven_bridges, widest) && !rungs_cross(column))
      return column;
  }
  return std::nullopt;
}

}  // namespace

std::optional<Column> face_column(ShapeFace face, const BranchCentreline& line, const Boundary& boundary,
                                  bool cut_corners) {
  return face.holes.empty() ? open_column(face, line, boundary, cut_corners) : ring_column(face);
}

}  // namespace purnel

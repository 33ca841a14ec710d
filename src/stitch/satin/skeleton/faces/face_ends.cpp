#include "stitch/satin/skeleton/faces/face_ends.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "geom/arc_length.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

/// How a centre line runs out of its face.
struct EndHit {
  Point from;
  Point aim;
  Point second_aim;  // from farther back, for a tip that has bent into a corner
  double tip_width = infinity;
  double margin = 0;
  std::size_t vertex = 0;  // of the face's outline, where the way along `aim` meets it
};

struct Ray {
  Point from, direction;
};

/// Where a line is heading, shortly before its end: thinning bends the last half-width of it.
Ray end_direction(const RailTable& line, double half_width) {
  double total = line.total();
  Point before = point_at_length(line, std::fmax(total - 3 * half_width, total / 2));
  Point from = point_at_length(line, std::fmax(total - half_width, 0.75 * total));
  return {from, unit(from - before)};
}

/// For a line that ends in the tip.
EndHit aim_at_tip(const Polyline& points, const Boundary& boundary) {
  RailTable line = rail_table(points);
  double half_width = distance_to_boundary(points.back(), boundary), tip_width = half_width;
  for (double back = 0; back <= std::fmin(line.total() / 2, widest_column); ++back) {
    double clearance = distance_to_boundary(point_at_length(line, line.total() - back), boundary);
    if (back / 2 <= clearance) tip_width = std::fmax(tip_width, clearance);
  }
  Ray ray = end_direction(line, half_width);
  return {ray.from, ray.direction, end_direction(line, tip_width).direction, tip_width, 1.5 * half_width};
}

std::optional<EndHit> aim_at_end(const BranchCentreline& line, bool at_start, const Boundary& boundary) {
  const EndLink& link = at_start ? line.start : line.end;
  if (link.kind == EndLink::Kind::Tip)
    return aim_at_tip(at_start ? reversed_polyline(line.points) : line.points, boundary);
  if (link.kind != EndLink::Kind::Flat) return std::nullopt;
  return EndHit{link.point, link.direction, link.direction, infinity,
                1.5 * distance_to_boundary(link.point, boundary)};
}

/// The vertex at which a ray meets the shape's own outline; cuts let it pass. When a new one is needed, the
/// earlier hits are numbered anew.
std::optional<std::size_t> vertex_hit(ShapeFace& face, Point from, Point aim, std::vector<EndHit>& earlier) {
  Ring& outline = face.outline;
  std::size_t count = outline.size(), edge = count;
  RayCrossing nearest{infinity, 0};
  for (std::size_t i = 0; i < count; ++i) {
    if (!face.edges[i].is_boundary()) continue;
    std::optional<RayCrossing> crossing = ray_crossing(from, aim, outline[i], outline[(i + 1) % count]);
    if (crossing && crossing->is_on_edge() && crossing->along_ray > 1e-6 &&
        crossing->along_ray < nearest.along_ray) {
      nearest = *crossing;
      edge = i;
    }
  }
  if (edge == count) return std::nullopt;

  double t = std::clamp(nearest.on_edge, 0.0, 1.0);
  Point way = outline[(edge + 1) % count] - outline[edge];
  if (t * length(way) < same_vertex) return edge;
  if ((1 - t) * length(way) < same_vertex) return (edge + 1) % count;
  auto after = static_cast<std::ptrdiff_t>(edge + 1);
  outline.insert(outline.begin() + after, outline[edge] + t * way);
  face.edges.insert(face.edges.begin() + after, FaceEdge{});
  for (EndHit& hit : earlier) hit.vertex += hit.vertex > edge;
  return edge + 1;
}

/// How many edges lead from a tip's vertex to where the outline turns back along the column. None when that
/// is farther than a cap can be.
std::optional<std::size_t> edges_of_cap(const ShapeFace& face, std::size_t vertex, Point aim, bool forward) {
  constexpr double back_within_45_degrees = -0.707;
  std::size_t count = face.outline.size();
  double walked = 0;
  for (std::size_t edges = 0, here = vertex;; ++edges) {
    std::size_t next = (forward ? here + 1 : here + count - 1) % count;
    Point way = face.outline[next] - face.outline[here];
    if (!face.edges[forward ? here : next].is_boundary() || dot(unit(way), aim) < back_within_45_degrees)
      return edges;
    walked += length(way);
    if (next == vertex || walked > widest_column) return std::nullopt;
    here = next;
  }
}

bool is_flat(const Ring& outline, const EndPair& cap) {
  constexpr double most_bulge = 1.5;
  Point start = outline[cap.first], along = unit(outline[cap.last] - start);
  for (std::size_t i = cap.first; i != cap.last;) {
    i = (i + 1) % outline.size();
    if (std::abs(cross(along, outline[i] - start)) > most_bulge) return false;
  }
  return true;
}

/// The flat stretch of outline across the column's end; only the vertex where the end is round or pointed.
EndPair tip_cap(const ShapeFace& face, std::size_t vertex, Point aim) {
  std::optional<std::size_t> behind = edges_of_cap(face, vertex, aim, false);
  std::optional<std::size_t> ahead = edges_of_cap(face, vertex, aim, true);
  if (!behind || !ahead) return {vertex, vertex};
  std::size_t count = face.outline.size();
  auto cap = [&] { return EndPair{(vertex + count - *behind) % count, (vertex + *ahead) % count}; };
  if (distance(face.outline[cap().first], face.outline[cap().last]) > widest_column) return {vertex, vertex};
  while (!is_flat(face.outline, cap())) --(*behind < *ahead ? *ahead : *behind);
  return cap();
}

EndPair cap_of(const ShapeFace& face, const EndHit& hit) {
  EndPair cap = tip_cap(face, hit.vertex, hit.aim);
  Point chord = face.outline[cap.last] - face.outline[cap.first];
  bool is_side = length(chord) > 2 * hit.tip_width && std::abs(dot(unit(chord), hit.second_aim)) > 0.9;
  return is_side ? tip_cap(face, hit.vertex, hit.second_aim) : cap;
}

}  // namespace

std::optional<FaceEnds> find_face_ends(ShapeFace& face, const BranchCentreline& line,
                                       const Boundary& boundary) {
  std::array<double, 2> margins{};
  std::vector<EndHit> hits;
  for (std::size_t end : {0, 1}) {
    std::optional<EndHit> hit = aim_at_end(line, end == 0, boundary);
    if (!hit) continue;
    std::optional<std::size_t> vertex = vertex_hit(face, hit->from, hit->aim, hits);
    if (!vertex) return std::nullopt;
    hit->vertex = *vertex;
    margins[end] = hit->margin;
    hits.push_back(*hit);
  }

  std::vector<EndPair> pairs;
  for (std::size_t i = 0; i < face.edges.size(); ++i)
    if (face.edges[i].is_cut_end()) pairs.push_back({i, (i + 1) % face.edges.size(), true});
  for (const EndHit& hit : hits) pairs.push_back(cap_of(face, hit));
  if (pairs.size() != 2) return std::nullopt;
  return FaceEnds{{pairs[0], pairs[1]}, margins};
}

}  // namespace purnel

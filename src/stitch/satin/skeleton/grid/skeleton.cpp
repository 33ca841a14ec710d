#include "stitch/satin/skeleton/grid/skeleton.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "geom/angles.h"
#include "geom/arc_length.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/repeats.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/grid/skeleton_graph.h"

namespace purnel {

namespace {

constexpr double most_cells = 4'000'000;

/// Bounds on the work of all that is made of a skeleton: 20 m of outline, and this many segments once they
/// are split at their corners.
constexpr double longest_outline = 200'000;
constexpr std::size_t most_split_segments = 5000;
constexpr double same_place = 1e-6;

/// With the inside on the left of every edge. Empty when the outline is no ring.
Shape clean_rings(std::span<const Ring> rings) {
  Shape cleaned;
  for (const Ring& given : rings) {
    if (!is_sewable(given)) return {};
    bool is_outline = cleaned.empty();
    Ring ring = ring_without_repeats(given, same_place);
    if (ring.size() < 3) {
      if (is_outline) return {};
      continue;
    }
    if ((signed_area(ring) > 0) != is_outline) std::ranges::reverse(ring);
    cleaned.push_back(std::move(ring));
  }
  return cleaned;
}

/// None for a shape that no skeleton is made for.
std::optional<double> mean_width(const Shape& rings) {
  double area = 0, outline = 0;
  for (const Ring& ring : rings) {
    area += signed_area(ring);
    outline += ring_length(ring);
  }
  double width = 2 * area / std::fmax(outline, 1);
  Box box = box_around(rings);
  if (!(width > 0 && width <= widest_column) || outline > longest_outline ||
      !is_sewable(Polyline{box.min, box.max}))
    return std::nullopt;
  return width;
}

std::optional<SkeletonGraph> grid_skeleton(const Boundary& boundary, double cell) {
  return skeleton_graph(skeleton_cells(boundary.rings(), cell), boundary);
}

double narrowest_half_width(const SkeletonGraph& graph, const Boundary& boundary) {
  double narrowest = std::numeric_limits<double>::infinity();
  for (const SkeletonSegment& segment : graph.segments) {
    if (!segment.alive) continue;
    double total = polyline_length(segment.points);
    for (double share : {0.25, 0.5, 0.75}) {
      Point point = polyline_point_at(segment.points, share * total);
      narrowest = std::fmin(narrowest, distance_to_boundary(point, boundary));
    }
  }
  return narrowest;
}

/// On a grid that suits the shape's mean width, or on a finer one if that turns out too coarse for its
/// thinnest stroke.
std::optional<SkeletonGraph> graph_on_suitable_grid(const Boundary& boundary, double width) {
  constexpr double cells_across = 14, least_cells_in_half_width = 2.5;
  constexpr double finest_first_cell = 0.3, coarsest_cell = 2, finest_cell = 0.15, worth_another_run = 0.9;
  Box box = box_around(boundary.rings());
  double affordable_cell = std::sqrt(box_area(box) / most_cells);
  double cell =
      std::fmax(std::clamp(width / cells_across, finest_first_cell, coarsest_cell), affordable_cell);
  std::optional<SkeletonGraph> graph = grid_skeleton(boundary, cell);
  if (!graph) return std::nullopt;

  double finer = std::max(
      {narrowest_half_width(*graph, boundary) / least_cells_in_half_width, finest_cell, affordable_cell});
  if (finer < worth_another_run * cell) return grid_skeleton(boundary, finer);
  return graph;
}

/// A sharp turn at one of a segment's points.
struct Corner {
  std::size_t index = 0;
  double along = 0;
  double turn = 0;
  double window = 0;  // how far to both sides the turn was measured
};

/// Turns close to a joint belong to it; at a free end they only lead into a corner of the outline.
double end_margin(const SkeletonGraph& graph, std::size_t joint) {
  return (segments_at_joint(graph.segments, joint).size() == 1 ? 2.0 : 0.9) * graph.joints[joint].radius;
}

std::vector<Corner> sharp_turns(const SkeletonGraph& graph, const SkeletonSegment& segment,
                                const Boundary& boundary) {
  constexpr double least_turn = 1.1, least_window = 3;
  double start_margin = end_margin(graph, segment.joint_a), stop_margin = end_margin(graph, segment.joint_b);
  RailTable line = rail_table(segment.points);
  std::vector<Corner> turns;
  for (std::size_t i = 1; i + 1 < segment.points.size(); ++i) {
    double along = line.lengths[i], rest = line.total() - along;
    if (along < start_margin || rest < stop_margin) continue;
    Point point = segment.points[i];
    double half_width = distance_to_boundary(point, boundary);
    double window = std::min({std::fmax(2 * half_width, least_window), along, rest});
    if (0.6 * half_width > window) continue;
    double turn = angle_between(point - point_at_length(line, along - window),
                                point_at_length(line, along + window) - point);
    if (turn > least_turn) turns.push_back({i, along, turn, window});
  }
  return turns;
}

/// Of turns that see each other in their windows only the sharpest is a corner. By their point's index.
std::map<std::size_t, Corner> sharpest_apart(std::vector<Corner> turns) {
  std::ranges::stable_sort(turns, std::greater{}, &Corner::turn);
  std::map<std::size_t, Corner> corners;
  for (const Corner& turn : turns) {
    auto is_apart = [&turn](const Corner& other) {
      return std::abs(turn.along - other.along) > 1.5 * std::fmax(turn.window, other.window);
    };
    // What keeps clear of the nearest corner on each side keeps clear of all.
    auto next = corners.lower_bound(turn.index);
    if ((next == corners.end() || is_apart(next->second)) &&
        (next == corners.begin() || is_apart(std::prev(next)->second)))
      corners.emplace(turn.index, turn);
  }
  return corners;
}

void split_at_corners(SkeletonGraph& graph, std::size_t index, const Boundary& boundary) {
  std::map<std::size_t, Corner> corners = sharpest_apart(sharp_turns(graph, graph.segments[index], boundary));
  if (corners.empty()) return;
  graph.segments[index].alive = false;
  const SkeletonSegment whole = graph.segments[index];
  auto from = whole.points.begin();
  std::size_t from_joint = whole.joint_a;
  for (const auto& [point_index, corner] : corners) {
    auto at = whole.points.begin() + static_cast<std::ptrdiff_t>(point_index);
    std::size_t joint = graph.joints.size();
    graph.joints.push_back({.point = *at, .radius = distance_to_boundary(*at, boundary), .corner = true});
    graph.segments.push_back({Polyline(from, at + 1), from_joint, joint});
    from = at;
    from_joint = joint;
  }
  graph.segments.push_back({Polyline(from, whole.points.end()), from_joint, whole.joint_b});
}

}  // namespace

std::optional<Skeleton> build_skeleton(std::span<const Ring> rings) {
  Shape cleaned = clean_rings(rings);
  std::optional<double> width = mean_width(cleaned);
  if (!width) return std::nullopt;
  Boundary boundary(cleaned);
  std::optional<SkeletonGraph> graph = graph_on_suitable_grid(boundary, *width);
  if (!graph) return std::nullopt;
  for (std::size_t i = 0, count = graph->segments.size(); i < count; ++i) {
    if (graph->segments[i].alive) split_at_corners(*graph, i, boundary);
    if (graph->segments.size() > most_split_segments) return std::nullopt;
  }
  return Skeleton{std::move(cleaned), std::move(graph->joints), std::move(graph->segments)};
}

std::vector<SegmentEnd> segments_at_joint(std::span<const SkeletonSegment> segments, std::size_t joint) {
  std::vector<SegmentEnd> ends;
  for (std::size_t i = 0; i < segments.size(); ++i) {
    for (std::size_t end : {0, 1})
      if (segments[i].alive && segments[i].joint_at(end) == joint) ends.push_back({i, end});
  }
  return ends;
}

}  // namespace purnel

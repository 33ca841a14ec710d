#include "stitch/satin/skeleton/grid/skeleton_graph.h"

#include <algorithm>
#include <bit>
#include <unordered_map>

#include "geom/smoothing.h"
#include "stitch/satin/skeleton/grid/pruning.h"

namespace purnel {

namespace {

/// Pruning takes the square of their number, and a shape with more is no satin.
constexpr std::size_t most_segments = 1500;

/// Reads joints and segments off the cells. Not as the tracer's `graph_of_skeleton` does: with the true
/// outline at hand a joint stands in the middle of its cells and not on the deepest, and a line that reaches
/// no joint, which the tracer has to draw, makes no segment.
class GridReader {
 public:
  GridReader(const SkeletonGrid& grid, const Boundary& boundary)
      : grid_(grid), boundary_(boundary), visited_(grid.cells.size()) {}

  std::optional<SkeletonGraph> read() && {
    std::vector<std::size_t> cells = set_cells(grid_);
    for (std::size_t cell : cells) {
      int count = neighbour_count(cell);
      if (count != 0 && count != 2 && !joint_of_.contains(cell)) add_joint(cell);
    }
    if (graph_.joints.empty()) return std::nullopt;
    for (std::size_t cell : cells) {
      if (joint_of_.contains(cell)) add_segments_from(cell);
      if (graph_.segments.size() > most_segments) return std::nullopt;
    }
    return std::move(graph_);
  }

 private:
  int neighbour_count(std::size_t cell) const { return std::popcount(neighbour_mask(cell, grid_)); }
  bool is_fork(std::size_t cell) const { return grid_.cells[cell] && neighbour_count(cell) > 2; }

  /// An end is a joint by itself; forking cells that touch make one together.
  void add_joint(std::size_t first) {
    std::size_t joint = graph_.joints.size();
    joint_of_[first] = joint;
    std::vector<std::size_t> cluster = {first};
    for (std::size_t i = 0; is_fork(first) && i < cluster.size(); ++i) {
      for (std::size_t beside : neighbours_of(cluster[i], grid_))
        if (is_fork(beside) && joint_of_.emplace(beside, joint).second) cluster.push_back(beside);
    }
    Point sum;
    for (std::size_t cell : cluster) sum += grid_.centre(cell);
    Point middle = sum / static_cast<double>(cluster.size());
    graph_.joints.push_back({middle, distance_to_boundary(middle, boundary_)});
  }

  void add_segments_from(std::size_t cell) {
    std::size_t joint = joint_of_.at(cell);
    for (std::size_t beside : neighbours_of(cell, grid_)) {
      if (!grid_.cells[beside] || visited_[beside]) continue;
      auto other = joint_of_.find(beside);
      if (other == joint_of_.end())
        walk(cell, beside);
      else if (other->second > joint)
        add_segment({graph_.joints[joint].point}, joint, other->second);
    }
  }

  /// From a joint's cell along a line to the next joint.
  void walk(std::size_t previous, std::size_t cell) {
    std::size_t start = joint_of_.at(previous);
    Polyline points = {graph_.joints[start].point};
    for (;;) {
      visited_[cell] = true;
      points.push_back(grid_.centre(cell));
      std::array<std::size_t, 8> around = neighbours_of(cell, grid_);
      auto next = std::ranges::find_if(around, [&](std::size_t beside) {
        return beside != previous && grid_.cells[beside] && !visited_[beside];
      });
      if (next == around.end()) return;
      if (auto end = joint_of_.find(*next); end != joint_of_.end())
        return add_segment(std::move(points), start, end->second);
      previous = cell;
      cell = *next;
    }
  }

  void add_segment(Polyline points_before_end, std::size_t start, std::size_t end) {
    points_before_end.push_back(graph_.joints[end].point);
    graph_.segments.push_back({std::move(points_before_end), start, end});
  }

  const SkeletonGrid& grid_;
  const Boundary& boundary_;
  std::unordered_map<std::size_t, std::size_t> joint_of_;  // by cell
  std::vector<bool> visited_;                              // never a joint's cell
  SkeletonGraph graph_;
};

/// So many take the raster's stairs out of a line.
constexpr int smoothing_passes = 12;

}  // namespace

std::optional<SkeletonGraph> skeleton_graph(const SkeletonGrid& grid, const Boundary& boundary) {
  std::optional<SkeletonGraph> graph = GridReader(grid, boundary).read();
  if (!graph) return std::nullopt;
  for (SkeletonSegment& segment : graph->segments) smooth_between_ends(segment.points, smoothing_passes);
  prune_skeleton(*graph, boundary);
  return graph;
}

}  // namespace purnel

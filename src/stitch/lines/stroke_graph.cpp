#include "stitch/lines/stroke_graph.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/segment.h"

namespace purnel {

namespace {

/// A place on a segment where its line must be cut.
struct SplitPoint {
  std::size_t line;
  std::size_t segment;
  Point point;
  double place;  // from the segment's start
};

/// A line with boxes around each few of its segments, so that far ones need not be looked at singly.
class BoxedLine {
 public:
  BoxedLine(std::span<const Point> points, double margin)
      : points_(points), box_(grown(box_around(points), margin)) {
    for (std::size_t i = 0; i + 1 < points.size(); i += group) {
      boxes_.push_back(box_around(points.subspan(i, std::min(group + 1, points.size() - i))));
    }
  }

  std::span<const Point> points() const { return points_; }
  const Box& box() const { return box_; }

  /// Calls `visit` with every segment from `first` on that may touch the box, in order.
  template <class Visit>
  void near(const Box& box, std::size_t first, Visit visit) const {
    for (std::size_t i = first / group; i < boxes_.size(); ++i) {
      if (!overlap(box, boxes_[i])) continue;
      std::size_t end = std::min((i + 1) * group, points_.size() - 1);
      for (std::size_t segment = std::max(first, i * group); segment < end; ++segment) visit(segment);
    }
  }

 private:
  static constexpr std::size_t group = 16;
  std::span<const Point> points_;
  Box box_;
  std::vector<Box> boxes_;
};

class SplitFinder {
 public:
  SplitFinder(const std::vector<Polyline>& lines, double join_distance) : join_distance_(join_distance) {
    for (const Polyline& line : lines) lines_.emplace_back(line, join_distance);
  }

  /// By line, then along each line.
  std::vector<SplitPoint> find() {
    std::vector<std::vector<std::size_t>> neighbours = find_neighbours();
    for (std::size_t i = 0; i < lines_.size(); ++i) {
      for (std::size_t j : neighbours[i]) {
        if (i != j) add_touching_ends(i, j);
        if (j >= i) add_crossings(i, j);
      }
    }
    std::stable_sort(splits_.begin(), splits_.end(), [](const SplitPoint& a, const SplitPoint& b) {
      if (a.line != b.line || a.segment != b.segment) {
        return std::tie(a.line, a.segment) < std::tie(b.line, b.segment);
      }
      return total_less(a.place, b.place);
    });
    return std::move(splits_);
  }

 private:
  /// For every line those whose boxes overlap its own, in rising order; itself is among them.
  std::vector<std::vector<std::size_t>> find_neighbours() const {
    std::vector<std::size_t> by_left(lines_.size());
    std::iota(by_left.begin(), by_left.end(), std::size_t{0});
    std::sort(by_left.begin(), by_left.end(), [&](std::size_t a, std::size_t b) {
      return total_less(lines_[a].box().min.x, lines_[b].box().min.x);
    });
    std::vector<std::vector<std::size_t>> neighbours(lines_.size());
    std::vector<std::size_t> open;  // those that reach as far right as the line at hand begins
    for (std::size_t i : by_left) {
      const Box& box = lines_[i].box();
      std::erase_if(open, [&](std::size_t j) { return lines_[j].box().max.x < box.min.x; });
      for (std::size_t j : open) {
        if (!overlap(box, lines_[j].box())) continue;
        neighbours[i].push_back(j);
        neighbours[j].push_back(i);
      }
      neighbours[i].push_back(i);
      open.push_back(i);
    }
    for (std::vector<std::size_t>& list : neighbours) std::sort(list.begin(), list.end());
    return neighbours;
  }

  void add(std::size_t line, std::size_t segment, Point point) {
    splits_.push_back({line, segment, point, distance(lines_[line].points()[segment], point)});
  }

  void add_touching_ends(std::size_t i, std::size_t j) {
    std::span<const Point> line = lines_[j].points();
    for (Point end : {lines_[i].points().front(), lines_[i].points().back()}) {
      lines_[j].near(grown({end, end}, join_distance_), 0, [&](std::size_t segment) {
        Point from = line[segment], to = line[segment + 1];
        Point nearest = from + nearest_fraction(end, from, to) * (to - from);
        if (distance(end, nearest) <= join_distance_) add(j, segment, nearest);
      });
    }
  }

  void add_crossings(std::size_t i, std::size_t j) {
    std::span<const Point> one = lines_[i].points();
    std::span<const Point> other = lines_[j].points();
    for (std::size_t a = 0; a + 1 < one.size(); ++a) {
      lines_[j].near(box_around(one.subspan(a, 2)), i == j ? a + 2 : 0, [&](std::size_t b) {
        std::optional<LineCrossing> crossing = crossing_of({one[a], one[a + 1]}, {other[b], other[b + 1]});
        auto is_within = [](double part) { return 1e-6 < part && part < 0.999999; };
        if (!crossing || !is_within(crossing->on_a) || !is_within(crossing->on_b)) return;
        Point place = one[a] + crossing->on_a * (one[a + 1] - one[a]);
        add(i, a, place);
        add(j, b, place);
      });
    }
  }

  double join_distance_;
  std::vector<BoxedLine> lines_;
  std::vector<SplitPoint> splits_;
};

struct CutLine {
  Polyline points;
  std::vector<std::size_t> cuts;  // indices of points, both ends included
};

/// Puts the split points into their line, or takes a point that lies close by in their place.
CutLine cut_line(std::span<const Point> line, std::span<const SplitPoint> splits, double join_distance) {
  const double close = 0.25 * join_distance;
  // From the far end backwards, so that what is counted from there stays right.
  Polyline points = {line.back()};
  std::vector<char> is_cut = {1};
  for (std::size_t segment = line.size() - 1; segment-- > 0;) {
    bool cuts_start = segment == 0;
    for (; !splits.empty() && splits.back().segment == segment; splits = splits.first(splits.size() - 1)) {
      Point split = splits.back().point;
      if (distance(split, line[segment]) <= close) {
        cuts_start = true;
      } else if (distance(split, points.back()) <= close) {
        is_cut.back() = 1;
      } else {
        points.push_back(split);
        is_cut.push_back(1);
      }
    }
    points.push_back(line[segment]);
    is_cut.push_back(cuts_start ? 1 : 0);
  }
  std::reverse(points.begin(), points.end());
  std::reverse(is_cut.begin(), is_cut.end());
  CutLine out{std::move(points), {}};
  for (std::size_t i = 0; i < is_cut.size(); ++i) {
    if (is_cut[i]) out.cuts.push_back(i);
  }
  return out;
}

/// Finds the node near a point, through cells as wide as the join distance. The nodes come one by one
/// between the questions, and may lie anywhere: the other indexes want all things, or their box, beforehand.
class NodeGrid {
 public:
  NodeGrid(std::vector<Point>& nodes, double join_distance)
      : nodes_(nodes), join_distance_(join_distance), cell_size_(std::max(join_distance, 1e-6)) {}

  std::size_t find_or_add_node(Point point) {
    std::optional<std::size_t> found;
    for (int dx = -1; dx <= 1; ++dx) {
      for (int dy = -1; dy <= 1; ++dy) {
        auto cell = cells_.find(cell_of(point, dx, dy));
        if (cell == cells_.end()) continue;
        for (std::size_t node : cell->second) {
          if (distance(nodes_[node], point) <= join_distance_ && (!found || node < *found)) found = node;
        }
      }
    }
    if (found) return *found;
    cells_[cell_of(point, 0, 0)].push_back(nodes_.size());
    nodes_.push_back(point);
    return nodes_.size() - 1;
  }

 private:
  using Cell = std::array<std::int64_t, 2>;
  struct CellHash {
    std::size_t operator()(const Cell& cell) const {
      return static_cast<std::size_t>(cell[0]) * 0x9e3779b97f4a7c15 ^ static_cast<std::size_t>(cell[1]);
    }
  };

  Cell cell_of(Point point, int dx, int dy) const {
    return {to_count<std::int64_t>(std::floor(point.x / cell_size_) + dx),
            to_count<std::int64_t>(std::floor(point.y / cell_size_) + dy)};
  }

  std::vector<Point>& nodes_;
  double join_distance_;
  double cell_size_;
  std::unordered_map<Cell, std::vector<std::size_t>, CellHash> cells_;
};

void add_pieces(StrokeGraph& graph, NodeGrid& grid, const CutLine& line, double join_distance) {
  for (std::size_t i = 1; i < line.cuts.size(); ++i) {
    std::size_t from = line.cuts[i - 1];
    auto points = std::span(line.points).subspan(from, line.cuts[i] - from + 1);
    double size = polyline_length(points);
    // What is left between two cuts of one junction is no line of its own.
    bool is_short = line.cuts.size() > 2 && size <= join_distance;
    if (is_short && from > 0) continue;
    std::size_t start = grid.find_or_add_node(points.front());
    std::size_t end = grid.find_or_add_node(points.back());
    if (is_short && start == end) continue;
    graph.edges.push_back({start, end, {points.begin(), points.end()}, size});
  }
}

}  // namespace

StrokeGraph cut_strokes(const std::vector<Polyline>& lines, double join_distance) {
  std::vector<Polyline> kept;
  std::copy_if(lines.begin(), lines.end(), std::back_inserter(kept),
               [](const Polyline& line) { return line.size() >= 2; });
  std::vector<SplitPoint> splits = SplitFinder(kept, join_distance).find();

  StrokeGraph graph;
  NodeGrid grid(graph.nodes, join_distance);
  auto first = splits.begin();
  for (std::size_t i = 0; i < kept.size(); ++i) {
    auto end = std::find_if(first, splits.end(), [&](const SplitPoint& split) { return split.line != i; });
    add_pieces(graph, grid, cut_line(kept[i], {first, end}, join_distance), join_distance);
    first = end;
  }

  graph.edges_at.resize(graph.nodes.size());
  for (std::size_t i = 0; i < graph.edges.size(); ++i) {
    const StrokeEdge& edge = graph.edges[i];
    graph.edges_at[edge.start].push_back(i);
    if (edge.end != edge.start) graph.edges_at[edge.end].push_back(i);
  }
  return graph;
}

}  // namespace purnel

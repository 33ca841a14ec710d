#include "stitch/lines/join_strokes.h"

#include <cstddef>
#include <functional>
#include <limits>
#include <optional>
#include <queue>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "stitch/lines/stroke_graph.h"

namespace purnel {

namespace {

constexpr std::size_t none = std::numeric_limits<std::size_t>::max();

/// Walks connected strokes in one go, going back over sewn ones only to reach what is left.
class StrokeWalk {
 public:
  explicit StrokeWalk(const StrokeGraph& graph)
      : graph_(graph),
        is_sewn_(graph.edges.size()),
        free_edges_(graph.nodes.size()),
        marks_(graph.nodes.size()) {
    for (std::size_t i = 0; i < free_edges_.size(); ++i) free_edges_[i] = graph.edges_at[i].size();
  }

  bool is_sewn(std::size_t edge) const { return is_sewn_[edge] != 0; }

  /// Sews everything that hangs together with the edge.
  Polyline sew_from(std::size_t edge) {
    at_ = find_start(edge);
    path_ = {graph_.nodes[at_]};
    for (;;) {
      while (std::optional<std::size_t> next = choose_edge()) sew(*next);
      if (!go_back()) return std::move(path_);
    }
  }

 private:
  struct Mark {
    std::size_t search = 0;  // the search that the rest belongs to
    double distance = 0;
    std::size_t edge = none;  // on which it was reached
    bool is_done = false;
  };

  /// The leftmost loose end, or any place of a figure without one.
  std::size_t find_start(std::size_t edge) {
    std::vector<std::size_t> reached = {graph_.edges[edge].start};
    marks_[reached[0]].search = ++search_;
    std::optional<std::size_t> start;
    for (std::size_t i = 0; i < reached.size(); ++i) {
      std::size_t node = reached[i];
      if (graph_.edges_at[node].size() % 2 == 1 && (!start || lies_before(node, *start))) start = node;
      for (std::size_t next : graph_.edges_at[node]) {
        std::size_t far = graph_.edges[next].far_end(node);
        if (marks_[far].search != search_) reached.push_back(far);
        marks_[far].search = search_;
      }
    }
    return start.value_or(graph_.edges[edge].start);
  }

  bool lies_before(std::size_t a, std::size_t b) const {
    double ax = graph_.nodes[a].x;
    double bx = graph_.nodes[b].x;
    return total_less(ax, bx) || (!total_less(bx, ax) && a < b);
  }

  /// Dead ends come first, the shortest before the others: they cost the least to come back from.
  std::optional<std::size_t> choose_edge() const {
    if (free_edges_[at_] == 0) return std::nullopt;
    std::optional<std::size_t> first;
    std::optional<std::size_t> dead_end;
    for (std::size_t i : graph_.edges_at[at_]) {
      if (is_sewn_[i]) continue;
      if (!first) first = i;
      const StrokeEdge& edge = graph_.edges[i];
      bool is_dead_end = edge.start != edge.end && free_edges_[edge.far_end(at_)] == 1;
      if (!is_dead_end) continue;
      if (!dead_end || total_less(edge.length, graph_.edges[*dead_end].length)) dead_end = i;
    }
    return dead_end ? dead_end : first;
  }

  void sew(std::size_t index) {
    const StrokeEdge& edge = graph_.edges[index];
    is_sewn_[index] = 1;
    --free_edges_[edge.start];
    if (edge.end != edge.start) --free_edges_[edge.end];
    follow(edge);
  }

  /// Moves on along the edge from the node at hand.
  void follow(const StrokeEdge& edge) {
    if (at_ == edge.start) {
      path_.insert(path_.end(), edge.points.begin() + 1, edge.points.end());
    } else {
      path_.insert(path_.end(), edge.points.rbegin() + 1, edge.points.rend());
    }
    at_ = edge.far_end(at_);
  }

  /// Takes the shortest way over sewn edges to a node that has a free one.
  bool go_back() {
    std::optional<std::size_t> target = find_free_node();
    if (!target) return false;
    std::vector<std::size_t> way;
    for (std::size_t node = *target; node != at_; node = graph_.edges[way.back()].far_end(node)) {
      way.push_back(marks_[node].edge);
    }
    for (auto edge = way.rbegin(); edge != way.rend(); ++edge) follow(graph_.edges[*edge]);
    return true;
  }

  std::optional<std::size_t> find_free_node() {
    using Entry = std::pair<double, std::size_t>;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> queue;
    ++search_;
    marks_[at_] = {search_, 0, none, false};
    queue.emplace(0, at_);
    while (!queue.empty()) {
      std::size_t node = queue.top().second;
      queue.pop();
      if (marks_[node].is_done) continue;
      marks_[node].is_done = true;
      if (free_edges_[node] > 0) return node;
      for (std::size_t i : graph_.edges_at[node]) {
        const StrokeEdge& edge = graph_.edges[i];
        Mark& far = marks_[edge.far_end(node)];
        double away = marks_[node].distance + edge.length;
        if (far.search == search_ && !(away < far.distance)) continue;
        if (!(away < std::numeric_limits<double>::infinity())) continue;
        far = {search_, away, i, far.search == search_ && far.is_done};
        queue.emplace(away, edge.far_end(node));
      }
    }
    return std::nullopt;
  }

  const StrokeGraph& graph_;
  std::vector<char> is_sewn_;
  std::vector<std::size_t> free_edges_;  // how many are left at each node
  std::vector<Mark> marks_;
  std::size_t search_ = 0;
  std::size_t at_ = 0;
  Polyline path_;
};

}  // namespace

std::vector<Polyline> join_strokes(const std::vector<Polyline>& lines, double join_distance) {
  StrokeGraph graph = cut_strokes(lines, join_distance);
  StrokeWalk walk(graph);
  std::vector<Polyline> paths;
  for (std::size_t i = 0; i < graph.edges.size(); ++i) {
    if (!walk.is_sewn(i)) paths.push_back(walk.sew_from(i));
  }
  return paths;
}

}  // namespace purnel

/*
 * Measures how much a thread shows on the ground beneath it and looks for travel that shows little
 * enough. Each stretch uses up its length divided by the length allowed on its ground, and a way
 * will do while these shares add up to no more than one. `AllowedLengths` answers for the ground
 * under a point, `path_travel_cost` adds up the shares of a finished way, and `BlendSearch` adds
 * up the same shares on a lattice, cheapest first. `travel_colour_samples` tries the straight line
 * before it searches, and measures again what the search brings.
 */
#include "design/travel/routes/blend_route.h"

#include <algorithm>
#include <cmath>
#include <queue>
#include <tuple>
#include <unordered_map>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/simplify.h"
#include "params/threads/colour_difference.h"

namespace purnel {

namespace {

// Shares are held against this: 6 where 10 is allowed and 2 where 5 is allowed make 0.6 + 0.4,
// which just fits.
constexpr double budget = 1;
constexpr double sample_step = 5;
constexpr double near_goal = 6;
constexpr int most_nodes = 20'000;

/// The allowed length on every ground that there is, worked out once a search.
class AllowedLengths {
 public:
  AllowedLengths(const VisibilityInputs& ground, const AllowedLength& allowed, Point goal)
      : ground_(ground), goal_(goal), visible_(allowed(1)) {
    constexpr double steps_per_colour = 30;
    spend(static_cast<double>(ground.sewn.size()) * steps_per_colour);
    Lab thread = srgb_to_lab(ground.thread);
    on_cloth_ = allowed(exposure(thread, ground.cloth));
    // Kept in the order of `ground.sewn`, since `at` uses one index for both.
    for (const ColouredArea& area : ground.sewn) on_sewn_.push_back(allowed(exposure(thread, area.colour)));
  }

  double at(Point point) const {
    spend(4 + static_cast<double>(on_sewn_.size()) / 4);
    // Being sewn now outranks what was sewn before. Close to the goal this is passed over, so a
    // goal inside the own area isn't ruled out when nothing may show in full.
    if (ground_.own_area && distance(point, goal_) > near_goal && ground_.own_area->contains(point)) {
      return visible_;
    }
    for (std::size_t i = 0; i < on_sewn_.size(); ++i) {
      if (ground_.sewn[i].area->contains(point)) return on_sewn_[i];
    }
    return on_cloth_;
  }

 private:
  const VisibilityInputs& ground_;
  Point goal_;
  double visible_;
  double on_cloth_ = 0;
  std::vector<double> on_sewn_;
};

/// What a way uses up of the budget; none where it may not go at all.
std::optional<double> path_travel_cost(const AllowedLengths& allowed, std::span<const Point> way) {
  double cost = 0;
  for (std::size_t i = 1; i < way.size(); ++i) {
    Point step = way[i] - way[i - 1];
    double size = length(step);
    // A step of 12 gets 3 samples, at 2, 6 and 10. A step of no length still gets one, so its
    // ground is checked too.
    double samples = std::fmax(std::ceil(size / sample_step), 1);
    for (double k = 0; k < samples; ++k) {
      double most = allowed.at(way[i - 1] + step * ((k + 0.5) / samples));
      // The negation refuses NaN as well as zero, so the division below is by a positive number.
      if (!(most > 0)) return std::nullopt;
      cost += size / samples / most;
    }
  }
  return cost;
}

/// Searches on a lattice laid out from the start; the goal is a node of its own.
class BlendSearch {
 public:
  BlendSearch(const AllowedLengths& allowed, const AllowedLength& rule, Point from, Point to, double longest)
      : allowed_(allowed),
        from_(from),
        to_(to),
        longest_(longest),
        longest_hidden_(std::fmax(rule(0), 1e-9)) {
    // A fiftieth of the distance, kept between 5 and 12: 400 gives 8, 100 gives 5 and 1000 gives
    // 12.
    step_ = std::fmin(std::fmax(distance(from, to) / 50, 5), 12);
  }

  std::optional<Polyline> run();
  double step() const { return step_; }

 private:
  struct Node {
    std::int32_t i = 0;
    std::int32_t j = 0;
    bool is_goal = false;
    bool operator==(const Node&) const = default;
    auto operator<=>(const Node&) const = default;
  };
  struct NodeHash {
    std::size_t operator()(const Node& node) const {
      auto place = static_cast<std::uint64_t>(static_cast<std::uint32_t>(node.i)) << 32 |
                   static_cast<std::uint32_t>(node.j);
      // The goal gets the same hash as the node {0, 1}; equality looks at `is_goal` and keeps them
      // apart.
      return (place + node.is_goal) * 0x9e3779b97f4a7c15U;
    }
  };
  struct Best {
    double cost;
    Node from;
  };
  struct Open {
    std::uint64_t key;
    std::uint64_t rounded_cost;
    Node node;
    double cost;
    bool operator>(const Open& other) const {
      return std::tie(key, rounded_cost, node) > std::tie(other.key, other.rounded_cost, other.node);
    }
  };

  Point place(const Node& node) const {
    return node.is_goal ? to_ : from_ + Point{node.i * step_, node.j * step_};
  }
  void push(const Node& node, double cost) {
    // Takes the rest as a straight line on ground where nothing shows. While no ground allows more
    // than that, what is left is never overrated, and the first way taken at the goal is the
    // cheapest on the lattice, but for rounding.
    double rest = distance(place(node), to_) / longest_hidden_;
    open_.push(
        {to_count<std::uint64_t>((rest + cost) * 1e7), to_count<std::uint64_t>(cost * 1e7), node, cost});
  }
  void try_step(const Open& here, const Node& next);
  Polyline way_back() const;

  const AllowedLengths& allowed_;
  Point from_;
  Point to_;
  double longest_;
  double longest_hidden_;
  double step_;
  std::unordered_map<Node, Best, NodeHash> best_;
  std::priority_queue<Open, std::vector<Open>, std::greater<>> open_;
};

std::optional<Polyline> BlendSearch::run() {
  best_[Node{}] = {0, Node{}};
  push(Node{}, 0);
  for (int looked_at = 0; !open_.empty();) {
    Open here = open_.top();
    open_.pop();
    // `push` leaves older entries of a node in the queue. Those that a cheaper way has overtaken
    // are dropped here.
    if (here.cost > best_.at(here.node).cost + 1e-6) continue;
    if (here.node.is_goal) return way_back();
    if (++looked_at > most_nodes) return std::nullopt;

    if (distance(place(here.node), to_) <= 1.5 * step_) try_step(here, Node{.is_goal = true});
    constexpr std::pair<int, int> steps[] = {{1, 0}, {-1, 0}, {0, 1},  {0, -1},
                                             {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    for (auto [di, dj] : steps) {
      Node next{here.node.i + di, here.node.j + dj, false};
      Point there = place(next);
      // A way through a node is at least as long as the two straight lines to the ends, so nodes
      // beyond this ellipse are useless. It also keeps the lattice finite.
      if (distance(from_, there) + distance(there, to_) <= longest_) try_step(here, next);
    }
  }
  return std::nullopt;
}

void BlendSearch::try_step(const Open& here, const Node& next) {
  Point from = place(here.node);
  Point way = place(next) - from;
  // Each half of the step is judged by its middle: a step of 8 with 20 and then 10 allowed costs
  // 4/20 + 4/10 = 0.6.
  double first = allowed_.at(from + way * 0.25);
  double second = allowed_.at(from + way * 0.75);
  if (!(first > 0 && second > 0)) return;
  double half = length(way) / 2;
  double cost = here.cost + half / first + half / second;
  if (cost > budget + 1e-9) return;
  auto [known, is_new] = best_.try_emplace(next, Best{cost, here.node});
  if (!is_new) {
    if (cost >= known->second.cost - 1e-9) return;
    known->second = {cost, here.node};
  }
  push(next, cost);
}

Polyline BlendSearch::way_back() const {
  Polyline way{to_};
  // The start is `Node{}` and ends the walk; its point is added after the loop.
  for (Node node = best_.at(Node{.is_goal = true}).from; node != Node{}; node = best_.at(node).from) {
    way.push_back(place(node));
  }
  way.push_back(from_);
  std::reverse(way.begin(), way.end());
  return way;
}

}  // namespace

// A difference up to 3 counts as hidden and one from 60 on as showing in full; 31.5 gives 0.5.
double exposure(const Lab& thread, Rgb ground) {
  return std::clamp((ciede2000(thread, srgb_to_lab(ground)) - 3) / 57, 0.0, 1.0);
}

double travel_visibility(const VisibilityInputs& ground, std::span<const Polyline> lines,
                         const std::function<bool(Point)>& is_hidden) {
  // `AllowedLengths` looks up a number for the ground under a point. Here that is the exposure itself.
  VisibilityInputs under = ground;
  // Without an own area `at` never looks at the goal, so the empty one passed below has no effect.
  under.own_area = nullptr;
  AllowedLengths shown(under, [](double exposed) { return exposed; }, {});
  double sum = 0;
  for (const Polyline& line : lines) {
    for (std::size_t i = 1; i < line.size(); ++i) {
      Point step = line[i] - line[i - 1];
      double samples = std::fmax(std::ceil(length(step) / sample_step), 1);
      for (double k = 0; k < samples; ++k) {
        Point point = line[i - 1] + step * ((k + 0.5) / samples);
        if (!is_hidden(point)) sum += shown.at(point) * length(step) / samples;
      }
    }
  }
  return sum;
}

std::optional<Polyline> travel_colour_samples(const VisibilityInputs& ground, Point from, Point to,
                                              const AllowedLength& allowed, double longest) {
  if (!(distance(from, to) <= longest)) return std::nullopt;
  AllowedLengths lengths(ground, allowed, to);
  const Polyline straight{from, to};
  if (std::optional<double> cost = path_travel_cost(lengths, straight); cost && *cost <= budget)
    return straight;

  BlendSearch search(lengths, allowed, from, to, longest);
  std::optional<Polyline> way = search.run();
  if (!way) return std::nullopt;
  Polyline simple = simplify_polyline(*way, 0.75 * search.step());
  // Straightening may lead over other ground, and the search took only two samples a step, so both
  // ways are measured anew. The simpler one is preferred.
  for (const Polyline& candidate : {simple, *way}) {
    std::optional<double> cost = path_travel_cost(lengths, candidate);
    if (cost && *cost <= budget + 1e-6) return candidate;
  }
  return std::nullopt;
}

}  // namespace purnel

#include "geom/polygons/loops.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>
#include <optional>
#include <span>
#include <tuple>

#include "base/budget.h"
#include "base/disjoint_sets.h"
#include "geom/bands.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "geom/winding.h"

namespace purnel {

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;
using Index = std::uint32_t;

constexpr Index none = 0xffffffff;

// Rounding moves a corner by half a step of the grid each way, and two edges have one each.
constexpr double rounding = 1.5;

// Where three edges cross in one point, the library rounds each of the crossings by itself: this far apart.
constexpr double scatter_of_a_crossing = 3;

/// An edge between two places, as its ring runs.
struct Edge {
  Index from;
  Index to;
};

/// The rings as edges between numbered places.
struct Outlines {
  std::vector<IntPoint> places;
  std::vector<Edge> edges;
  bool shares_places = false;  // some place is passed more than once

  Point step(Index from, Index to) const { return to_point(places[to]) - to_point(places[from]); }
};

/// Gives every different point a number.
class PlaceNumbers {
 public:
  PlaceNumbers(std::vector<IntPoint>& places, std::size_t most) : places_(places) {
    std::size_t slots = 16;
    while (slots < 2 * most) slots *= 2;
    table_.assign(slots, none);
  }

  Index number(IntPoint point) {
    std::size_t slot = scatter(point);
    for (;; ++slot) {
      Index& entry = table_[slot & (table_.size() - 1)];
      if (entry == none) {
        entry = static_cast<Index>(places_.size());
        places_.push_back(point);
        return entry;
      }
      if (places_[entry] == point) return entry;
    }
  }

 private:
  static std::size_t scatter(IntPoint point) {
    std::uint64_t bits = static_cast<std::uint64_t>(point.X) * 0x9e3779b97f4a7c15 +
                         static_cast<std::uint64_t>(point.Y) * 0xc2b2ae3d27d4eb4f;
    return bits ^ (bits >> 32);
  }

  std::vector<IntPoint>& places_;
  std::vector<Index> table_;
};

Outlines read_outlines(const Paths& rings) {
  Outlines outlines;
  std::size_t corners = 0;
  for (const Path& ring : rings) corners += ring.size();
  outlines.places.reserve(corners);
  outlines.edges.reserve(corners);
  PlaceNumbers numbers(outlines.places, corners);
  for (const Path& ring : rings) {
    if (ring.size() < 3) continue;
    Index from = numbers.number(ring.back());
    for (IntPoint corner : ring) {
      Index to = numbers.number(corner);
      if (from != to) outlines.edges.push_back({from, to});
      from = to;
    }
  }
  outlines.shares_places = outlines.places.size() < outlines.edges.size();
  return outlines;
}

/// A place that lies on an edge between its ends.
struct Contact {
  Index edge;
  double along;
  Index place;
};

/// Where outlines meet without sharing a place.
struct Meetings {
  std::vector<Contact> contacts;  // by edge, and along it
  std::vector<Edge> twins;        // two places that stand for one
  std::vector<IntPoint> crossings;

  bool call_for_other_places() const { return !twins.empty() || !crossings.empty(); }
};

/// The box of an edge, with room for rounding.
struct EdgeBox {
  Box box;
  Index edge;
  double low() const { return box.min.y; }
  double high() const { return box.max.y; }
};

std::optional<Contact> contact(const Outlines& outlines, Index edge, Index place) {
  auto [from, to] = outlines.edges[edge];
  if (place == from || place == to) return std::nullopt;
  Point run = outlines.step(from, to);
  Point to_place = outlines.step(from, place);
  double size = length(run);
  double along = dot(run, to_place) / size;
  if (std::abs(cross(run, to_place)) > rounding * size || along <= 0 || along >= size) return std::nullopt;
  return Contact{edge, along, place};
}

/// Whether the ends of an edge lie on both sides of another's line, and further off than rounding explains.
bool straddles(const Outlines& outlines, Edge edge, Edge line) {
  Point run = outlines.step(line.from, line.to);
  double before = cross(run, outlines.step(line.from, edge.from));
  double after = cross(run, outlines.step(line.from, edge.to));
  return before * after < 0 && std::min(std::abs(before), std::abs(after)) > rounding * length(run);
}

/// Near an end, edges make a contact instead.
std::optional<IntPoint> crossing(const Outlines& outlines, Edge a, Edge b) {
  if (!straddles(outlines, a, b) || !straddles(outlines, b, a)) return std::nullopt;
  Point run = outlines.step(a.from, a.to), other = outlines.step(b.from, b.to);
  Point point = to_point(outlines.places[a.from]) +
                run * (cross(outlines.step(a.from, b.from), other) / cross(run, other));
  return IntPoint(std::llround(point.x), std::llround(point.y));
}

/// One tall edge can crowd all others into one band, which `spend_on_sweep` doesn't foresee.
void spend_on_search(const Outlines& outlines, std::span<const EdgeBox> boxes, const Bands<EdgeBox>& bands) {
  constexpr double steps_per_look = 0.25;
  std::size_t looks = 0;
  for (IntPoint place : outlines.places) looks += bands.at(to_point(place).y).size();
  for (const EdgeBox& box : boxes) looks += bands.at(box.low()).size();
  spend(static_cast<double>(looks) * steps_per_look);
}

Meetings find_meetings(const Outlines& outlines) {
  std::vector<EdgeBox> boxes;
  boxes.reserve(outlines.edges.size());
  double low = std::numeric_limits<double>::infinity();
  double high = -low;
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    const std::array ends = {to_point(outlines.places[outlines.edges[i].from]),
                             to_point(outlines.places[outlines.edges[i].to])};
    boxes.push_back({grown(box_around(ends), scatter_of_a_crossing), i});
    low = std::min(low, boxes.back().low());
    high = std::max(high, boxes.back().high());
  }

  Bands<EdgeBox> bands(boxes, low, high);
  spend_on_search(outlines, boxes, bands);
  Meetings meetings;
  for (Index place = 0; place < outlines.places.size(); ++place) {
    Point point = to_point(outlines.places[place]);
    for (const EdgeBox& near : bands.at(point.y)) {
      if (!holds(near.box, point)) continue;
      Index start = outlines.edges[near.edge].from;
      if (start < place && length(outlines.step(start, place)) <= scatter_of_a_crossing)
        meetings.twins.push_back({start, place});
      if (std::optional<Contact> found = contact(outlines, near.edge, place))
        meetings.contacts.push_back(*found);
    }
  }
  std::ranges::sort(meetings.contacts, [](const Contact& a, const Contact& b) {
    return std::tie(a.edge, a.along, a.place) < std::tie(b.edge, b.along, b.place);
  });

  // Each pair is found from the one that begins later.
  for (const EdgeBox& own : boxes) {
    for (const EdgeBox& near : bands.at(own.low())) {
      if (!overlap(near.box, own.box) || std::pair(near.low(), near.edge) >= std::pair(own.low(), own.edge))
        continue;
      if (std::optional<IntPoint> found =
              crossing(outlines, outlines.edges[own.edge], outlines.edges[near.edge]))
        meetings.crossings.push_back(*found);
    }
  }
  return meetings;
}

/// The outlines with one place for all that are twins, and one at each crossing. Left as they are, both would
/// lead from the outline of one area on to that of another.
Outlines with_true_places(const Outlines& outlines, const Meetings& meetings) {
  DisjointSets same(outlines.places.size());
  for (auto [a, b] : meetings.twins) same.unite(a, b);
  Outlines result;
  PlaceNumbers numbers(result.places, outlines.places.size() + meetings.crossings.size());
  auto number = [&](Index place) { return numbers.number(outlines.places[same.first_of(place)]); };
  for (const Edge& edge : outlines.edges) {
    Index from = number(edge.from), to = number(edge.to);
    if (from != to) result.edges.push_back({from, to});
  }
  for (IntPoint point : meetings.crossings) numbers.number(point);
  return result;
}

/// Cuts edges where places lie on them, so that edges which run along each other become the same.
void cut_at_contacts(Outlines& outlines, const std::vector<Contact>& contacts) {
  std::vector<Edge> cut;
  cut.reserve(outlines.edges.size() + contacts.size());
  auto contact = contacts.begin();
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    auto [from, to] = outlines.edges[i];
    for (; contact != contacts.end() && contact->edge == i; ++contact) {
      if (contact->place == from) continue;
      cut.push_back({from, contact->place});
      from = contact->place;
    }
    cut.push_back({from, to});
  }
  outlines.edges = std::move(cut);
}

/// Where two edges run between the same places, both sides are alike: covered, or not. They go. Of
/// three, one stays.
void drop_common_edges(std::vector<Edge>& edges) {
  auto ends = [&](Index i) { return std::minmax(edges[i].from, edges[i].to); };
  std::vector<Index> order(edges.size());
  std::iota(order.begin(), order.end(), Index{0});
  std::sort(order.begin(), order.end(), [&](Index a, Index b) {
    auto [a_low, a_high] = ends(a);
    auto [b_low, b_high] = ends(b);
    return std::tie(a_low, a_high, a) < std::tie(b_low, b_high, b);
  });
  std::vector<char> stays(edges.size());
  for (auto first = order.begin(); first != order.end();) {
    auto end = std::find_if(first, order.end(), [&](Index i) { return ends(i) != ends(*first); });
    if ((end - first) % 2 == 1) {
      // The one that runs as most of them do.
      auto runs_up = [&](Index i) { return edges[i].from < edges[i].to; };
      bool most_run_up = 2 * std::count_if(first, end, runs_up) > end - first;
      stays[*std::find_if(first, end, [&](Index i) { return runs_up(i) == most_run_up; })] = 1;
    }
    first = end;
  }
  std::size_t kept = 0;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    if (stays[i]) edges[kept++] = edges[i];
  }
  edges.resize(kept);
}

/// What the library's rings cover, whichever way they run.
WindingIndex covered_by(const Paths& rings) {
  Shape shape;
  for (const Path& ring : rings) shape.push_back(to_ring(ring));
  return WindingIndex(shape, FillRule::EvenOdd);
}

/// Whether the covered area lies on the right of an edge, and not on its left.
bool runs_backwards(const WindingIndex& covered, IntPoint from, IntPoint to) {
  Point step = to_point(to) - to_point(from);
  // Off the middle, where neighbours like to touch.
  Point probe = to_point(from) + 0.381966 * step;
  Point aside = unit({-step.y, step.x}) * (2 * rounding);
  return !covered.contains(probe + aside) && covered.contains(probe - aside);
}

void turn_wrong_edges(Outlines& outlines, const Paths& rings) {
  WindingIndex covered = covered_by(rings);
  for (Edge& edge : outlines.edges) {
    if (runs_backwards(covered, outlines.places[edge.from], outlines.places[edge.to]))
      std::swap(edge.from, edge.to);
  }
}

/// An edge as it looks from the place at one of its ends.
struct Ray {
  Index place;
  Index edge;
  bool arrives;
  Point direction;
};

bool is_clockwise_before(const Ray& a, const Ray& b) {
  auto is_below = [](Point d) { return d.y < 0 || (d.y == 0 && d.x < 0); };
  if (is_below(a.direction) != is_below(b.direction)) return is_below(b.direction);
  return cross(a.direction, b.direction) < 0;
}

/// Both ends of every edge: place by place, and there clockwise.
std::vector<Ray> sorted_rays(const Outlines& outlines) {
  std::vector<Ray> rays;
  rays.reserve(2 * outlines.edges.size());
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    auto [from, to] = outlines.edges[i];
    rays.push_back({from, i, false, outlines.step(from, to)});
    rays.push_back({to, i, true, outlines.step(to, from)});
  }
  std::stable_sort(rays.begin(), rays.end(), [](const Ray& a, const Ray& b) {
    return a.place != b.place ? a.place < b.place : is_clockwise_before(a, b);
  });
  return rays;
}

/// Round a place, covered and bare take turns; so do edges that arrive and leave, if all run the right way.
bool take_turns(const std::vector<Ray>& rays) {
  auto are_alike = [](const Ray& a, const Ray& b) { return a.place == b.place && a.arrives == b.arrives; };
  return std::ranges::adjacent_find(rays, are_alike) == rays.end();
}

/// Leads each edge that arrives at a place on to the one that goes round the same area: the next one
/// clockwise.
void link_at_place(std::span<Ray> rays, std::vector<Index>& onward) {
  std::vector<Index> arrived;
  auto leave_by = [&](Ray& ray) {
    if (ray.arrives || arrived.empty() || ray.edge == none) return;
    onward[arrived.back()] = ray.edge;
    arrived.pop_back();
    ray.edge = none;
  };
  for (Ray& ray : rays) {
    if (ray.arrives) arrived.push_back(ray.edge);
    leave_by(ray);
  }
  for (Ray& ray : rays) leave_by(ray);
}

/// For every edge the one that follows it.
std::vector<Index> link_edges(std::vector<Ray> rays) {
  std::vector<Index> onward(rays.size() / 2, none);
  for (auto first = rays.begin(); first != rays.end();) {
    auto end = std::find_if(first, rays.end(), [&](const Ray& ray) { return ray.place != first->place; });
    link_at_place({first, end}, onward);
    first = end;
  }
  return onward;
}

/// Cutting and joining edges leaves corners on straight lines.
void drop_straight_corners(Path& ring) {
  auto is_straight = [](IntPoint a, IntPoint b, IntPoint c) {
    return static_cast<double>(b.X - a.X) * static_cast<double>(c.Y - b.Y) ==
           static_cast<double>(b.Y - a.Y) * static_cast<double>(c.X - b.X);
  };
  std::size_t kept = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    IntPoint before = kept > 0 ? ring[kept - 1] : ring.back();
    IntPoint after = i + 1 < ring.size() ? ring[i + 1] : ring.front();
    if (!is_straight(before, ring[i], after)) ring[kept++] = ring[i];
  }
  ring.resize(kept);
}

void add_loop(std::vector<Loop>& loops, Path points) {
  // What is no wider than rounding is nothing.
  double area = ClipperLib::Area(points);
  if (2 * std::abs(area) > rounding * ring_length(to_ring(points)))
    loops.push_back({std::move(points), area});
}

/// Walks every outline once and cuts it into loops wherever it comes back to a place.
std::vector<Loop> walk_loops(const Outlines& outlines, const std::vector<Index>& onward) {
  std::vector<Loop> loops;
  std::vector<char> is_walked(outlines.edges.size());
  std::vector<Index> position(outlines.places.size(), none);  // of each place in `open`
  std::vector<Index> open;
  auto close_loop = [&](Index start) {
    Path points;
    for (std::size_t i = start; i < open.size(); ++i) {
      points.push_back(outlines.places[open[i]]);
      position[open[i]] = none;
    }
    open.resize(start);
    drop_straight_corners(points);
    add_loop(loops, std::move(points));
  };
  for (Index first = 0; first < outlines.edges.size(); ++first) {
    if (is_walked[first]) continue;
    for (Index edge = first; edge != none && !is_walked[edge]; edge = onward[edge]) {
      is_walked[edge] = 1;
      Index place = outlines.edges[edge].from;
      if (position[place] != none) close_loop(position[place]);
      position[place] = static_cast<Index>(open.size());
      open.push_back(place);
    }
    close_loop(0);
  }
  return loops;
}

std::vector<Loop> as_they_are(const Paths& rings) {
  std::vector<Loop> loops;
  for (const Path& ring : rings) add_loop(loops, ring);
  return loops;
}

/// Whichever way they run.
std::vector<Loop> untangled_loops(const Paths& rings) {
  Outlines outlines = read_outlines(rings);
  Meetings meetings = find_meetings(outlines);
  if (meetings.call_for_other_places()) {
    outlines = with_true_places(outlines, meetings);
    meetings = find_meetings(outlines);
  } else if (meetings.contacts.empty() && !outlines.shares_places) {
    return as_they_are(rings);
  }
  cut_at_contacts(outlines, meetings.contacts);
  drop_common_edges(outlines.edges);
  std::vector<Ray> rays = sorted_rays(outlines);
  if (!take_turns(rays)) {
    turn_wrong_edges(outlines, rings);
    rays = sorted_rays(outlines);
  }
  const std::vector<Index> onward = link_edges(std::move(rays));
  // Beside a sliver an edge may have been turned that was right. It leads nowhere then.
  if (std::ranges::find(onward, none) != onward.end()) return as_they_are(rings);
  return walk_loops(outlines, onward);
}

/// A loop that meets no other shows nowhere that it runs the wrong way: a hole would be taken for an area.
/// One edge beside a sliver may mislead, so all must agree.
void turn_wrong_loops(std::vector<Loop>& loops, const Paths& rings) {
  WindingIndex covered = covered_by(rings);
  auto is_right = [&](IntPoint from, IntPoint to) { return !runs_backwards(covered, from, to); };
  for (Loop& loop : loops) {
    if (std::ranges::adjacent_find(loop.points, is_right) != loop.points.end()) continue;
    std::ranges::reverse(loop.points);
    loop.area = -loop.area;
  }
}

}  // namespace

Point to_point(const IntPoint& place) {
  return {static_cast<double>(place.X), static_cast<double>(place.Y)};
}

Ring to_ring(const Path& path) {
  Ring ring(path.size());
  std::transform(path.begin(), path.end(), ring.begin(), to_point);
  return ring;
}

std::vector<Loop> simple_loops(const Paths& rings) {
  std::vector<Loop> loops = untangled_loops(rings);
  if (loops.size() > 1) turn_wrong_loops(loops, rings);
  return loops;
}

}  // namespace purnel

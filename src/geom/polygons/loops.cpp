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

/// An edge between two places, as its ring runs.
struct Edge {
  Index from;
  Index to;
  Index ring;
};

/// The rings as edges between numbered places.
struct Outlines {
  std::vector<IntPoint> places;
  std::vector<Edge> edges;
  bool has_meetings = false;  // some place is passed more than once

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
  for (Index i = 0; i < rings.size(); ++i) {
    if (rings[i].size() < 3) continue;
    Index from = numbers.number(rings[i].back());
    for (IntPoint corner : rings[i]) {
      Index to = numbers.number(corner);
      if (from != to) outlines.edges.push_back({from, to, i});
      from = to;
    }
  }
  outlines.has_meetings = outlines.places.size() < outlines.edges.size();
  return outlines;
}

/// A place that lies on an edge between its ends.
struct Contact {
  Index edge;
  double along;
  Index place;
};

/// The box of an edge, with room for rounding.
struct EdgeBox {
  Box box;
  Index edge;
  double low() const { return box.min.y; }
  double high() const { return box.max.y; }
};

std::optional<Contact> contact(const Outlines& outlines, Index edge, Index place) {
  auto [from, to, ring] = outlines.edges[edge];
  if (place == from || place == to) return std::nullopt;
  Point run = outlines.step(from, to);
  Point to_place = outlines.step(from, place);
  double size = length(run);
  double along = dot(run, to_place) / size;
  if (std::abs(cross(run, to_place)) > rounding * size || along <= 0 || along >= size) return std::nullopt;
  return Contact{edge, along, place};
}

std::vector<Contact> find_contacts(const Outlines& outlines) {
  std::vector<EdgeBox> boxes;
  boxes.reserve(outlines.edges.size());
  double low = std::numeric_limits<double>::infinity();
  double high = -low;
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    const std::array ends = {to_point(outlines.places[outlines.edges[i].from]),
                             to_point(outlines.places[outlines.edges[i].to])};
    boxes.push_back({grown(box_around(ends), rounding), i});
    low = std::min(low, boxes.back().low());
    high = std::max(high, boxes.back().high());
  }

  Bands<EdgeBox> bands(boxes, low, high);
  std::vector<Contact> contacts;
  for (Index place = 0; place < outlines.places.size(); ++place) {
    Point point = to_point(outlines.places[place]);
    for (const EdgeBox& near : bands.at(point.y)) {
      if (!holds(near.box, point)) continue;
      if (std::optional<Contact> found = contact(outlines, near.edge, place)) contacts.push_back(*found);
    }
  }
  std::sort(contacts.begin(), contacts.end(), [](const Contact& a, const Contact& b) {
    return std::tie(a.edge, a.along, a.place) < std::tie(b.edge, b.along, b.place);
  });
  return contacts;
}

/// Cuts edges where places lie on them, so that edges which run along each other become the same.
void cut_at_contacts(Outlines& outlines, const std::vector<Contact>& contacts) {
  std::vector<Edge> cut;
  cut.reserve(outlines.edges.size() + contacts.size());
  auto contact = contacts.begin();
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    auto [from, to, ring] = outlines.edges[i];
    for (; contact != contacts.end() && contact->edge == i; ++contact) {
      if (contact->place == from) continue;
      cut.push_back({from, contact->place, ring});
      from = contact->place;
    }
    cut.push_back({from, to, ring});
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

/// Whether as many edges leave every place as arrive there: then all run the right way.
bool is_balanced(const Outlines& outlines) {
  std::vector<std::int32_t> surplus(outlines.places.size());
  for (const Edge& edge : outlines.edges) {
    ++surplus[edge.from];
    --surplus[edge.to];
  }
  return std::all_of(surplus.begin(), surplus.end(), [](std::int32_t count) { return count == 0; });
}

/// Turns the edges round that have the covered area on their right.
void turn_wrong_edges(Outlines& outlines, const Paths& rings) {
  Shape shape;
  for (const Path& ring : rings) shape.push_back(to_ring(ring));
  WindingIndex covered(shape, FillRule::EvenOdd);

  std::vector<char> is_wrong;
  for (const Edge& edge : outlines.edges) {
    Point step = outlines.step(edge.from, edge.to);
    // Off the middle, where neighbours like to touch.
    Point probe = to_point(outlines.places[edge.from]) + 0.381966 * step;
    Point aside = unit({-step.y, step.x}) * (2 * rounding);
    is_wrong.push_back(!covered.contains(probe + aside) && covered.contains(probe - aside));
  }
  for (std::size_t i = 0; i < is_wrong.size(); ++i) {
    if (is_wrong[i]) std::swap(outlines.edges[i].from, outlines.edges[i].to);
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

/// Leads each edge that arrives at a place on to the one that goes round the same area: the next one
/// clockwise.
void link_at_place(std::span<Ray> rays, std::vector<Index>& onward) {
  std::stable_sort(rays.begin(), rays.end(), is_clockwise_before);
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
std::vector<Index> link_edges(const Outlines& outlines) {
  std::vector<Ray> rays;
  for (Index i = 0; i < outlines.edges.size(); ++i) {
    auto [from, to, ring] = outlines.edges[i];
    rays.push_back({from, i, false, outlines.step(from, to)});
    rays.push_back({to, i, true, outlines.step(to, from)});
  }
  std::stable_sort(rays.begin(), rays.end(), [](const Ray& a, const Ray& b) { return a.place < b.place; });
  std::vector<Index> onward(outlines.edges.size(), none);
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
  Outlines outlines = read_outlines(rings);
  std::vector<Contact> contacts = find_contacts(outlines);
  if (contacts.empty() && !outlines.has_meetings) {
    std::vector<Loop> loops;
    for (const Path& ring : rings) add_loop(loops, ring);
    return loops;
  }
  cut_at_contacts(outlines, contacts);
  drop_common_edges(outlines.edges);
  if (!is_balanced(outlines)) turn_wrong_edges(outlines, rings);
  return walk_loops(outlines, link_edges(outlines));
}

}  // namespace purnel

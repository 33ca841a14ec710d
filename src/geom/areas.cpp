#include "geom/areas.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <optional>
#include <tuple>

#include "geom/corners.h"
#include "geom/winding.h"

namespace purnel {

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;
using Index = Corners::Index;

constexpr Index none = Corners::none;

/// A simple ring cut out of the corners' rings.
struct Loop {
  Path points;
  double area = 0;  // negative for a hole
};

struct Area {
  Path outline;
  double size = 0;
  Paths holes;
};

Point to_point(IntPoint point) {
  return {static_cast<double>(point.X) / grid, static_cast<double>(point.Y) / grid};
}

Ring to_ring(const Path& path) {
  Ring ring(path.size());
  std::transform(path.begin(), path.end(), ring.begin(), to_point);
  return ring;
}

std::size_t scatter(IntPoint point) {
  std::uint64_t bits = static_cast<std::uint64_t>(point.X) * 0x9e3779b97f4a7c15 +
                       static_cast<std::uint64_t>(point.Y) * 0xc2b2ae3d27d4eb4f;
  return bits ^ (bits >> 32);
}

/// Fills in `place` and returns the corners that share one, grouped by it.
std::vector<Index> find_shared_places(Corners& corners) {
  std::size_t slots = 16;
  while (slots < 2 * corners.size()) slots *= 2;
  std::vector<Index> table(slots, none);
  std::vector<Index> shared;
  corners.place.resize(corners.size());
  for (Index i = 0; i < corners.size(); ++i) {
    std::size_t slot = scatter(corners.points[i]) & (slots - 1);
    while (table[slot] != none && corners.points[table[slot]] != corners.points[i])
      slot = (slot + 1) & (slots - 1);
    if (table[slot] == none) table[slot] = i;
    corners.place[i] = table[slot];
    if (table[slot] != i) shared.push_back(i);
  }
  std::size_t later = shared.size();
  for (std::size_t i = 0; i < later; ++i) shared.push_back(corners.place[shared[i]]);
  auto by_place = [&](Index a, Index b) {
    return std::tie(corners.place[a], a) < std::tie(corners.place[b], b);
  };
  std::sort(shared.begin(), shared.end(), by_place);
  shared.erase(std::unique(shared.begin(), shared.end()), shared.end());
  return shared;
}

/// Marks the edges of seams: pairs that join the same places in opposite directions, with one area on
/// both sides.
std::vector<char> find_seams(const Corners& corners, const std::vector<Index>& shared) {
  std::vector<char> is_shared(corners.size());
  for (Index corner : shared) is_shared[corners.place[corner]] = 1;

  struct Edge {
    Index low, high;  // the places that it joins
    Index edge;
    bool rises;
  };
  std::vector<Edge> edges;
  for (Index edge : shared) {
    Index from = corners.place[corners.previous[edge]];
    Index to = corners.place[edge];
    if (is_shared[from]) edges.push_back({std::min(from, to), std::max(from, to), edge, from < to});
  }
  std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) {
    return std::tie(a.low, a.high, a.edge) < std::tie(b.low, b.high, b.edge);
  });

  std::vector<char> is_seam(corners.size());
  for (std::size_t i = 1; i < edges.size(); ++i) {
    const Edge& a = edges[i - 1];
    const Edge& b = edges[i];
    if (a.low != b.low || a.high != b.high || a.rises == b.rises || is_seam[a.edge]) continue;
    is_seam[a.edge] = is_seam[b.edge] = 1;
  }
  return is_seam;
}

/// An edge seen from the corner at one of its ends.
struct Ray {
  IntPoint direction;
  Index corner;
  bool arrives;  // the edge ends in the corner
};

bool is_clockwise_before(const Ray& a, const Ray& b) {
  auto lies_below = [](IntPoint d) { return d.Y < 0 || (d.Y == 0 && d.X < 0); };
  bool a_below = lies_below(a.direction);
  bool b_below = lies_below(b.direction);
  if (a_below != b_below) return b_below;
  double turn = static_cast<double>(a.direction.X) * static_cast<double>(b.direction.Y) -
                static_cast<double>(a.direction.Y) * static_cast<double>(b.direction.X);
  return turn < 0;
}

/// Where several rings, or several parts of one, meet in a place, leads each arriving edge on to the
/// edge that surrounds the same area: the next one clockwise.
void relink_place(const Corners& corners, const std::vector<char>& is_seam, std::span<const Index> meeting,
                  std::vector<Index>& onward) {
  std::vector<Ray> rays;
  for (Index corner : meeting) {
    Index next = corners.next[corner];
    if (!is_seam[corner]) rays.push_back({corners.step(corner, corners.previous[corner]), corner, true});
    if (!is_seam[next]) rays.push_back({corners.step(corner, next), corner, false});
  }
  std::stable_sort(rays.begin(), rays.end(), is_clockwise_before);

  std::vector<Index> arrived;
  auto leave_by = [&](Ray& ray) {
    if (ray.arrives || arrived.empty() || ray.corner == none) return;
    onward[arrived.back()] = corners.next[ray.corner];
    arrived.pop_back();
    ray.corner = none;
  };
  for (Ray& ray : rays) {
    if (ray.arrives) arrived.push_back(ray.corner);
    leave_by(ray);
  }
  for (Ray& ray : rays) leave_by(ray);
}

std::vector<Index> follow_areas(const Corners& corners, const std::vector<char>& is_seam,
                                const std::vector<Index>& shared) {
  std::vector<Index> onward = corners.next;
  for (std::size_t first = 0; first < shared.size();) {
    std::size_t end = first + 1;
    while (end < shared.size() && corners.place[shared[end]] == corners.place[shared[first]]) ++end;
    relink_place(corners, is_seam, std::span(shared).subspan(first, end - first), onward);
    first = end;
  }
  return onward;
}

/// Walks every boundary once and cuts it into loops wherever it comes back to a place.
std::vector<Loop> cut_into_loops(const Corners& corners, const std::vector<char>& is_seam,
                                 const std::vector<Index>& onward) {
  std::vector<Loop> loops;
  std::vector<char> walked = is_seam;
  std::vector<Index> position(corners.size(), none);  // of each place in `open`
  Path open;
  std::vector<Index> open_places;

  auto close_loop = [&](Index start) {
    Path points(open.begin() + start, open.end());
    for (std::size_t i = start; i < open.size(); ++i) position[open_places[i]] = none;
    ClipperLib::CleanPolygon(points);  // without the corners that were put into straight edges
    open.resize(start);
    open_places.resize(start);
    double area = ClipperLib::Area(points);
    if (area != 0) loops.push_back({std::move(points), area});
  };

  for (Index first = 0; first < corners.size(); ++first) {
    if (walked[first]) continue;
    for (Index corner = first; !walked[corner]; corner = onward[corner]) {
      walked[corner] = 1;
      Index place = corners.place[corner];
      if (position[place] != none) close_loop(position[place]);
      position[place] = static_cast<Index>(open.size());
      open.push_back(corners.points[corner]);
      open_places.push_back(place);
    }
    close_loop(0);
  }
  return loops;
}

/// Finds the outlines that holes belong to.
class Outlines {
 public:
  explicit Outlines(const std::vector<Area>& areas)
      : areas_(areas), by_size_(areas.size()), indexes_(areas.size()) {
    std::iota(by_size_.begin(), by_size_.end(), Index{0});
    std::stable_sort(by_size_.begin(), by_size_.end(),
                     [&](Index a, Index b) { return areas[a].size < areas[b].size; });
  }

  /// The smallest area around the hole.
  std::optional<Index> around(const Loop& hole) {
    for (Point probe : points_beside(hole.points)) {
      for (Index i : by_size_) {
        if (areas_[i].size <= -hole.area) continue;
        if (index_of(i).contains(probe)) return i;
      }
    }
    return std::nullopt;
  }

 private:
  /// A point beside each edge of the hole, where the area is covered; the longest edge, which is the
  /// surest, comes first. They lie off the middle, because there and at the ends neighbours like to touch.
  static std::vector<Point> points_beside(const Path& hole) {
    std::vector<std::pair<double, Point>> probes;
    Point from = to_point(hole.back());
    for (IntPoint corner : hole) {
      Point to = to_point(corner);
      Point along = to - from;
      Point aside = unit({-along.y, along.x}) * (0.5 / grid);
      probes.emplace_back(length(along), from + along * 0.381966 + aside);
      from = to;
    }
    std::stable_sort(probes.begin(), probes.end(), [](auto& a, auto& b) { return a.first > b.first; });
    std::vector<Point> points;
    for (auto& [size, point] : probes) points.push_back(point);
    return points;
  }

  const WindingIndex& index_of(Index area) {
    if (!indexes_[area]) {
      Ring ring = to_ring(areas_[area].outline);
      indexes_[area].emplace(std::span(&ring, 1), FillRule::NonZero);
    }
    return *indexes_[area];
  }

  const std::vector<Area>& areas_;
  std::vector<Index> by_size_;
  std::vector<std::optional<WindingIndex>> indexes_;  // each made when it is first asked
};

std::vector<Area> group_loops(std::vector<Loop> loops) {
  std::vector<Area> areas;
  for (Loop& loop : loops) {
    if (loop.area > 0) areas.push_back({std::move(loop.points), loop.area, {}});
  }
  Outlines outlines(areas);
  std::vector<Area> turned;
  for (Loop& loop : loops) {
    if (loop.area > 0) continue;
    if (std::optional<Index> owner = outlines.around(loop)) {
      areas[*owner].holes.push_back(std::move(loop.points));
    } else {
      // Nothing to be a hole in: the library has seldom, but does, run an outer boundary the wrong way.
      std::reverse(loop.points.begin(), loop.points.end());
      turned.push_back({std::move(loop.points), -loop.area, {}});
    }
  }
  std::move(turned.begin(), turned.end(), std::back_inserter(areas));
  return areas;
}

bool lies_before(IntPoint a, IntPoint b) {
  return std::tie(a.X, a.Y) < std::tie(b.X, b.Y);
}

bool starts_before(const Path& a, const Path& b) {
  return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), lies_before);
}

void start_leftmost(Path& ring) {
  std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), lies_before), ring.end());
}

}  // namespace

std::vector<OverlayPolygon> separate_areas(const Paths& rings) {
  Corners corners = link_corners(rings);
  split_touched_edges(corners);
  std::vector<Index> shared = find_shared_places(corners);
  std::vector<char> is_seam = find_seams(corners, shared);
  std::vector<Index> onward = follow_areas(corners, is_seam, shared);
  std::vector<Area> areas = group_loops(cut_into_loops(corners, is_seam, onward));
  for (Area& area : areas) {
    start_leftmost(area.outline);
    for (Path& hole : area.holes) start_leftmost(hole);
    std::sort(area.holes.begin(), area.holes.end(), starts_before);
  }
  std::sort(areas.begin(), areas.end(),
            [](const Area& a, const Area& b) { return starts_before(a.outline, b.outline); });

  std::vector<OverlayPolygon> polygons;
  polygons.reserve(areas.size());
  for (const Area& area : areas) {
    OverlayPolygon& polygon = polygons.emplace_back();
    polygon.reserve(1 + area.holes.size());
    polygon.push_back(to_ring(area.outline));
    for (const Path& hole : area.holes) polygon.push_back(to_ring(hole));
  }
  return polygons;
}

}  // namespace purnel

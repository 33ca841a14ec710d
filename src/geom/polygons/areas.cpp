/*
 * Groups simple loops into polygons of one outline and its holes, in an order that doesn't depend
 * on how the loops came in. The sign of a loop's area decides whether it is an outline or a hole,
 * and each hole goes to the smallest outline found around it. Everything stays in whole grid steps
 * until the rings are rotated and sorted; only then are they scaled to design units.
 */
#include "geom/polygons/areas.h"

#include <algorithm>
#include <cstddef>
#include <numeric>
#include <optional>
#include <tuple>

#include "geom/polygons/loops.h"
#include "geom/winding.h"

namespace purnel {

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

// The outline has a positive area and the holes run the other way round.
struct Area {
  Loop outline;
  Paths holes;
};

/// Finds the outlines that holes belong to.
class Outlines {
 public:
  explicit Outlines(const std::vector<Area>& areas)
      : areas_(areas), by_size_(areas.size()), indexes_(areas.size()) {
    std::iota(by_size_.begin(), by_size_.end(), std::size_t{0});
    std::stable_sort(by_size_.begin(), by_size_.end(), [&](std::size_t a, std::size_t b) {
      return areas[a].outline.area < areas[b].outline.area;
    });
  }

  /// The smallest area around the hole.
  std::optional<std::size_t> around(const Loop& hole) {
    // One probe is tried against all outlines, from small to large, before the next gets its turn,
    // so the longest edge decides if it can. Of nested outlines the innermost answers first.
    for (Point probe : points_beside(hole.points)) {
      for (std::size_t i : by_size_) {
        // A hole's area is negative, so the sign is turned to compare sizes: an outline of 50
        // can't hold a hole of -60.
        if (areas_[i].outline.area <= -hole.area) continue;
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
      // For a loop of negative area this side lies outside it. An edge from (0, 0) to (10, 0) gets
      // its probe at (3.81966, 0.5), half a grid step off.
      Point aside = unit({-along.y, along.x}) * 0.5;
      probes.emplace_back(length(along), from + along * 0.381966 + aside);
      from = to;
    }
    std::stable_sort(probes.begin(), probes.end(), [](auto& a, auto& b) { return a.first > b.first; });
    std::vector<Point> points;
    for (auto& [size, point] : probes) points.push_back(point);
    return points;
  }

  const WindingIndex& index_of(std::size_t area) {
    if (!indexes_[area]) {
      Ring ring = to_ring(areas_[area].outline.points);
      indexes_[area].emplace(std::span(&ring, 1), FillRule::NonZero);
    }
    return *indexes_[area];
  }

  const std::vector<Area>& areas_;
  std::vector<std::size_t> by_size_;
  std::vector<std::optional<WindingIndex>> indexes_;  // each made when it is first asked
};

std::vector<Area> group_loops(std::vector<Loop> loops) {
  std::vector<Area> areas;
  for (Loop& loop : loops) {
    if (loop.area > 0) areas.push_back({std::move(loop), {}});
  }
  // The finder keeps a reference to the areas and numbers them once, so none may be added while it
  // is in use. Loops that get turned wait in a list of their own until the end.
  Outlines outlines(areas);
  std::vector<Area> turned;
  for (Loop& loop : loops) {
    if (loop.area > 0) continue;
    // A single outline takes every hole without a test.
    std::optional<std::size_t> owner = areas.size() == 1 ? 0 : outlines.around(loop);
    if (owner) {
      areas[*owner].holes.push_back(std::move(loop.points));
    } else {
      // Nothing to be a hole in: the library has seldom, but does, run an outer boundary the wrong way.
      std::reverse(loop.points.begin(), loop.points.end());
      loop.area = -loop.area;
      turned.push_back({std::move(loop), {}});
    }
  }
  std::move(turned.begin(), turned.end(), std::back_inserter(areas));
  return areas;
}

bool lies_before(IntPoint a, IntPoint b) {
  return std::tie(a.X, a.Y) < std::tie(b.X, b.Y);
}

// Compares corner by corner, so it gives a repeatable order only for rings that already start at
// their leftmost point.
bool starts_before(const Path& a, const Path& b) {
  return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), lies_before);
}

void start_leftmost(Path& ring) {
  std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), lies_before), ring.end());
}

Ring in_design_units(const Path& path) {
  Ring ring = to_ring(path);
  for (Point& point : ring) point = point / grid;
  return ring;
}

}  // namespace

std::vector<OverlayPolygon> separate_areas(const Paths& rings) {
  std::vector<Area> areas = group_loops(simple_loops(rings));
  // Rings are rotated before anything is sorted, since the sorting compares them from their first
  // corner on. Whole numbers make these comparisons exact.
  for (Area& area : areas) {
    start_leftmost(area.outline.points);
    for (Path& hole : area.holes) start_leftmost(hole);
    std::sort(area.holes.begin(), area.holes.end(), starts_before);
  }
  std::sort(areas.begin(), areas.end(),
            [](const Area& a, const Area& b) { return starts_before(a.outline.points, b.outline.points); });

  std::vector<OverlayPolygon> polygons;
  polygons.reserve(areas.size());
  for (const Area& area : areas) {
    OverlayPolygon& polygon = polygons.emplace_back();
    polygon.reserve(1 + area.holes.size());
    // The outline comes first in a polygon, with the holes behind it.
    polygon.push_back(in_design_units(area.outline.points));
    for (const Path& hole : area.holes) polygon.push_back(in_design_units(hole));
  }
  return polygons;
}

}  // namespace purnel

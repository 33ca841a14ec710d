#include "geom/polygons/shapes.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "base/error.h"
#include "base/memory.h"
#include "geom/polygons/areas.h"
#include "geom/polygons/sweep_cost.h"
#include "geom/ring.h"

namespace purnel {

namespace {

using namespace ClipperLib;

// How many offsets away the point of the sharpest corner lies.
const double miter_limit = 1 / std::sin(sharpest_kept_corner / 2);

// What rounding left of an edge (0.1 µm at most) points anywhere, and the corners beside it with it: grown,
// they would stick out as spikes.
constexpr double shortest_edge = 10;

/// So many are quicker offset one by one.
constexpr std::size_t many_rings = 100;

/// As far as `farthest_place` the library's whole numbers stay in its fast range.
bool is_usable(const Ring& ring) {
  return ring.size() >= 3 && std::all_of(ring.begin(), ring.end(), [](Point p) {
           return std::abs(p.x) <= farthest_place && std::abs(p.y) <= farthest_place;
         });
}

/// `std::llround` would be a call for every number.
cInt to_grid(double value) {
  return static_cast<cInt>(value * grid + (value < 0 ? -0.5 : 0.5));
}

Path to_path(const Ring& ring) {
  Path path;
  path.reserve(ring.size());
  for (Point p : ring) path.emplace_back(to_grid(p.x), to_grid(p.y));
  return path;
}

/// The rings as the library takes them, without those that count for nothing.
Paths shape_to_overlay_input(std::span<const Ring> rings) {
  Paths paths;
  for (const Ring& ring : rings) {
    if (is_usable(ring)) paths.push_back(to_path(ring));
  }
  return paths;
}

/// `clip` is read under the non-zero rule.
Paths sweep(ClipType type, const Paths& subject, PolyFillType fill, const Paths& clip = {}) {
  Clipper library;
  bool has_area = library.AddPaths(subject, ptSubject, true);
  has_area = library.AddPaths(clip, ptClip, true) || has_area;
  if (!has_area) return {};  // the library would call that a failure
  Paths result;
  bool is_done = false;
  call_minding_memory([&] { is_done = library.Execute(type, result, fill, pftNonZero); });
  if (!is_done) throw Error("this outline can't be worked out");
  return result;
}

Paths overlay(ClipType type, const Paths& subject, FillRule rule, const Paths& clip = {}) {
  spend_on_sweep(subject, clip);
  return sweep(type, subject, rule == FillRule::EvenOdd ? pftEvenOdd : pftNonZero, clip);
}

Shape to_shape(const Paths& paths) {
  return overlay_to_rings(separate_areas(paths));
}

Paths offset_together(const Paths& areas, double distance) {
  spend_on_offset(areas, distance);
  ClipperOffset library(miter_limit);
  library.AddPaths(areas, jtMiter, etClosedPolygon);
  Paths result;
  call_minding_memory([&] { library.Execute(result, distance); });
  return result;
}

/// The same for one area, its outline first. Moved together, thousands of holes take seconds: the library
/// goes through all edges at a corner's height, and moved edges have several corners for each that was there.
Paths offset_ring_by_ring(const Paths& area, double distance) {
  Paths holes;
  for (auto hole = area.begin() + 1; hole != area.end(); ++hole)
    std::ranges::move(offset_together({*hole}, -distance), std::back_inserter(holes));
  return overlay(ctDifference, offset_together({area.front()}, distance), FillRule::NonZero, holes);
}

}  // namespace

std::vector<OverlayPolygon> overlay_shape(std::span<const Ring> rings, FillRule rule) {
  return separate_areas(overlay(ctUnion, shape_to_overlay_input(rings), rule));
}

std::vector<OverlayPolygon> overlay_normalized(Shape shape) {
  std::vector<OverlayPolygon> polygons;
  for (Ring& ring : shape) {
    bool is_outer = signed_area(ring) > 0;
    if (is_outer || polygons.empty()) polygons.emplace_back();
    polygons.back().push_back(std::move(ring));
  }
  return polygons;
}

Shape overlay_to_rings(std::vector<OverlayPolygon> polygons) {
  Shape rings;
  for (OverlayPolygon& polygon : polygons) {
    std::move(polygon.begin(), polygon.end(), std::back_inserter(rings));
  }
  return rings;
}

Shape normalize_shape(std::span<const Ring> rings, FillRule rule) {
  return overlay_to_rings(overlay_shape(rings, rule));
}

Shape subtract_shapes(std::span<const Ring> a, FillRule rule, std::span<const Ring> b) {
  return to_shape(overlay(ctDifference, shape_to_overlay_input(a), rule, shape_to_overlay_input(b)));
}

Shape intersect_shapes(std::span<const Ring> a, FillRule rule, std::span<const Ring> b) {
  return to_shape(overlay(ctIntersection, shape_to_overlay_input(a), rule, shape_to_overlay_input(b)));
}

Shape union_shapes(std::span<const Shape> shapes) {
  Paths all;
  for (const Shape& shape : shapes) {
    Paths paths = shape_to_overlay_input(shape);
    std::move(paths.begin(), paths.end(), std::back_inserter(all));
  }
  if (all.empty()) return {};
  return to_shape(overlay(ctUnion, all, FillRule::NonZero));
}

Shape union_filled_shapes(std::span<const FilledShape> shapes) {
  std::vector<Shape> normalized_shapes;
  normalized_shapes.reserve(shapes.size());
  for (const FilledShape& shape : shapes)
    normalized_shapes.push_back(normalize_shape(shape.rings, shape.rule));
  return union_shapes(normalized_shapes);
}

Shape clip_shapes_to_rect(std::span<const Ring> rings, const Box& rect) {
  auto within = [](double value) { return std::clamp(value, -farthest_place, farthest_place); };
  double left = within(rect.min.x), top = within(rect.min.y);
  double right = within(rect.max.x), bottom = within(rect.max.y);
  Ring frame = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
  return intersect_shapes(rings, FillRule::NonZero, {{frame}});
}

Shape offset_shape(std::span<const Ring> rings, FillRule rule, double d) {
  return offset_normalized(normalize_shape(rings, rule), d);
}

Shape offset_normalized(std::span<const Ring> rings, double d) {
  if (std::abs(d) < 1e-9) return {rings.begin(), rings.end()};
  Paths areas = shape_to_overlay_input(rings);
  if (areas.empty() || !(std::abs(d) <= farthest_place)) return {};
  CleanPolygons(areas, shortest_edge);
  std::erase_if(areas, [](const Path& ring) { return ring.empty(); });
  const bool is_one_area = std::ranges::count_if(areas, Orientation) == 1;
  return to_shape(is_one_area && areas.size() > many_rings ? offset_ring_by_ring(areas, d * grid)
                                                           : offset_together(areas, d * grid));
}

std::vector<OverlayPolygon> areas_to_offset(std::span<const Ring> rings, FillRule rule) {
  Paths areas = shape_to_overlay_input(normalize_shape(rings, rule));
  CleanPolygons(areas, shortest_edge);
  std::erase_if(areas, [](const Path& ring) { return ring.empty(); });
  return separate_areas(areas);
}

Shape wound_forwards(std::span<const Ring> rings) {
  Paths paths;
  std::transform(rings.begin(), rings.end(), std::back_inserter(paths), to_path);
  spend_on_sweep_of_tangle(paths);
  return to_shape(sweep(ctUnion, paths, pftPositive));
}

}  // namespace purnel

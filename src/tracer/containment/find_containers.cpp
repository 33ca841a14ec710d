/*
 * Finds for each traced shape the smallest region around it. Outlines are flattened to polygons
 * once, and two grids of their boxes narrow the search: one of possible containers, sorted by
 * area, and, for stacked shapes, one of all shapes. Each candidate passes cheap box tests before
 * the point tests. For stacked shapes the answer also depends on the containers already chosen for
 * earlier shapes, so shapes must be handled in their order.
 */
#include "tracer/containment/find_containers.h"

#include <algorithm>
#include <cmath>

#include "geom/bands.h"
#include "geom/box.h"
#include "geom/segment.h"
#include "tracer/containment/box_grid.h"

namespace purnel {
namespace {

constexpr std::size_t most_shapes = 20'000;
// In pixels.
constexpr double flatness = 0.2;
constexpr double slack = 0.5;
constexpr double border_margin = 1;
constexpr double most_height = 1'000'000;

bool share_an_area(const Box& a, const Box& b) {
  return std::min(a.max.x, b.max.x) > std::max(a.min.x, b.min.x) &&
         std::min(a.max.y, b.max.y) > std::max(a.min.y, b.min.y);
}

/// A shape's outer boundary.
class Boundary {
 public:
  // A shape without subpaths, or with a box that isn't finite, ends up without points and so
  // doesn't exist for the search. Edges are filed only for shapes that can contain, so
  // `point_in_shape` is meant for those alone.
  explicit Boundary(const TracedShape& shape) {
    if (shape.outline.subpaths.empty()) return;
    const GeomSubpath& outer = shape.outline.subpaths.front();
    points_ = outer.flattened(flatness);
    box_ = box_around(points_);
    if (!is_finite(box_.min) || !is_finite(box_.max)) points_.clear();
    can_contain_ = exists() && shape.kind == TracedShape::Kind::Region && outer.closed &&
                   box_.max.y - box_.min.y < most_height;
    if (can_contain_) file_edges();
  }

  bool exists() const { return !points_.empty(); }
  bool can_contain() const { return can_contain_; }
  const Polyline& points() const { return points_; }
  const Box& box() const { return box_; }

  /// By the even-odd rule, or within the slack of an edge that passes through the point's row.
  bool point_in_shape(Point point) const {
    // Only edges filed for the point's row are looked at, which spares a walk over the whole
    // outline.
    const double row = row_of(point.y);
    bool inside = false;
    for (const Edge& edge : edges_.at(row)) {
      if (row < edge.first_row || row > edge.last_row) continue;
      const auto [from, to] = edge.segment;
      // Points on or just outside the boundary count as inside, since outlines that touch seldom
      // agree exactly.
      if (distance_to_segment(point, from, to) <= slack) return true;
      // Counts crossings to the right of the point. An end at the point's own height counts as
      // below for both edges that share it, so a vertex passed on the way is counted once. A level
      // edge fails the first test, so there is no division by zero. For an edge from (0, 0) to (4,
      // 4) and the point (1, 2), the crossing is at x = 2 and flips the answer.
      if ((point.y < to.y) != (point.y < from.y) &&
          point.x < from.x + (point.y - from.y) / (to.y - from.y) * (to.x - from.x)) {
        inside = !inside;
      }
    }
    return inside;
  }

 private:
  struct Edge {
    Segment segment;
    double first_row, last_row;
    double low() const { return first_row; }
    double high() const { return last_row; }
  };

  // Rows are one pixel high and start half a pixel above the box, so a point within the slack of
  // the top still has row 0 rather than a negative one.
  double row_of(double y) const { return std::floor(y - (box_.min.y - slack)); }

  void file_edges() {
    std::vector<Edge> edges;
    for (std::size_t i = 0; i < points_.size(); ++i) {
      // The modulo joins the last point to the first.
      const Point from = points_[i], to = points_[(i + 1) % points_.size()];
      edges.push_back({{from, to}, row_of(std::min(from.y, to.y)), row_of(std::max(from.y, to.y))});
    }
    edges_ = Bands<Edge>(edges, 0, row_of(box_.max.y));
  }

  Polyline points_;
  Box box_ = empty_box;
  bool can_contain_ = false;
  Bands<Edge> edges_;
};

/// Those that may hold others, the smallest first.
BoxGrid file_containers(const std::vector<Boundary>& shapes, PixelGrid picture) {
  const Point size = {static_cast<double>(picture.width), static_cast<double>(picture.height)};
  auto spans_picture = [&](const Box& box) {
    return box.min.x <= border_margin && box.max.x >= size.x - border_margin && box.min.y <= border_margin &&
           box.max.y >= size.y - border_margin;
  };
  std::vector<BoxGrid::Entry> entries;
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    // Grown by the slack, so that the grid also finds a container for a shape that sticks out by
    // that much.
    if (shapes[i].can_contain() && !spans_picture(shapes[i].box()))
      entries.push_back({i, grown(shapes[i].box(), slack)});
  }
  // The grid returns indices in the order of filing, so this order makes the first fitting
  // candidate the smallest. Equal areas keep the order of the shapes.
  std::ranges::stable_sort(entries, {},
                           [&](const BoxGrid::Entry& entry) { return box_area(shapes[entry.index].box()); });
  return BoxGrid(entries, picture);
}

BoxGrid file_all(const std::vector<Boundary>& shapes, PixelGrid picture) {
  std::vector<BoxGrid::Entry> entries;
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    if (shapes[i].exists()) entries.push_back({i, shapes[i].box()});
  }
  return BoxGrid(entries, picture);
}

// Chooses containers shape by shape and keeps the nesting so far. It serves once, as `nest` moves
// the result out.
class Nester {
 public:
  Nester(std::span<const TracedShape> shapes, PixelGrid picture, bool stacked)
      : shapes_(shapes.begin(), shapes.end()),
        containers_near_(file_containers(shapes_, picture)),
        container_of_(shapes.size()),
        depth_(shapes.size()) {
    if (stacked) stacked_near_.emplace(file_all(shapes_, picture));
  }

  std::vector<std::optional<std::size_t>> nest() && {
    for (std::size_t shape = 0; shape < shapes_.size(); ++shape) {
      if (shapes_[shape].exists()) container_of_[shape] = find_container(shape);
      // Depths are read only for stacked shapes. There a container precedes its shape, so its own
      // depth is already final.
      if (container_of_[shape]) depth_[shape] = depth_[*container_of_[shape]] + 1;
    }
    return std::move(container_of_);
  }

 private:
  std::optional<std::size_t> find_container(std::size_t shape) const {
    const Box& box = shapes_[shape].box();
    const Polyline& points = shapes_[shape].points();
    std::optional<std::vector<std::size_t>> overlapping;
    // A container's box holds both corners of this box and therefore its centre, so the list of
    // one cell is enough.
    for (std::size_t candidate : containers_near_.at((box.min + box.max) / 2)) {
      const Boundary& outer = shapes_[candidate];
      const Box room = grown(outer.box(), slack);
      // Demanding a strictly larger area rules out the shape itself and keeps two shapes from
      // containing each other, so nesting can't run in a circle.
      if (!holds(room, box.min) || !holds(room, box.max) || box_area(outer.box()) <= box_area(box)) continue;
      // Testing one point first turns most misfits away before the dearer checks.
      if ((stacked_near_ && candidate >= shape) || !outer.point_in_shape(points.front())) continue;
      if (stacked_near_) {
        // Doesn't depend on the candidate, so it is gathered at most once for a shape, and only
        // when a candidate gets this far.
        if (!overlapping) overlapping = overlap_candidates(shape);
        // Nesting draws the shape within the candidate's group. If 0 holds 2, and 1 overlaps 2 but
        // lies outside 0, moving 2 into 0 would put it under 1, so 0 is refused.
        auto would_cover = [&](std::size_t other) { return is_drawn_after_group(other, candidate); };
        if (std::ranges::any_of(*overlapping, would_cover)) continue;
      }
      if (std::ranges::all_of(points, [&](Point point) { return outer.point_in_shape(point); }))
        return candidate;
    }
    return std::nullopt;
  }

  // Only shapes before this one matter, as later ones are drawn over it anyway. Boxes that merely
  // touch along an edge share no area and are dropped.
  std::vector<std::size_t> overlap_candidates(std::size_t shape) const {
    std::vector<std::size_t> earlier = stacked_near_->near(shapes_[shape].box(), shape);
    std::erase_if(earlier, [&](std::size_t other) {
      return !shapes_[other].exists() || !share_an_area(shapes_[other].box(), shapes_[shape].box());
    });
    return earlier;
  }

  /// Whether `other`, nested as far as it is, comes after all that is in `container`. Their ancestors decide
  /// where their lines part.
  bool is_drawn_after_group(std::size_t other, std::size_t container) const {
    while (depth_[other] > depth_[container]) other = *container_of_[other];
    while (depth_[container] > depth_[other]) container = *container_of_[container];
    // Both now have the same depth. They climb together until they are siblings; at the top level
    // both containers are empty and thus equal, so the loop stops before it could follow an empty
    // one.
    while (container_of_[container] != container_of_[other]) {
      container = *container_of_[container];
      other = *container_of_[other];
    }
    // Siblings are drawn by index. If one lay in the other, both have become the same shape, and
    // the answer is no.
    return container < other;
  }

  // Must stay declared before the grid below, which is built from it during construction.
  std::vector<Boundary> shapes_;
  BoxGrid containers_near_;
  /// Only when the shapes are stacked.
  std::optional<BoxGrid> stacked_near_;
  std::vector<std::optional<std::size_t>> container_of_;
  std::vector<std::size_t> depth_;
};

}  // namespace

std::vector<std::optional<std::size_t>> find_containers(std::span<const TracedShape> shapes,
                                                        PixelGrid picture, bool stacked) {
  // Every shape then gets an empty answer, so the result still has one entry for each.
  if (shapes.size() > most_shapes) return std::vector<std::optional<std::size_t>>(shapes.size());
  return Nester(shapes, picture, stacked).nest();
}

}  // namespace purnel

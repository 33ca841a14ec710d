#include "geom/corners.h"

#include <algorithm>
#include <span>
#include <tuple>

namespace purnel {

namespace {

using ClipperLib::cInt;
using ClipperLib::IntPoint;
using Index = Corners::Index;

// Rounding may part two edges that are one by about as much.
constexpr cInt reach = 2;

/// A corner of another edge that lies on this one.
struct Touch {
  Index edge;
  double along;
  IntPoint point;
};

/// How far along `from`–`to` the point lies (times its square length); below 0 when it isn't on it.
double place_on(IntPoint point, IntPoint from, IntPoint to) {
  auto [left, right] = std::minmax(from.X, to.X);
  auto [top, bottom] = std::minmax(from.Y, to.Y);
  if (point.X < left - reach || point.X > right + reach || point.Y < top - reach || point.Y > bottom + reach)
    return -1;
  auto dx = static_cast<double>(to.X - from.X), dy = static_cast<double>(to.Y - from.Y);
  auto px = static_cast<double>(point.X - from.X), py = static_cast<double>(point.Y - from.Y);
  double square = dx * dx + dy * dy;
  double aside = dx * py - dy * px;
  double along = dx * px + dy * py;
  bool is_near = aside * aside <= static_cast<double>(reach * reach) * square;
  return is_near && along <= square ? along : -1;
}

/// The points in the order of one coordinate, each once: an edge is only tried on those in its range, and in
/// the coordinate that leaves fewer.
class SortedPoints {
 public:
  SortedPoints(std::vector<IntPoint> points, cInt IntPoint::*coordinate)
      : points_(std::move(points)), coordinate_(coordinate) {
    std::sort(points_.begin(), points_.end(), [&](IntPoint a, IntPoint b) {
      return std::tie(a.*coordinate_, a.X, a.Y) < std::tie(b.*coordinate_, b.X, b.Y);
    });
    points_.erase(std::unique(points_.begin(), points_.end()), points_.end());
  }

  /// Those that may lie on an edge.
  std::span<const IntPoint> beside(IntPoint from, IntPoint to) const {
    auto [low, high] = std::minmax(from.*coordinate_, to.*coordinate_);
    auto before = [&](IntPoint point, cInt value) { return point.*coordinate_ < value; };
    auto first = std::lower_bound(points_.begin(), points_.end(), low - reach, before);
    auto last = std::lower_bound(first, points_.end(), high + reach + 1, before);
    return {first, last};
  }

 private:
  std::vector<IntPoint> points_;
  cInt IntPoint::*coordinate_;
};

std::vector<Touch> find_touches(const Corners& corners) {
  std::vector<Touch> touches;
  SortedPoints by_x(corners.points, &IntPoint::X);
  SortedPoints by_y(corners.points, &IntPoint::Y);
  for (Index edge = 0; edge < corners.size(); ++edge) {
    IntPoint from = corners.points[corners.previous[edge]];
    IntPoint to = corners.points[edge];
    std::span<const IntPoint> column = by_x.beside(from, to);
    std::span<const IntPoint> row = by_y.beside(from, to);
    for (IntPoint point : column.size() < row.size() ? column : row) {
      if (point == from || point == to) continue;
      double along = place_on(point, from, to);
      if (along > 0) touches.push_back({edge, along, point});
    }
  }
  return touches;
}

}  // namespace

Corners link_corners(const ClipperLib::Paths& rings) {
  Corners corners;
  std::size_t count = 0;
  for (const ClipperLib::Path& ring : rings) count += ring.size();
  corners.points.reserve(count);
  corners.previous.reserve(count);
  corners.next.reserve(count);
  for (const ClipperLib::Path& ring : rings) {
    auto first = static_cast<Index>(corners.size());
    auto last = static_cast<Index>(first + ring.size() - 1);
    for (Index i = first; i <= last && !ring.empty(); ++i) {
      corners.points.push_back(ring[i - first]);
      corners.previous.push_back(i == first ? last : i - 1);
      corners.next.push_back(i == last ? first : i + 1);
    }
  }
  return corners;
}

void split_touched_edges(Corners& corners) {
  std::vector<Touch> touches = find_touches(corners);
  std::sort(touches.begin(), touches.end(), [](const Touch& a, const Touch& b) {
    return std::tie(a.edge, a.along, a.point.X, a.point.Y) < std::tie(b.edge, b.along, b.point.X, b.point.Y);
  });
  for (const Touch& touch : touches) {
    Index before = corners.previous[touch.edge];
    if (corners.points[before] == touch.point) continue;  // several corners lie there
    auto added = static_cast<Index>(corners.size());
    corners.points.push_back(touch.point);
    corners.previous.push_back(before);
    corners.next.push_back(touch.edge);
    corners.next[before] = added;
    corners.previous[touch.edge] = added;
  }
}

}  // namespace purnel

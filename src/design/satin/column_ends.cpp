#include "design/satin/column_ends.h"

#include <algorithm>
#include <cstddef>
#include <optional>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/segment.h"
#include "geom/winding.h"

namespace purnel {

namespace {

struct ColumnEnd {
  std::size_t column = 0;
  bool at_start = false;
  Rung rung;
};

/// Both ends of every open column.
std::vector<ColumnEnd> collect_column_points(std::span<const Column> columns) {
  std::vector<ColumnEnd> ends;
  for (std::size_t i = 0; i < columns.size(); ++i) {
    const Polyline &a = columns[i].rail_a, &b = columns[i].rail_b;
    if (columns[i].closed || a.size() < 2 || b.size() < 2) continue;
    ends.push_back({i, true, {a.front(), b.front()}});
    ends.push_back({i, false, {a.back(), b.back()}});
  }
  return ends;
}

struct BoxedOutline {
  Ring ring;
  Box box = empty_box;
};

/// Empty for a ring column: nothing ends in it.
std::vector<BoxedOutline> open_outlines(std::span<const Column> columns) {
  std::vector<BoxedOutline> outlines(columns.size());
  for (std::size_t i = 0; i < columns.size(); ++i) {
    if (columns[i].closed) continue;
    outlines[i].ring = column_outline(columns[i]).front();
    outlines[i].box = box_around(outlines[i].ring);
  }
  return outlines;
}

bool holds_point(const BoxedOutline& outline, Point point) {
  if (!holds(outline.box, point)) return false;
  spend(static_cast<double>(outline.ring.size()) / 4);
  return winding_number(outline.ring, point) % 2 != 0;
}

bool same_rung(const Rung& a, const Rung& b) {
  auto near = [](Point p, Point q) { return distance(p, q) <= 1; };
  return (near(a.a, b.a) && near(a.b, b.b)) || (near(a.a, b.b) && near(a.b, b.a));
}

/// The way a rail takes as it leaves the column, `first` being its end point.
template <class Iterator>
Point outward(Iterator first, Iterator last) {
  Iterator away = std::find_if(first, last, [first](Point point) { return distance(point, *first) >= 3; });
  return unit(*first - (away == last ? *(last - 1) : *away));
}

Point outward(const Column& column, bool at_start) {
  const Polyline &a = column.rail_a, &b = column.rail_b;
  return at_start ? outward(a.begin(), a.end()) + outward(b.begin(), b.end())
                  : outward(a.rbegin(), a.rend()) + outward(b.rbegin(), b.rend());
}

bool is_buried(const ColumnEnd& end, const std::vector<BoxedOutline>& outlines) {
  constexpr double depth = 7;
  const Point points[] = {end.rung.a, end.rung.b, middle(end.rung)};
  for (std::size_t i = 0; i < outlines.size(); ++i) {
    const BoxedOutline& outline = outlines[i];
    if (i == end.column) continue;
    if (std::all_of(std::begin(points), std::end(points), [&outline](Point point) {
          return holds_point(outline, point) && distance_to_ring(point, outline.ring) > depth;
        }))
      return true;
  }
  return false;
}

std::optional<Rung> extended(const ColumnEnd& end, Point direction,
                             const std::function<bool(Point)>& is_inside) {
  const Point points[] = {end.rung.a, end.rung.b, middle(end.rung)};
  for (double step : {4.0, 2.0}) {
    Point way = step * direction;
    if (std::all_of(std::begin(points), std::end(points),
                    [&](Point point) { return is_inside(point + way) && is_inside(point + 2 * way); }))
      return Rung{end.rung.a + way, end.rung.b + way};
  }
  return std::nullopt;
}

}  // namespace

std::vector<ColumnEnds> clip_column_part(std::span<const Column> columns,
                                         const std::function<bool(Point)>& is_inside) {
  std::vector<ColumnEnds> result(columns.size());
  std::vector<ColumnEnd> ends = collect_column_points(columns);
  std::vector<BoxedOutline> outlines = open_outlines(columns);
  for (const ColumnEnd& end : ends) {
    spend(static_cast<double>(ends.size()) / 2);
    bool goes_on = std::any_of(ends.begin(), ends.end(), [&end](const ColumnEnd& other) {
      return &other != &end && same_rung(end.rung, other.rung);
    });
    if (goes_on || distance(end.rung.a, end.rung.b) < 1) continue;
    Point way = outward(columns[end.column], end.at_start);
    if (length(way) < 1e-6) continue;
    Point mid = middle(end.rung), direction = unit(way);
    if (!is_inside(mid) || !is_inside(mid + direction) || is_buried(end, outlines)) continue;
    (end.at_start ? result[end.column].start : result[end.column].end) = extended(end, direction, is_inside);
  }
  return result;
}

std::vector<ColumnEnds> clip_column_part(std::span<const Column> columns) {
  std::vector<BoxedOutline> outlines = open_outlines(columns);
  return clip_column_part(columns, [&](Point point) {
    return std::ranges::any_of(outlines,
                               [point](const BoxedOutline& each) { return holds_point(each, point); });
  });
}

}  // namespace purnel

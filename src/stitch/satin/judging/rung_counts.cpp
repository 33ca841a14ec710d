/*
 * Counts flaws in points and rungs in three ways that share no state. Crowded points are found by
 * sorting the points into rows and comparing each with its surroundings. For crossing rungs, each
 * column becomes a `SampledColumn`, and points along every rung are tested with `runs_into`
 * against the other columns, leaving out hits near inner corners. Slanted rungs are found within
 * one column, by comparing each rung with the way between its neighbours' middles. Lengths are in
 * tenths of a millimetre.
 */
#include "stitch/satin/judging/rung_counts.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/box.h"
#include "geom/segment.h"
#include "geom/winding.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

namespace {

// The sign is dropped, so opposite directions count as parallel: 1 is parallel, 0 is square.
double cosine(Point a, Point b) {
  return std::abs(dot(unit(a), unit(b)));
}

/// Points by rows of 0.25 mm, each from left to right.
class PointRows {
 public:
  // Rows are as high as the reach, so all points within reach of one lie in its own row or the two
  // beside it. Rounding down matters below zero: a y of -1 belongs to row -1, while cutting off
  // the fraction would put it into row 0.
  explicit PointRows(std::span<const Point> points) {
    entries_.reserve(points.size());
    for (Point point : points)
      entries_.push_back({to_count<std::int64_t>(std::floor(point.y / reach)), point});
    std::sort(entries_.begin(), entries_.end(), is_before);
  }

  std::size_t count_crowded() const {
    auto crowded = [this](const Entry& entry) { return is_crowded(entry); };
    return static_cast<std::size_t>(std::count_if(entries_.begin(), entries_.end(), crowded));
  }

 private:
  static constexpr double reach = 2.5;

  struct Entry {
    std::int64_t row = 0;
    Point point;
  };

  // The sort and the binary search in `is_crowded` must use this same order. It leaves y out, so a
  // search entry needs just a row and an x.
  static bool is_before(const Entry& a, const Entry& b) {
    return a.row != b.row ? a.row < b.row : total_less(a.point.x, b.point.x);
  }

  // Looks through three rows, in each from the first point that is at most the reach to the left,
  // until x is too far to the right. It stops at the fourth point found, which is the point itself
  // and three others. Points in the same place count separately.
  bool is_crowded(const Entry& entry) const {
    int near = 0;  // counts the point itself
    for (int step = -1; step <= 1; ++step) {
      Entry first{entry.row + step, {entry.point.x - reach, 0}};
      for (auto other = std::lower_bound(entries_.begin(), entries_.end(), first, is_before);
           other != entries_.end() && other->row == first.row && other->point.x <= entry.point.x + reach;
           ++other) {
        Point way = other->point - entry.point;
        if (dot(way, way) <= reach * reach && ++near > 3) return true;
      }
    }
    return false;
  }

  std::vector<Entry> entries_;
};

/// Vertices where the outline turns by more than 35° around its outside.
std::vector<Point> inner_corners(std::span<const Ring> rings, FillRule rule) {
  constexpr double least_turn = 0.6108652381980153;
  WindingIndex inside(rings, rule);
  std::vector<Point> corners;
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; ring.size() >= 3 && i < ring.size(); ++i) {
      Point before = ring[i == 0 ? ring.size() - 1 : i - 1], after = ring[i + 1 == ring.size() ? 0 : i + 1];
      Point in = unit(ring[i] - before), out = unit(after - ring[i]);
      // A unit vector has length 1, so this skips sides without a direction, as between repeated
      // points.
      if (length(in) < 0.5 || length(out) < 0.5) continue;
      bool turns = angle_between(in, out) > least_turn;
      // The point halfway between the neighbours tells inner corners from outer ones. In an L
      // whose inner corner is (10, 10), with neighbours (20, 10) and (10, 20), it is (15, 15),
      // which lies in the notch and so outside.
      if (turns && !inside.contains((before + after) / 2)) corners.push_back(ring[i]);
    }
  }
  return corners;
}

constexpr double near_outline = 1.5;

// A column prepared once for many queries, since the rungs of all other columns are tested against
// it.
struct SampledColumn {
  ShapeProbe outline;
  Box reach;  // what lies outside is nowhere near
  std::vector<Rung> rungs;

  explicit SampledColumn(const Column& column)
      : outline(column_outline(column)), rungs(sample_rungs(column, 3)) {
    Polyline rails = column.rail_a;
    rails.insert(rails.end(), column.rail_b.begin(), column.rail_b.end());
    reach = grown(box_around(rails), near_outline);
  }

  bool is_near(Point point) const {
    // The box is tested first because it is cheap and rules out most distant columns before the
    // outline is searched.
    return holds(reach, point) &&
           (outline.contains(point) || outline.distance_to_edge(point) <= near_outline);
  }

  // The way from the rung before to the rung after; at either end the rung itself stands in for
  // the missing neighbour. A single rung gives a zero vector, which `runs_into` turns down. There
  // must be at least one rung, or the size less 1 would wrap.
  Point direction_at(std::size_t i) const {
    return middle(rungs[std::min(i + 1, rungs.size() - 1)]) - middle(rungs[i == 0 ? 0 : i - 1]);
  }

  std::size_t rung_nearest(Point point) const {
    std::size_t nearest = 0;
    double least = std::numeric_limits<double>::infinity();
    for (std::size_t i = 0; i < rungs.size(); ++i) {
      double apart = distance(middle(rungs[i]), point);
      // On a tie the first rung stays the nearest.
      if (!(apart < least)) continue;
      least = apart;
      nearest = i;
    }
    return nearest;
  }
};

/// Whether a point of a rung, which runs `across` its column in `direction`, collides with another column.
bool runs_into(Point point, Point across, Point direction, const SampledColumn& other) {
  // The check for rungs has to come first, as the nearest one is read below.
  if (other.rungs.empty() || !other.is_near(point)) return false;
  std::size_t nearest = other.rung_nearest(point);
  Point other_across = other.rungs[nearest].b - other.rungs[nearest].a;
  Point other_direction = other.direction_at(nearest);
  if (length(other_across) < 1 || !(length(direction) > 1e-6) || !(length(other_direction) > 1e-6))
    return false;
  constexpr double cos_45 = 0.7071067811865476, cos_25 = 0.9063077870366499;
  // The columns must run within 45° of each other while their rungs differ by more than 25°. Rungs
  // at 30° have a cosine of 0.87 and collide; at 20° it is 0.94 and they don't. Columns that meet
  // more squarely are not judged here.
  return cosine(direction, other_direction) >= cos_45 && cosine(across, other_across) < cos_25;
}

/// How far from an end of a column rungs may lean: an end laid along the outline bends the rungs near it.
double rung_end_allowance(std::span<const Ring> rings, const Rung& rung) {
  Point mid = middle(rung);
  bool on_outline = std::any_of(rings.begin(), rings.end(),
                                [mid](const Ring& ring) { return distance_to_ring(mid, ring) <= 1; });
  double width = distance(rung.a, rung.b);
  // An end rung 20 wide whose middle is on the outline exempts the first 30 along the column. An
  // end within the shape exempts nothing.
  return on_outline && width > 1 ? 1.5 * width : 0;
}

}  // namespace

std::size_t count_crowded_points(std::span<const Point> points) {
  return PointRows(points).count_crowded();
}

std::size_t count_crossing_rungs(std::span<const Ring> rings, FillRule rule,
                                 std::span<const Column> columns) {
  if (columns.size() < 2) return 0;
  std::vector<Point> corners = inner_corners(rings, rule);
  std::vector<SampledColumn> sampled(columns.begin(), columns.end());

  // The reach grows with the rung but is at least 10: a rung of 30 is excused within 30 of a
  // corner, one of 5 within 10.
  auto at_corner = [&](Point point, double reach) {
    return std::any_of(corners.begin(), corners.end(),
                       [&](Point corner) { return distance(corner, point) <= reach; });
  };
  // Tests five points from end to end of the rung. The column is told from the others by its
  // address, so `own` must be an element of `sampled`; a copy would collide with itself. The first
  // hit ends the search, so a rung counts once however many columns it runs into.
  auto collides = [&](const SampledColumn& own, std::size_t i) {
    Point across = own.rungs[i].b - own.rungs[i].a, direction = own.direction_at(i);
    if (length(across) < 1) return false;
    for (int k = 0; k <= 4; ++k) {
      Point point = own.rungs[i].a + k / 4.0 * across;
      for (const SampledColumn& other : sampled)
        if (&other != &own && runs_into(point, across, direction, other) &&
            !at_corner(point, std::fmax(length(across), 10)))
          return true;
    }
    return false;
  };
  std::size_t crossing = 0;
  for (const SampledColumn& column : sampled)
    for (std::size_t i = 0; i < column.rungs.size(); ++i) crossing += collides(column, i);
  return crossing;
}

std::size_t count_slanted_rungs(std::span<const Ring> rings, bool closed, std::span<const Rung> rungs) {
  std::size_t count = rungs.size();
  if (count < 3) return 0;
  // Distance along the column from its first rung, measured through the middles of the rungs, to
  // compare with the allowances at the ends.
  std::vector<double> along(count);
  for (std::size_t i = 1; i < count; ++i)
    along[i] = along[i - 1] + distance(middle(rungs[i - 1]), middle(rungs[i]));
  // A closed column has no ends for its rungs to follow, so nothing is exempt.
  double start = closed ? 0 : rung_end_allowance(rings, rungs.front());
  double end = closed ? 0 : rung_end_allowance(rings, rungs.back());

  std::size_t slanted = 0;
  for (std::size_t i = 1; i + 1 < count; ++i) {
    if (!(along[i] >= start && along.back() - along[i] >= end)) continue;
    Point way = middle(rungs[i + 1]) - middle(rungs[i - 1]), across = rungs[i].b - rungs[i].a;
    // A cosine above 0.5 means less than 60° between the rung and the column's way, hence over 30°
    // from square. Rungs no longer than 1 and places where the middles hardly move are left out,
    // as their directions say little.
    if (length(way) > 1e-6 && length(across) > 1 && cosine(way, across) > 0.5) ++slanted;
  }
  return slanted;
}

}  // namespace purnel

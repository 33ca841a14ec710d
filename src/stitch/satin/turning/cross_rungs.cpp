/*
 * Lays rungs across a shape, square to a path, by intersecting lines with the rings and keeping
 * the stretch that holds the path. On an open path the rungs grow from the middle towards each end
 * until the path leaves the shape or the margin is used up, and the exact limit is found by
 * halving. From the last rung, more can be pushed on into a corner without a path, each following
 * from the one before it.
 */
#include "stitch/satin/turning/cross_rungs.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {

namespace {

// Signed distances along the line from its origin.
struct Stretch {
  double from = 0;
  double to = 0;

  double length() const { return to - from; }
};

/// Where the line through `origin` is inside the shape.
std::vector<Stretch> stretches_inside(const Shape& rings, Point origin, Point across) {
  constexpr double points_per_step = 5;
  std::vector<double> crossings;
  for (const Ring& ring : rings) {
    if (ring.empty()) continue;
    spend(static_cast<double>(ring.size()) / points_per_step);
    // Starting from the last point includes the edge that closes the ring.
    Point from = ring.back();
    double from_beside = cross(across, from - origin);
    for (Point to : ring) {
      // The sign tells the side of the line, and a point on it counts as positive. So a ring is
      // crossed an even number of times even when a corner lies on the line, and the division
      // below never meets a zero. Sides of 3 and -1 put the crossing three quarters along the
      // edge.
      double to_beside = cross(across, to - origin);
      if ((from_beside >= 0) != (to_beside >= 0))
        crossings.push_back(
            dot(from + from_beside / (from_beside - to_beside) * (to - from) - origin, across));
      from = to;
      from_beside = to_beside;
    }
  }
  // In order, the crossings alternate between entering and leaving. An outline crossed at -10 and
  // 10 with a hole at -2 and 2 gives the stretches -10 to -2 and 2 to 10.
  std::ranges::sort(crossings, total_less);
  std::vector<Stretch> stretches;
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
    stretches.push_back({crossings[i], crossings[i + 1]});
  return stretches;
}

std::optional<std::vector<Rung>> rungs_round_path(const Shape& rings, const CentrePath& path) {
  double count = std::fmax(std::ceil(path.length() / cross_rung_spacing), 8);
  std::vector<Rung> rungs;
  // Stops before the full length, where the first rung would be repeated.
  for (double i = 0; i < count; ++i) {
    std::optional<Rung> rung = cross_rung(rings, path, i * path.length() / count);
    if (!rung) return std::nullopt;
    rungs.push_back(*rung);
  }
  return rungs;
}

/// Goes from the middle of the path towards one end, in steps that are negative for its start.
void add_rungs_to_tip(const Shape& rings, const CentrePath& path, double step, double margin,
                      std::vector<Rung>& rungs) {
  // `inside` is the last place known to have a rung, at first the middle, whose rung the caller
  // has already added.
  double half = path.length() / 2, inside = half;
  for (; std::abs(inside + step - half) < half + margin; inside += step) {
    std::optional<Rung> rung = cross_rung(rings, path, inside + step);
    if (!rung) break;
    rungs.push_back(*rung);
  }

  // Fourteen halvings narrow the gap to 1/16384 of a step. Only the last rung found is added, and
  // none if every try fails.
  constexpr int halvings = 14;
  double outside = inside + step;
  std::optional<Rung> last;
  for (int i = 0; i < halvings; ++i) {
    double between = (inside + outside) / 2;
    std::optional<Rung> rung = cross_rung(rings, path, between);
    (rung ? inside : outside) = between;
    if (rung) last = rung;
  }
  if (last) rungs.push_back(*last);
}

}  // namespace

std::optional<Rung> cross_rung(const Shape& rings, const CentrePath& path, double along) {
  Point centre = path_point(path, along);
  // The direction comes from a step to either side, which evens out the bend at a single point.
  // Rung end a lies to the right of the path and b to the left.
  Point across = left_of(unit(path_point(path, along + path.step) - path_point(path, along - path.step)));
  for (auto [from, to] : stretches_inside(rings, centre, across))
    if (from <= 0 && 0 <= to) return Rung{centre + from * across, centre + to * across};
  return std::nullopt;
}

std::optional<std::vector<Rung>> rungs_along_path(const Shape& rings, const CentrePath& path, double margin) {
  if (path.closed) return rungs_round_path(rings, path);
  // The middle must be inside the shape, as both halves start from it. Reversing between them puts
  // the start first and the middle rung last, ready for the other half to follow.
  std::optional<Rung> first = cross_rung(rings, path, path.length() / 2);
  if (!first) return std::nullopt;
  std::vector<Rung> rungs = {*first};
  add_rungs_to_tip(rings, path, -cross_rung_spacing, margin, rungs);
  std::ranges::reverse(rungs);
  add_rungs_to_tip(rings, path, cross_rung_spacing, margin, rungs);
  return rungs;
}

// Needs two rungs at least: the one before the last tells which way is ahead.
void add_rungs_into_corner(const Shape& rings, double reach, std::vector<Rung>& rungs) {
  Rung end = rungs.back();
  Point across = unit(end.b - end.a), ahead = left_of(across);
  if (dot(ahead, middle(end) - middle(rungs[rungs.size() - 2])) < 0) ahead = -ahead;

  // A step could pass over a slit, as in a ring that is nearly closed.
  auto is_joined = [&](double beside, double from, double to) {
    return std::ranges::any_of(stretches_inside(rings, end.a + beside * across, ahead),
                               [&](Stretch way) { return way.from <= from && to <= way.to; });
  };
  constexpr double shortest_step = 0.2;
  // All stretches are measured across from `end.a`, moved only straight ahead, so those of
  // successive rungs can be compared directly.
  Stretch last{0, distance(end.a, end.b)};
  for (double along = 0, step = cross_rung_spacing; along < reach && step > shortest_step;) {
    Point origin = end.a + (along + step) * ahead;
    Stretch next;
    // Of the stretches that overlap the last rung and are joined to it through the middle of the
    // overlap, the longest is taken.
    for (Stretch stretch : stretches_inside(rings, origin, across)) {
      Stretch shared{std::fmax(stretch.from, last.from), std::fmin(stretch.to, last.to)};
      if (shared.length() > 0 && stretch.length() > next.length() &&
          is_joined((shared.from + shared.to) / 2, along, along + step))
        next = stretch;
    }
    if (next.length() > 0) {
      rungs.push_back({origin + next.from * across, origin + next.to * across});
      last = next;
      along += step;
    } else {
      // Nothing fits at this distance, so a shorter step is tried. Later steps stay short, and the
      // loop ends once they are down to `shortest_step`.
      step /= 2;
    }
  }
}

}  // namespace purnel

#include "stitch/satin/rails/ring_rails.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/satin/rails/narrowest_folds.h"

namespace purnel {

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

using IndexPair = std::pair<std::size_t, std::size_t>;

Point next_of(const Ring& ring, std::size_t i) {
  return ring[i + 1 == ring.size() ? 0 : i + 1];
}

/// The direction and the middle line (all points q with normal · q = `middle`) of a strip along an edge.
struct Strip {
  Point direction;
  Point normal;
  double middle = 0;
};

std::optional<Strip> narrowest_strip(const Ring& ring) {
  std::optional<Point> best;
  double best_width = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point edge = next_of(ring, i) - ring[i];
    if (!(length(edge) > 1e-9)) continue;
    Point direction = unit(edge);
    double width = 0;
    for (Point point : ring) width = std::fmax(width, std::abs(cross(direction, point - ring[i])));
    if (!best || total_less(width, best_width)) {
      best = direction;
      best_width = width;
    }
  }
  if (!best) return std::nullopt;
  Point normal{-best->y, best->x};
  double low = infinity;
  for (Point point : ring) low = std::fmin(low, dot(normal, point));
  return Strip{*best, normal, low + best_width / 2};
}

std::size_t nearest_point(const Ring& ring, Point to) {
  std::size_t nearest = 0;
  for (std::size_t i = 1; i < ring.size(); ++i)
    if (distance(ring[i], to) < distance(ring[nearest], to)) nearest = i;
  return nearest;
}

/// Where the middle of a convex ring's narrowest strip leaves the ring, as points of the subdivided ring.
std::optional<IndexPair> convex_axis_split(const Ring& ring, const Ring& points) {
  if (!is_convex(ring)) return std::nullopt;
  std::optional<Strip> strip = narrowest_strip(ring);
  if (!strip) return std::nullopt;

  double low = infinity, high = -infinity;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point next = next_of(ring, i);
    double from = dot(strip->normal, ring[i]) - strip->middle;
    double to = dot(strip->normal, next) - strip->middle;
    if (!(from * to <= 0 && std::abs(from - to) > 1e-12)) continue;
    Point crossing = ring[i] + from / (from - to) * (next - ring[i]);
    low = std::fmin(low, dot(strip->direction, crossing));
    high = std::fmax(high, dot(strip->direction, crossing));
  }
  if (!(low <= high)) return std::nullopt;
  Point on_line = strip->middle * strip->normal;
  std::size_t far = nearest_point(points, on_line + high * strip->direction);
  std::size_t near = nearest_point(points, on_line + low * strip->direction);
  if (far == near) return std::nullopt;
  return std::minmax(far, near);
}

struct Candidate {
  double score = 0;
  IndexPair ends;
};

/// Pairs of points that may be the ends. The score is high for two points far apart that halve the ring; only
/// pairs that come near the best one are candidates.
std::vector<Candidate> split_candidates(const Ring& points) {
  constexpr double near_best = 0.85;
  std::size_t count = points.size();
  std::vector<double> along = arc_lengths(points, true);

  std::size_t stride = std::max<std::size_t>(1, count / 120);
  std::vector<Candidate> candidates;
  double best = 0;
  for (std::size_t i = 0; i < count; i += stride) {
    for (std::size_t j = i + 1; j < count; j += stride) {
      double arc = along[j] - along[i], other = along[count] - arc;
      double score = std::fmin(arc, other) / std::fmax(arc, other) * distance(points[i], points[j]);
      if (!(score > 0 && score >= near_best * best)) continue;
      best = std::fmax(best, score);
      candidates.push_back({score, {i, j}});
    }
  }
  std::erase_if(candidates, [best](const Candidate& c) { return c.score < near_best * best; });
  return candidates;
}

}  // namespace

bool is_convex(const Ring& ring) {
  double least = infinity, most = -infinity;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point corner = next_of(ring, i), after = ring[(i + 2) % ring.size()];
    double turn = cross(corner - ring[i], after - corner);
    least = std::fmin(least, turn);
    most = std::fmax(most, turn);
  }
  double largest = std::fmax(std::abs(least), std::abs(most));
  return largest > 0 && !(least < -1e-9 * largest && most > 1e-9 * largest);
}

Ring subdivide_ring(const Ring& ring, double step) {
  if (ring.empty()) return {};
  Polyline line = ring;
  line.push_back(ring.front());
  Ring points = subdivide_polyline(line, step);
  points.pop_back();
  return points;
}

Column rails_between(const Ring& points, std::size_t i, std::size_t j) {
  auto at = [&points](std::size_t k) { return points.begin() + static_cast<std::ptrdiff_t>(k); };
  Column column;
  column.rail_a.assign(at(i), at(j + 1));
  column.rail_b.reserve(points.size() + 1 - (j - i));
  column.rail_b.assign(std::make_reverse_iterator(at(i + 1)), points.rend());
  column.rail_b.insert(column.rail_b.end(), points.rbegin(), std::make_reverse_iterator(at(j)));
  return column;
}

std::optional<Column> split_ring_into_rails(const Ring& ring, bool convex_first) {
  if (ring.size() < 3 || !is_sewable(ring)) return std::nullopt;
  double perimeter = ring_length(ring);
  Ring points = subdivide_ring(ring, std::fmax(perimeter / 240, 2));
  if (points.size() < 6) return std::nullopt;

  if (convex_first) {
    if (std::optional<IndexPair> ends = convex_axis_split(ring, points))
      return rails_between(points, ends->first, ends->second);
  }

  std::vector<FoldRange> folds;
  for (const Candidate& candidate : split_candidates(points)) {
    auto [start, tip] = candidate.ends;
    folds.push_back({start, start, tip, tip});
  }
  TrialRules rules{.keep = 1, .steps = 24, .least_step = 1};
  std::vector<TrialColumn> narrowest =
      narrowest_folds(twice_round(points), points.size(), folds, rules).columns;
  if (narrowest.empty()) return std::nullopt;
  return std::move(narrowest.front().column);
}

}  // namespace purnel

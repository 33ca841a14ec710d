#include "stitch/satin/rails/drawn_rails.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <vector>

#include "base/numbers.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "geom/segment_index.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/sync_chain.h"
#include "stitch/satin/rails/rail_likeness.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-9;

/// A ring's rail ends on its own first point.
Polyline close_path_points(bool closed, const Polyline& points) {
  Polyline line = points;
  if (!closed || line.size() < 3) return line;
  if (distance(line.front(), line.back()) < 0.5)
    line.back() = line.front();
  else
    line.push_back(line.front());
  return line;
}

struct Crossing {
  double along_rail = 0;
  Point place;
};

/// Where the line crosses the rail, in order along the rail.
std::vector<Crossing> path_crossings(const RailTable& table, const SegmentIndex& rail,
                                     const SegmentIndex& line) {
  constexpr std::size_t most = 500;  // a line that crosses more often is no rung, and pairing takes its time
  std::vector<Crossing> crossings;
  rail.near_segments(line, [&](std::size_t i, std::size_t j) {
    std::optional<LineCrossing> crossing = crossing_of(rail[i], line[j]);
    if (!crossing) return true;
    Point along = rail[i].to - rail[i].from;
    if (crossing->is_on_both())
      crossings.push_back(
          {table.lengths[i] + crossing->on_a * length(along), rail[i].from + crossing->on_a * along});
    return crossings.size() < most;
  });
  return crossings;
}

void take_out(std::vector<Crossing>& crossings, std::size_t i) {
  crossings[i] = crossings.back();
  crossings.pop_back();
}

/// The crossings of one line with both rails, nearest ones paired first.
std::vector<SyncPair> crossing_syncs(std::vector<Crossing> on_a, std::vector<Crossing> on_b) {
  std::vector<SyncPair> syncs;
  while (!on_a.empty() && !on_b.empty()) {
    std::size_t best_a = 0, best_b = 0;
    double nearest = std::numeric_limits<double>::infinity();
    for (std::size_t i = 0; i < on_a.size(); ++i) {
      for (std::size_t j = 0; j < on_b.size(); ++j) {
        double apart = distance(on_a[i].place, on_b[j].place);
        if (!(apart < nearest)) continue;
        nearest = apart;
        best_a = i;
        best_b = j;
      }
    }
    syncs.push_back({on_a[best_a].along_rail, on_b[best_b].along_rail});
    take_out(on_a, best_a);
    take_out(on_b, best_b);
  }
  return syncs;
}

/// A sync pair for every rung that was drawn.
std::vector<SyncPair> drawn_syncs(const Column& column, std::span<const LinePath> paths, RailPair rails) {
  RailTable table_a = rail_table(column.rail_a), table_b = rail_table(column.rail_b);
  SegmentIndex rail_a, rail_b;
  rail_a.add_line(column.rail_a);
  rail_b.add_line(column.rail_b);
  std::vector<SyncPair> syncs;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (i == rails.first || i == rails.second) continue;
    SegmentIndex line;
    line.add_line(paths[i].points);
    std::ranges::copy(
        crossing_syncs(path_crossings(table_a, rail_a, line), path_crossings(table_b, rail_b, line)),
        std::back_inserter(syncs));
  }
  return syncs;
}

void sort_along_a(std::vector<SyncPair>& syncs) {
  std::stable_sort(syncs.begin(), syncs.end(),
                   [](SyncPair s, SyncPair r) { return total_less(s.along_a, r.along_a); });
}

/// A ring whose last point repeats its first, started anew at arc length `s`.
Polyline rotate_ring_to_length(const Polyline& ring, double s) {
  if (ring.size() < 3) return ring;
  RailTable table = rail_table(ring);
  s = within_turn(s, std::fmax(table.total(), same_place));
  Point start = point_at_length(table, s);
  auto after = std::upper_bound(table.lengths.begin(), table.lengths.end(), s) - table.lengths.begin();
  auto next = std::clamp<std::ptrdiff_t>(after, 1, std::ssize(ring) - 1);

  Polyline line = {start};
  auto add = [&line](Point point) {
    if (distance(line.back(), point) >= same_place) line.push_back(point);
  };
  std::for_each(ring.begin() + next, ring.end(), add);
  std::for_each(ring.begin() + 1, ring.begin() + next, add);
  add(start);
  if (line.size() > 1 && distance(line.front(), line.back()) > same_place) line.push_back(start);
  return line;
}

double open_area(const Polyline& rail) {
  std::span<const Point> ring = rail;
  if (ring.size() > 1 && distance(ring.front(), ring.back()) <= same_place)
    ring = ring.first(ring.size() - 1);
  return signed_area(ring);
}

/// Makes both rails run the same way round and start on one rung: the first one drawn, or else where they
/// are nearest.
void tie_ring(Column& column, std::span<const LinePath> paths, RailPair rails) {
  if (std::signbit(open_area(column.rail_a)) != std::signbit(open_area(column.rail_b)))
    std::reverse(column.rail_b.begin(), column.rail_b.end());
  std::vector<SyncPair> syncs = drawn_syncs(column, paths, rails);
  if (syncs.empty()) {
    double start = nearest_place(column.rail_b, column.rail_a.front()).along;
    column.rail_b = rotate_ring_to_length(column.rail_b, start);
    return;
  }
  sort_along_a(syncs);
  double length_a = polyline_length(column.rail_a), length_b = polyline_length(column.rail_b);
  SyncPair start = syncs.front();
  column.rail_a = rotate_ring_to_length(column.rail_a, start.along_a);
  column.rail_b = rotate_ring_to_length(column.rail_b, start.along_b);
  for (std::size_t i = 1; i < syncs.size(); ++i)
    column.syncs.push_back({within_turn(syncs[i].along_a - start.along_a, length_a),
                            within_turn(syncs[i].along_b - start.along_b, length_b)});
}

/// Turns rail b round when the other way its ends lie nearer to those of rail a.
void align_open(Column& column) {
  Point a0 = column.rail_a.front(), a1 = column.rail_a.back();
  Point b0 = column.rail_b.front(), b1 = column.rail_b.back();
  if (distance(a0, b0) + distance(a1, b1) > distance(a0, b1) + distance(a1, b0))
    std::reverse(column.rail_b.begin(), column.rail_b.end());
}

}  // namespace

bool is_ring(const LinePath& path) {
  return path.closed || (path.points.size() >= 4 && distance(path.points.front(), path.points.back()) < 0.5);
}

std::optional<RailPair> named_rails(const Params& params) {
  if (!params.rails) return std::nullopt;
  auto [a, b] = *params.rails;
  if (a == b || a == 0 || b == 0) return std::nullopt;
  return RailPair{a - 1, b - 1};
}

std::optional<Column> column_from_rails(std::span<const LinePath> paths, std::optional<RailPair> rails,
                                        double furthest_apart) {
  if (paths.size() < 2) return std::nullopt;
  bool named =
      rails && rails->first < paths.size() && rails->second < paths.size() && rails->first != rails->second;
  RailPair pair = named ? *rails : find_rails(paths);
  const LinePath &first = paths[pair.first], &second = paths[pair.second];
  if (first.points.size() < 2 || second.points.size() < 2) return std::nullopt;
  if (!named) {
    if (first.dot || second.dot || is_ring(first) != is_ring(second)) return std::nullopt;
    double length_a = polyline_length(first.points), length_b = polyline_length(second.points);
    if (0.4 * std::fmax(length_a, length_b) > std::fmin(length_a, length_b)) return std::nullopt;
  }

  Column column;
  column.closed = is_ring(first) && is_ring(second);
  column.rail_a = close_path_points(column.closed, first.points);
  column.rail_b = close_path_points(column.closed, second.points);
  Polyline both = column.rail_a;
  both.insert(both.end(), column.rail_b.begin(), column.rail_b.end());
  if (!is_sewable(both)) return std::nullopt;

  if (column.closed)
    tie_ring(column, paths, pair);
  else
    align_open(column);
  if (!named && !looks_like_column(column, paths, pair, furthest_apart)) return std::nullopt;
  if (!column.closed) column.syncs = drawn_syncs(column, paths, pair);
  sort_along_a(column.syncs);
  column.syncs = rising_pairs(column.syncs, 0);
  return column;
}

}  // namespace purnel

/*
 * Pairs up the two rails of a column and samples rungs along it. `column_param` turns the sync
 * pairs into anchors with two running lengths, one by the mean of the rails' steps and one by the
 * larger step. A position on either scale is found between two anchors, becomes an arc length on
 * each rail, and from there a point on each. Readers remember the stretch they last used, so
 * sampling in rising order seldom needs a search. Leaning only replaces the anchors; the rails
 * stay as they are.
 */
#include "stitch/satin/column/rungs.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/median.h"
#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"

namespace purnel {

namespace {

/// Steps of 0.05 mm along 50 m: beyond any machine, and a bound on memory for hostile input.
constexpr std::size_t most_steps = 1'000'000;

/// Which stretch of a rising list holds `value`: the index of its end, from 1. `guess` is tried first.
std::size_t stretch_with(const std::vector<double>& ends, double value, std::size_t guess) {
  // Needs at least two entries. The guess and the two stretches after it serve a reader that moves
  // forward in small steps.
  std::size_t last = ends.size() - 1;
  for (std::size_t i = guess; i <= std::min(guess + 2, last); ++i)
    if (ends[i - 1] <= value && value < ends[i]) return i;
  auto after = std::upper_bound(ends.begin(), ends.end(), value);
  // In {0, 2, 5}, the value 3 gives stretch 2. The value 5 would give 3, past the end, and is
  // clamped to 2.
  return std::clamp<std::size_t>(static_cast<std::size_t>(after - ends.begin()), 1, last);
}

double fraction_in(const std::vector<double>& ends, std::size_t stretch, double value) {
  double size = ends[stretch] - ends[stretch - 1];
  // A stretch without length answers with its start instead of dividing by zero.
  return size > 1e-12 ? (value - ends[stretch - 1]) / size : 0;
}

// `stretch` is both the guess and the result, so a caller can pass it on to its next call. A rail
// of one point has no stretch and is answered first.
Point point_near(const RailTable& table, double s, std::size_t& stretch) {
  if (table.points.size() == 1) return table.points[0];
  s = std::clamp(s, 0.0, table.total());
  stretch = stretch_with(table.lengths, s, stretch);
  Point from = table.points[stretch - 1];
  return from + fraction_in(table.lengths, stretch, s) * (table.points[stretch] - from);
}

SyncPair lengths_near(const ColumnParam& param, double u, std::size_t& stretch) {
  double total = param.mean_total();
  // A ring wraps round while an open column stops at its ends. A total of zero can't be wrapped
  // by, so it takes the clamp too.
  u = total > 0 && param.closed ? within_turn(u, total) : std::clamp(u, 0.0, total);
  stretch = stretch_with(param.mean, u, stretch);
  double t = fraction_in(param.mean, stretch, u);
  SyncPair from = param.anchors[stretch - 1], to = param.anchors[stretch];
  return {from.along_a + t * (to.along_a - from.along_a), from.along_b + t * (to.along_b - from.along_b)};
}

// Steps of 4 on rail a and 6 on rail b add 5 to `mean` and 6 to `max`. Both lists match the
// anchors index by index, so anchors must be replaced through here.
void set_anchors(ColumnParam& param, std::vector<SyncPair> anchors) {
  param.mean.assign(anchors.size(), 0);
  param.max.assign(anchors.size(), 0);
  for (std::size_t i = 1; i < anchors.size(); ++i) {
    double step_a = anchors[i].along_a - anchors[i - 1].along_a;
    double step_b = anchors[i].along_b - anchors[i - 1].along_b;
    param.mean[i] = param.mean[i - 1] + (step_a + step_b) / 2;
    param.max[i] = param.max[i - 1] + std::fmax(step_a, step_b);
  }
  param.anchors = std::move(anchors);
}

/// Whether the way from rail a to rail b is on the left of the way along the column, as on the screen.
bool has_rail_b_on_left(const Column& column) {
  Shape outline = column_outline(column);
  // An open column's outline is a single ring whose sign tells the side. A ring column has one
  // outline for each rail, so the sign is that of the difference of their areas.
  double area = signed_area(outline[0]) - (column.closed ? signed_area(outline[1]) : 0);
  return area <= 0;
}

/// The same rails with leaned rungs: each joins places that lie as far behind and ahead of a square one.
ColumnParam leaned(ColumnParam param, double slope, double spacing) {
  // Separate readers, because the three positions lie apart and each keeps its own guess.
  RungReader square(param), back(param), forward(param);
  auto shift_at = [&](double u) {
    Rung rung = square.at(u);
    return slope * distance(rung.a, rung.b) / 2;
  };
  double total = param.mean_total(), length_a = param.table_a.total(), length_b = param.table_b.total();
  // Reading a ring wraps the lengths, so whole turns are added back. With a total of 100, a
  // position of 103 reads as 3 and gets one rail length on top; -5 reads as 95 and loses one. That
  // keeps the anchors rising across the seam.
  auto turns = [&](double u) { return param.closed && total > 0 ? std::floor(u / total) : 0; };
  // From where both ends are still in the first corners to where both have arrived in the last ones.
  double first = param.closed ? 0 : -std::abs(shift_at(0));
  double last = param.closed ? total : total + std::abs(shift_at(total));

  std::size_t count = step_count(last - first, spacing);
  std::vector<SyncPair> anchors;
  anchors.reserve(count + 1);
  for (std::size_t i = 0; i <= count; ++i) {
    double u = first + static_cast<double>(i) / static_cast<double>(count) * (last - first);
    // For rungs 20 wide and a slope of 0.5 the shift is 5, so position 50 joins 45 on rail a to 55
    // on rail b.
    double shift = shift_at(u), u_a = u - shift, u_b = u + shift;
    double along_a = back.lengths_at(u_a).along_a + turns(u_a) * length_a;
    double along_b = forward.lengths_at(u_b).along_b + turns(u_b) * length_b;
    // Where the column widens fast, one end would go back.
    SyncPair before = i > 0 ? anchors.back() : SyncPair{along_a, along_b};
    anchors.push_back({std::fmax(along_a, before.along_a), std::fmax(along_b, before.along_b)});
  }
  set_anchors(param, std::move(anchors));
  return param;
}

}  // namespace

RailTable rail_table(std::span<const Point> rail) {
  spend(static_cast<double>(rail.size()));
  return {arc_lengths(rail, false), rail};
}

Point point_at_length(const RailTable& table, double s) {
  std::size_t stretch = 1;
  return point_near(table, s, stretch);
}

// Empty when a rail has fewer than two points. Otherwise the anchors run from the start of both
// rails to their ends.
std::optional<ColumnParam> column_param(const Column& column) {
  if (column.rail_a.size() < 2 || column.rail_b.size() < 2) return std::nullopt;
  ColumnParam param{rail_table(column.rail_a), rail_table(column.rail_b), {}, {}, {}, column.closed};
  SyncPair end{param.table_a.total(), param.table_b.total()};

  std::vector<SyncPair> anchors;
  anchors.reserve(column.syncs.size() + 2);
  anchors.push_back({0, 0});
  for (SyncPair sync : column.syncs) {
    SyncPair last = anchors.back();
    // Keeps only pairs that move forward on both rails and stay short of the ends. After (30, 40),
    // a pair (50, 35) is dropped, and the next one is compared with (30, 40) again.
    if (sync.along_a > last.along_a && sync.along_b > last.along_b && sync.along_a < end.along_a &&
        sync.along_b < end.along_b)
      anchors.push_back(sync);
  }
  anchors.push_back(end);
  set_anchors(param, std::move(anchors));
  return param;
}

SyncPair lengths_at(const ColumnParam& param, double u) {
  std::size_t stretch = 1;
  return lengths_near(param, u, stretch);
}

SyncPair RungReader::lengths_at(double u) {
  return lengths_near(param_, u, in_mean_);
}

// Beyond either end the scales run on one for one: with totals of 60 by `max` and 50 by `mean`, 62
// gives 52. Inside, the fraction of the stretch carries over.
double RungReader::mean_from_max(double m) {
  if (m <= 0) return m;
  if (m >= param_.max_total()) return m - param_.max_total() + param_.mean_total();
  in_max_ = stretch_with(param_.max, m, in_max_);
  double from = param_.mean[in_max_ - 1];
  return from + fraction_in(param_.max, in_max_, m) * (param_.mean[in_max_] - from);
}

Rung RungReader::between(SyncPair lengths) {
  auto on_rail = [this](const RailTable& rail, double along) {
    // Leaned anchors of a ring may lie before its start or past its end. A length of exactly the
    // total isn't wrapped, so it stays on the rail's last point.
    bool goes_round = param_.closed && (along < 0 || along > rail.total());
    return goes_round ? within_turn(along, rail.total()) : along;
  };
  return {point_near(param_.table_a, on_rail(param_.table_a, lengths.along_a), in_a_),
          point_near(param_.table_b, on_rail(param_.table_b, lengths.along_b), in_b_)};
}

Rung end_rung(const ColumnParam& param) {
  return {param.table_a.points.back(), param.table_b.points.back()};
}

std::size_t step_count(double length, double spacing) {
  // The callers divide the whole length by the count they get back, so a capped count means longer
  // steps, not a column cut short. The cost is spent before they reserve memory.
  std::size_t count = std::min(count_pieces(length, spacing), most_steps);
  spend(static_cast<double>(count) * steps_per_point);
  return count;
}

std::vector<Rung> sample_rungs(const Column& column, double spacing) {
  std::optional<ColumnParam> param = column_param(column);
  if (!param) return {};
  std::size_t count = step_count(param->mean_total(), spacing);
  double step = param->mean_total() / static_cast<double>(count);

  std::vector<Rung> rungs;
  rungs.reserve(count + 1);
  RungReader reader(*param);
  for (std::size_t i = 0; i < count; ++i) rungs.push_back(reader.at(static_cast<double>(i) * step));
  // Taken from the rails themselves: in a ring, reading at the full length could wrap to the
  // start. A count of 4 over a length of 10 gives rungs at 0, 2.5, 5 and 7.5, then this one.
  rungs.push_back(end_rung(*param));
  return rungs;
}

std::vector<Rung> sample_leaned_rungs(const Column& column, double spacing, double lean) {
  std::optional<ColumnParam> param = column_param(column);
  if (!param) return {};
  double slope = std::tan(lean);
  if (!(std::abs(slope) < 1e-6))
    param = leaned(*std::move(param), has_rail_b_on_left(column) ? slope : -slope, spacing);

  // Spacing is counted by the larger step, so on the outside of a bend, where a rail runs longer,
  // the stitches don't spread beyond it.
  std::size_t count = step_count(param->max_total(), spacing);
  std::vector<Rung> rungs;
  rungs.reserve(count + 1);
  RungReader reader(*param);
  for (std::size_t i = 0; i < count; ++i) {
    double m = static_cast<double>(i) * param->max_total() / static_cast<double>(count);
    rungs.push_back(reader.at(reader.mean_from_max(m)));
  }
  // The last anchor is used directly, as leaning may have moved it and a lookup by position could
  // wrap in a ring.
  rungs.push_back(reader.between(param->anchors.back()));
  return rungs;
}

double median_width(std::span<const Rung> rungs) {
  if (rungs.empty()) return 0;
  std::vector<double> widths;
  widths.reserve(rungs.size());
  for (const Rung& rung : rungs) widths.push_back(distance(rung.a, rung.b));
  return upper_median(std::move(widths));
}

double mean_width(std::span<const Rung> rungs) {
  double sum = 0;
  for (const Rung& rung : rungs) sum += distance(rung.a, rung.b);
  // Dividing by at least 1 gives 0 for no rungs.
  return sum / std::fmax(static_cast<double>(rungs.size()), 1);
}

double mean_rung_slant(std::span<const Column> columns) {
  double sum = 0;
  std::size_t measured = 0;
  for (const Column& column : columns) {
    std::vector<Rung> rungs = sample_rungs(column, 8);
    std::size_t count = rungs.size();
    if (count < 3) continue;
    // The way along the column is taken from both neighbours of a rung, which the two end rungs of
    // an open column don't have.
    std::size_t first = column.closed ? 0 : 1, end = column.closed ? count : count - 1;
    for (std::size_t i = first; i < end; ++i) {
      Point way = middle(rungs[(i + 1) % count]) - middle(rungs[(i + count - 1) % count]);
      Point across = rungs[i].b - rungs[i].a;
      if (length(way) < 1e-6 || length(across) < 1) continue;
      // The sine of the angle away from square: `across` (6, 8) and `way` (0, 10) give 0.8, about
      // 53 degrees. The absolute value keeps opposite slants from cancelling, and the cap keeps
      // rounding from leaving the range of `asin`.
      double sine = std::fmin(1, std::abs(dot(across, way)) / (length(across) * length(way)));
      sum += std::asin(sine) * degrees_per_radian;
      ++measured;
    }
  }
  return measured == 0 ? 0 : sum / static_cast<double>(measured);
}

double max_column_slant(std::span<const Column> columns) {
  double most = 0;
  // Measuring column by column keeps a short, slanted one from being averaged away by long ones.
  for (const Column& column : columns) most = std::fmax(most, mean_rung_slant({&column, 1}));
  return most;
}

}  // namespace purnel

#include "stitch/satin/turning/turning_column.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "geom/ring.h"
#include "geom/segment.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/turning/cross_rungs.h"
#include "stitch/satin/turning/spine.h"

namespace purnel {

namespace {

bool is_centred(const Shape& rings, const CentrePath& path, double along) {
  constexpr double most_off = 0.12;  // of the width
  std::optional<Rung> rung = cross_rung(rings, path, along);
  return rung && distance(path_point(path, along), middle(*rung)) <= most_off * distance(rung->a, rung->b);
}

/// An open spine smoothed, and without the ends where it leaves the middle of the shape for a corner.
Polyline starting_line(const Shape& rings, const Spine& spine, double step) {
  if (spine.closed) return spine.points;
  std::optional<CentrePath> path = resample_smooth(spine.points, false, step);
  if (!path || !is_centred(rings, *path, path->length() / 2)) return spine.points;

  constexpr double pace = cross_rung_spacing;
  double whole = path->length(), start = whole / 2, end = whole / 2;
  while (start > 0 && is_centred(rings, *path, start - pace)) start -= pace;
  while (end < whole && is_centred(rings, *path, end + pace)) end += pace;
  start = start > pace ? std::min(start, 0.4 * whole) : 0;
  end = end < whole - pace ? std::max(end, 0.6 * whole) : whole;

  double count = std::fmax(std::ceil((end - start) / pace), 2);
  Polyline line;
  for (double i = 0; i <= count; ++i) line.push_back(path_point(*path, start + i * (end - start) / count));
  return line;
}

struct CutShape {
  std::vector<Rung> rungs;
  double length = 0;  // of the path that they stand on
};

/// The middles of rungs across one centre line are a better centre line.
std::optional<CutShape> cut_across(const Shape& rings, const Spine& spine) {
  constexpr int passes = 4;
  double step = std::fmax(0.2 * spine.width, 6);
  Polyline line = starting_line(rings, spine, step);
  CutShape cut;
  for (int pass = 0; pass < passes; ++pass) {
    std::optional<CentrePath> path = extend_centre_path(line, spine.closed, step, spine.width);
    if (!path) return std::nullopt;
    std::optional<std::vector<Rung>> rungs = rungs_along_path(rings, *path, spine.width);
    if (!rungs) return std::nullopt;
    cut = {*std::move(rungs), path->length()};
    line.clear();
    for (const Rung& rung : cut.rungs) line.push_back(middle(rung));
  }
  return cut;
}

bool neighbours_cross(const std::vector<Rung>& rungs, bool closed) {
  auto is_inner = [](double share) { return 1e-6 < share && share < 0.999999; };
  for (std::size_t i = 0; i + (closed ? 0 : 1) < rungs.size(); ++i) {
    const Rung& next = rungs[(i + 1) % rungs.size()];
    std::optional<LineCrossing> crossing = crossing_of({rungs[i].a, rungs[i].b}, {next.a, next.b});
    if (crossing && is_inner(crossing->on_a) && is_inner(crossing->on_b)) return true;
  }
  return false;
}

/// Whether, within `reach` rungs of some rung, one rail gets less than a quarter as far as the other.
bool rails_out_of_step(const std::vector<Rung>& rungs, std::size_t reach) {
  for (std::size_t first = 0; first + 2 * reach < rungs.size(); ++first) {
    double on_a = 0, on_b = 0;
    for (std::size_t i = first; i < first + 2 * reach; ++i) {
      on_a += distance(rungs[i].a, rungs[i + 1].a);
      on_b += distance(rungs[i].b, rungs[i + 1].b);
    }
    if (std::min(on_a, on_b) < 0.25 * std::max(on_a, on_b)) return true;
  }
  return false;
}

bool is_band(const CutShape& cut, bool closed) {
  double widest = 0;
  for (const Rung& rung : cut.rungs) widest = std::fmax(widest, distance(rung.a, rung.b));
  if (cut.rungs.size() < 4 || 1.5 * widest > cut.length || neighbours_cross(cut.rungs, closed)) return false;
  double reach = std::ceil((closed ? 0.25 : 1) * widest / cross_rung_spacing);
  return !rails_out_of_step(cut.rungs, to_count<std::size_t>(std::fmax(reach, 2)));
}

Column column_from_rungs(const std::vector<Rung>& rungs, bool closed) {
  Column column;
  column.closed = closed;
  for (std::size_t i = 0; i < rungs.size() + (closed ? 1 : 0); ++i) {
    column.rail_a.push_back(rungs[i % rungs.size()].a);
    column.rail_b.push_back(rungs[i % rungs.size()].b);
  }
  RailTable a = rail_table(column.rail_a), b = rail_table(column.rail_b);
  for (std::size_t i = 1; i < rungs.size(); ++i) column.syncs.push_back({a.lengths[i], b.lengths[i]});
  return column;
}

bool has_same_area(const Column& column, const Shape& rings) {
  constexpr double least_share = 0.97;
  double shape = area_without_holes(rings), covered = std::abs(area_without_holes(column_outline(column)));
  return shape > 0 && least_share * covered <= shape && least_share * shape <= covered;
}

}  // namespace

std::optional<Column> turning_column(const Shape& rings) {
  if (!std::ranges::all_of(rings, is_sewable)) return std::nullopt;
  std::optional<Spine> spine = find_spine(rings);
  if (!spine) return std::nullopt;
  std::optional<CutShape> cut = cut_across(rings, *spine);
  if (!cut || !is_band(*cut, spine->closed)) return std::nullopt;
  Column column = column_from_rungs(cut->rungs, spine->closed);
  if (!has_same_area(column, rings)) return std::nullopt;
  if (spine->closed) return column;
  for (int end = 0; end < 2; ++end) {
    add_rungs_into_corner(rings, spine->width, cut->rungs);
    std::ranges::reverse(cut->rungs);
  }
  return column_from_rungs(cut->rungs, false);
}

}  // namespace purnel

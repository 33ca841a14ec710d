#include "stitch/satin/turning/cross_rungs.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {

namespace {

std::optional<std::vector<Rung>> rungs_round_path(const Shape& rings, const CentrePath& path) {
  double count = std::fmax(std::ceil(path.length() / cross_rung_spacing), 8);
  std::vector<Rung> rungs;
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
  double half = path.length() / 2, inside = half;
  for (; std::abs(inside + step - half) < half + margin; inside += step) {
    std::optional<Rung> rung = cross_rung(rings, path, inside + step);
    if (!rung) break;
    rungs.push_back(*rung);
  }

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
  Point ahead = unit(path_point(path, along + path.step) - path_point(path, along - path.step));
  Point across = left_of(ahead);

  constexpr double points_per_step = 5;
  std::vector<double> crossings;
  for (const Ring& ring : rings) {
    if (ring.empty()) continue;
    spend(static_cast<double>(ring.size()) / points_per_step);
    Point from = ring.back();
    double from_behind = -dot(from - centre, ahead);
    for (Point to : ring) {
      double to_behind = -dot(to - centre, ahead);
      if ((from_behind >= 0) != (to_behind >= 0))
        crossings.push_back(
            dot(from + from_behind / (from_behind - to_behind) * (to - from) - centre, across));
      from = to;
      from_behind = to_behind;
    }
  }
  std::ranges::sort(crossings, total_less);
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
    if (crossings[i] <= 0 && 0 <= crossings[i + 1])
      return Rung{centre + crossings[i] * across, centre + crossings[i + 1] * across};
  return std::nullopt;
}

std::optional<std::vector<Rung>> rungs_along_path(const Shape& rings, const CentrePath& path, double margin) {
  if (path.closed) return rungs_round_path(rings, path);
  std::optional<Rung> first = cross_rung(rings, path, path.length() / 2);
  if (!first) return std::nullopt;
  std::vector<Rung> rungs = {*first};
  add_rungs_to_tip(rings, path, -cross_rung_spacing, margin, rungs);
  std::ranges::reverse(rungs);
  add_rungs_to_tip(rings, path, cross_rung_spacing, margin, rungs);
  return rungs;
}

}  // namespace purnel

#include "checks/shapes/satin_profile.h"

#include <algorithm>
#include <cmath>

#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// A line of 1 mm, which is satin, can be this much narrower: programs round.
constexpr double rounded_mm = 0.02;

struct WidthSample {
  double width_mm = 0;
  double weight = 0;  // the length of column that it stands for
  double unfanned_mm = 0;
};

std::vector<WidthSample> satin_width_samples(std::span<const SatinPart> parts) {
  std::vector<WidthSample> samples;
  for (const SatinPart& part : parts) {
    const auto* satin = std::get_if<SatinColumn>(&part);
    if (!satin) continue;
    const Column& column = satin->column;
    std::vector<Rung> rungs = sample_rungs(column, 10);
    double length_mm = (polyline_length(column.rail_a) + polyline_length(column.rail_b)) / 20;
    for (const Rung& rung : rungs) {
      double width_mm = distance(rung.a, rung.b) / 10;
      samples.push_back({width_mm, length_mm / static_cast<double>(rungs.size()),
                         satin->width ? satin->width->widest / 10 : width_mm});
    }
  }
  return samples;
}

}  // namespace

SatinProfile satin_profile(std::span<const SatinPart> parts, double narrowest_mm) {
  double total = 0, widest = 0, widest_unfanned = 0, area = 0, narrow = 0;
  for (auto [width, weight, unfanned] : satin_width_samples(parts)) {
    total += weight;
    widest = std::fmax(widest, width);
    widest_unfanned = std::fmax(widest_unfanned, unfanned);
    area += width * weight;
    if (width < narrowest_mm - rounded_mm) narrow += weight;
  }
  if (!(total > 0)) return {};
  return {.has_samples = true,
          .widest = widest,
          .widest_but_for_fans = widest_unfanned,
          .mean_width = area / total,
          .narrow_fraction = narrow / total};
}

}  // namespace purnel

/*
 * Measures a stroke's width at even steps along its centre line and decides which samples can be
 * trusted. `sample_piece` makes three passes over one list: the first sets `good` where both sides
 * are about equally far, the second withdraws it from samples that are too wide, the last derives
 * `kept`. That order matters, since `kept` depends on the neighbours' final `good`.
 */
#include "stitch/satin/skeleton/overlap/column_samples.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "base/median.h"
#include "base/numbers.h"
#include "geom/angles.h"
#include "stitch/satin/column/rail_probe.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

namespace {

double ray_to_boundary(const Boundary& boundary, Point from, Point direction) {
  // A miss makes the width infinite, so that `is_centred` fails and the sample isn't good.
  std::optional<BoundaryPoint> hit = boundary.cast_ray(from, direction, widest_column);
  return hit ? distance(from, hit->point) : std::numeric_limits<double>::infinity();
}

std::optional<ColumnSamples> measure_along(const PreparedCentreline& piece, const Boundary& boundary) {
  constexpr double longest_step = 2, tangent_reach = 4;
  RailProbe line(piece.points, piece.closed);
  // A piece 5 long gets 3 steps of 1.67 and 4 samples, one at each end; a closed one gets 3, as
  // the last would fall on the first.
  double steps = std::ceil(piece.length / longest_step), last = piece.closed ? steps - 1 : steps;
  ColumnSamples samples{{}, piece.length / steps};
  for (double step = 0; step <= last; ++step) {
    double along = step * piece.length / steps;
    Point point = line.at(along), normal = left_of(line.tangent(along, tangent_reach));
    if (!is_direction(normal)) return std::nullopt;
    HalfWidths sides = measure_sides(boundary, point, normal);
    samples.list.push_back({point, normal, sides, sides.is_centred()});
  }
  return samples;
}

/// At the ends and in junctions a rung that is much wider than the others looks into another stroke.
void distrust_wide_samples(std::vector<ColumnSample>& samples, bool closed,
                           std::span<const JointDisc> discs) {
  std::vector<double> widths;
  for (const ColumnSample& sample : samples)
    if (sample.good) widths.push_back(sample.sides.width());
  if (widths.empty()) return;
  double widest = 1.8 * upper_median(std::move(widths));

  // Walks inwards past bad and too wide samples alike, and stops at the first good one of ordinary
  // width.
  auto distrust_leading = [widest](auto&& from_an_end) {
    for (ColumnSample& sample : from_an_end) {
      if (sample.good && sample.sides.width() <= widest) return;
      sample.good = false;
    }
  };
  if (!closed) {
    distrust_leading(samples);
    distrust_leading(samples | std::views::reverse);
  }
  // Away from the ends width alone isn't enough: a swelling of the stroke stays good unless it
  // lies in a junction's disc.
  for (ColumnSample& sample : samples) {
    auto holds_sample = [&sample](const JointDisc& disc) { return is_in_disc(sample.point, disc); };
    if (sample.good && sample.sides.width() > widest && std::ranges::any_of(discs, holds_sample))
      sample.good = false;
  }
}

/// The outline begins to curve away well before a sample goes bad.
void keep_clear_of_bad_samples(ColumnSamples& samples) {
  std::span<ColumnSample> list = samples.list;
  for (std::size_t i = 0; i < list.size(); ++i) {
    if (!list[i].good) continue;
    // Half the width, counted in samples: a width of 20 at a spacing of 2 asks for 5 good
    // neighbours on either side, fewer where the list ends.
    auto half = to_count<std::size_t>(std::round(0.5 * list[i].sides.width() / samples.spacing));
    std::size_t first = i - std::min(i, half), end = std::min(i + half + 1, list.size());
    list[i].kept = std::ranges::all_of(list.subspan(first, end - first), &ColumnSample::good);
  }
}

}  // namespace

HalfWidths measure_sides(const Boundary& boundary, Point point, Point normal) {
  return {ray_to_boundary(boundary, point, normal), ray_to_boundary(boundary, point, -normal)};
}

std::optional<ColumnSamples> sample_piece(const PreparedCentreline& piece, std::span<const JointDisc> discs,
                                          const Boundary& boundary) {
  std::optional<ColumnSamples> samples = measure_along(piece, boundary);
  if (!samples) return std::nullopt;
  distrust_wide_samples(samples->list, piece.closed, discs);
  keep_clear_of_bad_samples(*samples);
  // `refill_gaps` works outwards from kept samples; with none it would ask for index −1, and `at`
  // would throw.
  if (std::ranges::none_of(samples->list, &ColumnSample::kept)) return std::nullopt;
  return samples;
}

}  // namespace purnel

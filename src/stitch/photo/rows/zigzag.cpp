#include "stitch/photo/rows/zigzag.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "base/error.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr double solid_darkness = 0.9;  // from here on a row is as wide as it gets
constexpr double pull = 0.15;           // the thread draws a zig-zag narrower than it is sewn
constexpr std::size_t most_points = 400'000;

/// From 0 for a bare line of thread to 1 for a row that meets its neighbours.
double coverage(const PhotoSettings& settings, double darkness) {
  const double starkness = settings.contrast / (settings.contrast >= 0 ? 50 : 125) + 1;
  double tone = std::clamp(((darkness - 0.5) * starkness + 0.5) / solid_darkness, 0.0, 1.0);
  if (settings.dark_fabric) tone = 1 - tone;
  return 1 - (settings.gamma == 1 ? 1 - tone : std::pow(1 - tone, settings.gamma));
}

double closest_pitch(const PhotoSettings& settings) {
  return settings.density / 2;
}

}  // namespace

RowStitch row_stitch_at(const RowContext& context, double offset, double position) {
  const PhotoSettings& settings = context.settings;
  const Point point = row_point(context, offset, position);
  const double thread = settings.thread_width, narrowest = settings.min_width;
  const double covered =
      coverage(settings, darkness_at(context.map, point)) * (settings.spacing - thread) + thread;
  const double span = covered - thread + pull;
  if (span >= narrowest) return {point, std::min(span, settings.spacing), closest_pitch(settings)};

  // An open zig-zag covers by its length: so much thread has to lie on each mm of the row.
  const double thread_per_mm = covered / thread;
  const double pitch = narrowest / std::sqrt(std::max(thread_per_mm * thread_per_mm - 1, 1e-9));
  if (length({pitch, narrowest}) >= settings.run_length) return {point, 0, settings.run_length};
  return {point, narrowest, std::max(pitch, closest_pitch(settings))};
}

Polyline sew_row_piece(const RowContext& context, const PhotoRow& piece) {
  Polyline points{row_point(context, piece.offset, piece.start)};
  double phase = 0;  // how much of the way to the next stitch is gone
  double side = 1;
  for (double position = piece.start; position + row_step < piece.end; position += row_step) {
    const double gain = row_step / row_stitch_at(context, piece.offset, position + row_step / 2).pitch;
    if (phase + gain < 1) {
      phase += gain;
      continue;
    }
    const double falls_at = position + (1 - phase) * row_step / gain;
    if (piece.end - falls_at < closest_pitch(context.settings)) break;
    const RowStitch stitch = row_stitch_at(context, piece.offset, falls_at);
    points.push_back(within_rectangle(context, stitch.point + side * stitch.width / 2 * context.across));
    if (stitch.width > 0) side = -side;
    phase = phase + gain - 1;
  }
  points.push_back(row_point(context, piece.offset, piece.end));
  return points;
}

void run_straight_to(const RowContext& context, Polyline& run, Point target) {
  const Point from = run.back();
  if (distance(from, target) < 1e-6) return;
  const std::size_t count = count_pieces(distance(from, target), context.settings.run_length);
  for (std::size_t i = 1; i <= count; ++i) {
    run.push_back(from + (target - from) * (static_cast<double>(i) / static_cast<double>(count)));
  }
}

void check_stitch_limit(std::size_t points) {
  if (points <= most_points) return;
  throw Error("that's over " + std::to_string(most_points) +
              " stitches: sew it smaller, or with its rows further apart");
}

}  // namespace purnel

#include "tracer/outlines/edge_offset.h"

#include <algorithm>
#include <cmath>

namespace purnel {
namespace {

/// In a strip of up to this many pixels the mixed pixels of its two edges can't be told apart.
constexpr int widest_strip = 3;
/// However blurred an edge is, a threshold moves it by no more than if it were this steep.
constexpr double least_steepness = 0.35;

struct Estimate {
  double position = 0;
  /// By how much the luma changes from one pixel to the next there, as a share of the edge's whole contrast.
  double steepness = 1;
};

/// The share of a pixel that the near colour covers.
double coverage(const EdgeLine& line, int position) {
  return 1 - std::clamp(share_along(line.colour(position), line.near_colour(), line.far_colour()), 0.0, 1.0);
}

/// A run of one label that starts at the edge and has the edge's other label on both sides.
struct Strip {
  int start = 0;
  int step = 0;
  int width = 0;
};

/// On the near side for a `step` of −1, on the far side for 1.
std::optional<Strip> strip_run(const EdgeLine& line, int step) {
  int start = step < 0 ? 0 : 1;
  for (int width = 1; width <= widest_strip; ++width) {
    int label = line.label(start + width * step);
    if (label == line.label(start - step)) return Strip{start, step, width};
    if (label != line.label(start)) break;
  }
  return std::nullopt;
}

/// A strip is as wide as all that its colour covers, and its middle is the centroid of that.
std::optional<double> edge_of_strip(const EdgeLine& line, int step) {
  std::optional<Strip> strip = strip_run(line, step);
  if (!strip) return std::nullopt;
  auto covered = [&](int position) {
    return step < 0 ? coverage(line, position) : 1 - coverage(line, position);
  };
  double weight = 0, moment = 0;
  auto add = [&](int position, double share) {
    weight += share;
    moment += (position - 0.5) * share;
  };
  for (int i = -1; i <= strip->width; ++i) add(strip->start + i * step, covered(strip->start + i * step));
  // A blurred strip reaches one pixel further, where it can only be fading.
  auto add_fringe = [&](int beside, int beyond) {
    if (line.label(beyond) == line.label(beside)) add(beyond, std::min(covered(beyond), covered(beside)));
  };
  int past = strip->start + strip->width * step;
  add_fringe(strip->start - step, strip->start - 2 * step);
  add_fringe(past, past + step);
  if (weight <= 1e-6) return std::nullopt;
  return moment / weight - step * weight / 2;
}

/// Between two wide regions: what the near colour covers beyond the side, less what it lacks before it.
Estimate edge_between_regions(const EdgeLine& line) {
  double lacking = 1 - coverage(line, 0);
  double beyond = coverage(line, 1);
  double lacking_further = 0, beyond_further = 0;
  std::optional<double> slope;
  if (line.label(-1) == line.label(0)) {
    lacking_further = std::min(1 - coverage(line, -1), lacking);
    slope = 1 - lacking_further - beyond;
  }
  if (line.label(2) == line.label(1)) {
    beyond_further = std::min(coverage(line, 2), beyond);
    double far_slope = 1 - lacking - beyond_further;
    slope = std::max(slope.value_or(far_slope), far_slope);
  }
  return {beyond + beyond_further - lacking - lacking_further,
          slope ? std::clamp(*slope * *slope, least_steepness, 1.0) : 1};
}

/// Coverage finds the place halfway between ink and paper; the user wants it where the luma is the threshold.
double threshold_shift(const LayerContext& context, const EdgeLine& line, double steepness) {
  double contrast = std::fmax(line.paper_level() - context.luma_levels[1], 1);
  double ink_share = std::clamp((line.paper_level() - context.options.threshold) / contrast, 0.02, 0.98);
  double towards_paper = (0.5 - ink_share) / steepness;
  return line.label(0) == ink_label ? towards_paper : -towards_paper;
}

/// As seen from the near side of an edge.
double edge_estimate(const LayerContext& context, const EdgeLine& line) {
  std::optional<double> of_strip = edge_of_strip(line, -1);
  if (!of_strip) of_strip = edge_of_strip(line, 1);
  Estimate estimate = of_strip ? Estimate{*of_strip} : edge_between_regions(line);
  if (context.options.mode != TraceMode::BlackAndWhite) return estimate.position;
  return estimate.position + threshold_shift(context, line, estimate.steepness);
}

/// The mean offset of those of two parallel sides that part different labels.
double mean_offset(const LayerContext& context, PixelCorner first, PixelCorner second, PixelCorner step) {
  double sum = 0;
  int count = 0;
  for (PixelCorner near : {first, second}) {
    if (label_at(context, near) == label_at(context, near + step)) continue;
    sum += edge_offset(context, EdgeLine(context, near, step));
    ++count;
  }
  return count > 0 ? sum / count : 0;
}

}  // namespace

double edge_offset(const LayerContext& context, const EdgeLine& line) {
  if (!line.is_edge() || line.near_colour() == line.far_colour()) return 0;
  double offset = (edge_estimate(context, line) - edge_estimate(context, line.reversed())) / 2;
  return std::isfinite(offset) ? std::clamp(offset, -0.5, 0.5) : 0;
}

std::optional<Point> junction_point(const LayerContext& context, PixelCorner corner) {
  if (context.options.stacked) return std::nullopt;
  constexpr PixelCorner right = {1, 0}, down = {0, 1};
  PixelCorner upper_left = corner - right - down, upper_right = corner - down, lower_left = corner - right;
  int around[4] = {label_at(context, upper_left), label_at(context, upper_right), label_at(context, corner),
                   label_at(context, lower_left)};
  int edges = 0;
  for (int i = 0; i < 4; ++i) {
    if (around[i] == outside_label) return std::nullopt;
    edges += around[i] != around[(i + 1) % 4];
  }
  if (edges < 3) return std::nullopt;
  return point_of(corner) + Point{mean_offset(context, upper_left, lower_left, right),
                                  mean_offset(context, upper_left, upper_right, down)};
}

}  // namespace purnel

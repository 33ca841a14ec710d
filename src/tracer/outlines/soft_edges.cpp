/*
 * Measures how the colour changes across a pixel side, and judges from the pooled means whether a
 * stretch of boundary is soft. On a line, pixels up to 0 lie on the near side and those from 1 on
 * beyond the edge.
 */
#include "tracer/outlines/soft_edges.h"

#include <cmath>

namespace purnel {
namespace {

/// In levels. The eye sees no edge in less.
constexpr double faint_contrast = 12;

/// The colour of the first pixel, or the mean of both when the second counts too.
RealRgb mean_colour(const EdgeLine& line, int first, int second, bool second_counts) {
  return second_counts ? (line.colour(first) + line.colour(second)) / 2 : line.colour(first);
}

double colour_step(const EdgeLine& line, int from, int to) {
  return std::sqrt(squared_distance(line.colour(from), line.colour(to)));
}

}  // namespace

EdgeStats edge_stats(const LayerContext& context, const EdgeLine& line) {
  if (!line.is_edge() || context.options.mode == TraceMode::BlackAndWhite) return {};
  RealRgb way = line.far_colour() - line.near_colour();
  double squared_way = dot(way, way);
  // Both layers must be two pixels deep here, as the near change is taken from pixels -1 and 2.
  // Otherwise the defaults are returned, whose ratio of 1 counts against a soft edge.
  if (!(squared_way > 0) || line.label(-1) != line.label(0) || line.label(2) != line.label(1)) return {};

  EdgeStats stats;
  bool near_is_wide = line.label(-2) == line.label(0);
  bool far_is_wide = line.label(3) == line.label(1);
  RealRgb change = mean_colour(line, 2, 3, far_is_wide) - mean_colour(line, -1, -2, near_is_wide);
  // Projects the change onto the way between the colours: if they are 100 levels apart and the
  // change is 40 along that way, the ratio is 40 * 100 / 10000 = 0.4 and the contrast 40.
  stats.near_ratio = dot(change, way) / squared_way;
  stats.difference = std::sqrt(dot(change, change));
  stats.contrast = std::sqrt(squared_way) * stats.near_ratio;

  stats.wide_ratio = EdgeStats::absent;
  if (line.has_layer(-3) && line.has_layer(4)) {
    RealRgb wide_change =
        mean_colour(line, 4, 5, line.has_layer(5)) - mean_colour(line, -3, -4, line.has_layer(-4));
    stats.wide_ratio = dot(wide_change, way) / squared_way;
  }

  PresentMean roughness;
  if (near_is_wide) roughness.add(colour_step(line, -2, -1));
  if (far_is_wide) roughness.add(colour_step(line, 2, 3));
  stats.roughness = roughness.value();
  return stats;
}

void SoftEdgeTest::add(const EdgeStats& stats) {
  near_ratio_.add(stats.near_ratio);
  wide_ratio_.add(stats.wide_ratio);
  contrast_.add(stats.contrast);
  difference_.add(stats.difference);
  roughness_.add(stats.roughness);
}

bool SoftEdgeTest::is_soft() const {
  // Every comparison with an absent mean is false.
  double near = near_ratio_.value(), wide = wide_ratio_.value(), contrast = contrast_.value();
  bool changes_in_hue = difference_.value() >= 2 * std::fmax(contrast, faint_contrast);
  // A contrast of 40 asks for a roughness of at least 40 / 32 = 1.25. Without any measured
  // roughness the edge isn't soft.
  bool sides_are_shaded = roughness_.value() > 0 && !(roughness_.value() < contrast / 32);
  // A near ratio of 0.4 asks for a wide ratio of at least 0.5, unless that is absent or the
  // contrast is faint.
  bool change_goes_on = std::isnan(wide) || wide >= 1.25 * near || contrast < faint_contrast;
  return !changes_in_hue && sides_are_shaded && near < soft_near_ratio && change_goes_on;
}

}  // namespace purnel

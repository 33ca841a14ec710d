#include "stitch/satin/sewing/satin_stitches.h"

#include <algorithm>
#include <cmath>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/sewing/long_stitches.h"
#include "stitch/satin/sewing/top_points.h"

namespace purnel {

namespace {

/// The longest stitch of the runs that the top covers.
double longest_run_stitch(const SatinSettings& settings) {
  constexpr double longest = 121;  // what every machine can sew
  if (settings.split_len && *settings.split_len > 0) return *settings.split_len;
  double split = settings.split_past.value_or(0);
  return split > 0 && split < longest ? split : longest;
}

Rung inset(const Rung& rung, double inset) {
  Point inward = rung.b - rung.a;
  Point step = unit(inward) * std::fmin(inset, length(inward) * 0.25);
  return {rung.a + step, rung.b - step};
}

void append_center_walk(const Column& column, const SatinSettings& settings, SatinLayers& layers) {
  for (const Rung& rung : sample_rungs(column, settings.underlay_len))
    layers.underlay_points.push_back(middle(rung));
  layers.at_end = true;
}

/// Along one rail and back along the other: the needle ends where it began.
void append_edge_walk(const Column& column, const SatinSettings& settings, SatinLayers& layers) {
  std::vector<Rung> rungs = sample_rungs(column, settings.underlay_len);
  for (Rung& rung : rungs) rung = inset(rung, settings.underlay_inset);
  Polyline& path = layers.underlay_points;
  if (layers.at_end) {
    for (auto rung = rungs.rbegin(); rung != rungs.rend(); ++rung) path.push_back(rung->a);
    for (const Rung& rung : rungs) path.push_back(rung.b);
  } else {
    for (const Rung& rung : rungs) path.push_back(rung.a);
    for (auto rung = rungs.rbegin(); rung != rungs.rend(); ++rung) path.push_back(rung->b);
  }
}

void append_zigzag(const Column& column, const SatinSettings& settings, SatinLayers& layers) {
  constexpr double spacing = 30;
  std::vector<Rung> rungs = sample_rungs(column, spacing);
  Polyline zigzag;
  for (std::size_t i = 0; i < rungs.size(); ++i) {
    Rung rung = inset(rungs[i], settings.underlay_inset);
    zigzag.push_back(i % 2 == 0 ? rung.a : rung.b);
  }
  if (layers.at_end) std::reverse(zigzag.begin(), zigzag.end());
  layers.underlay_points.insert(layers.underlay_points.end(), zigzag.begin(), zigzag.end());
  layers.at_end = !layers.at_end;
}

Polyline top_stitches_with(SatinLayers& layers, const Column& column, const SatinSettings& settings,
                           const ColumnEnds& ends) {
  apply_column_ends(layers.top, column, settings.pull, ends);
  apply_column_ends(layers.reference, column, settings.pull, ends);
  return satin_top_stitches(layers.top, layers.reference, settings, layers.at_end);
}

/// Both lists in one, with stitches in between that are no longer than an underlay's.
Polyline satin_travel(Polyline underlay_points, const Polyline& top_stitches, const SatinSettings& settings) {
  Polyline path = std::move(underlay_points);
  path.reserve(path.size() + top_stitches.size());
  if (!path.empty() && !top_stitches.empty()) {
    Point from = path.back(), way = top_stitches.front() - from;
    std::size_t count = step_count(length(way), longest_run_stitch(settings));
    for (std::size_t i = 1; i < count; ++i)
      path.push_back(from + static_cast<double>(i) / static_cast<double>(count) * way);
  }
  path.insert(path.end(), top_stitches.begin(), top_stitches.end());
  return path;
}

}  // namespace

double top_spacing(const SatinSettings& settings) {
  return settings.style == StitchStyle::Zz && !settings.split_len ? settings.spacing * 3 : settings.spacing;
}

SatinLayers satin_layers(const Column& column, const SatinSettings& settings) {
  SatinLayers layers;
  if (settings.underlay & satin_underlay::center) append_center_walk(column, settings, layers);
  if (settings.underlay & satin_underlay::edge) append_edge_walk(column, settings, layers);
  if (settings.underlay & satin_underlay::zigzag) append_zigzag(column, settings, layers);
  layers.underlay_points = split_long_stitches(layers.underlay_points, longest_run_stitch(settings));

  double spacing = top_spacing(settings);
  if (settings.split_len)
    layers.top = alternating_points(column, spacing, settings, &layers.reference);
  else if (settings.even)
    layers.top = alternating_points(column, spacing, settings);
  else
    layers.top = paired_points(column, spacing, settings);
  return layers;
}

Polyline satin_top_stitches(const Polyline& top, const Polyline& reference, const SatinSettings& settings,
                            bool reverse) {
  Polyline stitches;
  if (settings.split_len)
    stitches = cut_on_grid(top, reference, *settings.split_len);
  else if (settings.style == StitchStyle::SStitch)
    stitches = bend_stitches(top);
  else if (settings.style == StitchStyle::Plain && settings.split_past)
    stitches = split_long_stitches(top, *settings.split_past);
  else
    stitches = top;
  if (reverse) std::reverse(stitches.begin(), stitches.end());
  return stitches;
}

Polyline satin_column(const Column& column, const SatinSettings& settings, const ColumnEnds& ends) {
  SatinLayers layers = satin_layers(column, settings);
  Polyline top = top_stitches_with(layers, column, settings, ends);
  return satin_travel(std::move(layers.underlay_points), top, settings);
}

SatinParts satin_column_parts(const Column& column, const SatinSettings& settings, const ColumnEnds& ends) {
  SatinLayers layers = satin_layers(column, settings);
  Polyline top = satin_top_stitches(layers.top, layers.reference, settings, layers.at_end);
  SatinParts parts;
  parts.plain = satin_travel(layers.underlay_points, top, settings);
  parts.top_start = parts.plain.size() - top.size();
  if (ends.start || ends.end) {
    Polyline top_with_ends = top_stitches_with(layers, column, settings, ends);
    parts.with_ends = satin_travel(std::move(layers.underlay_points), top_with_ends, settings);
  }
  return parts;
}

}  // namespace purnel

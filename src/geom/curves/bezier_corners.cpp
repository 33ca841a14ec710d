/*
 * Rounds a path one subpath at a time: `round_corners` does the geometry, and `bezier_rules` tells
 * it how to measure. A side's length and the parameter at a given length come from the same table
 * of chords, so the two agree. The radii are first fitted to the nodes, with 0 for smooth ones.
 */
#include "geom/curves/bezier_corners.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "geom/curves/corner_rounding.h"

namespace purnel {
namespace {

constexpr std::size_t chords = 128;

/// The length up to the end of each chord.
std::array<double, chords + 1> cubic_length_table(const FitCubic& cubic) {
  std::array<double, chords + 1> table{};
  Point last = cubic.start;
  for (std::size_t k = 1; k <= chords; ++k) {
    const Point next = k < chords ? cubic.at(static_cast<double>(k) / chords) : cubic.end;
    table[k] = table[k - 1] + distance(last, next);
    last = next;
  }
  return table;
}

double cubic_length(const FitCubic& cubic) {
  return cubic_length_table(cubic).back();
}

double parameter_at_length(const FitCubic& cubic, double along) {
  const auto table = cubic_length_table(cubic);
  // The search leaves out the first and last entries, so `after` is at least 1 and a length beyond
  // the end stays on the last chord. With 2 and 5 in entries 1 and 2, a length of 3 gives (1 +
  // 1/3) / 128.
  const auto after = std::lower_bound(table.begin() + 1, table.end() - 1, along);
  const double before = *(after - 1);
  const double share = before < *after ? std::clamp((along - before) / (*after - before), 0.0, 1.0) : 0;
  return (static_cast<double>(after - table.begin() - 1) + share) / chords;
}

constexpr CornerRules bezier_rules = {
    .length_of = cubic_length,
    .parameter_at = parameter_at_length,
    .stays_straight =
        [](const FitCubic& side) { return side.control1 == side.start && side.control2 == side.end; },
    .quarter_handle = 0.5522847498};

}  // namespace

bool is_smooth_node(const BezierNode& node) {
  const Point in = node.h_in - node.point, out = node.h_out - node.point;
  // A handle of no length has no direction, and the division below would fail.
  if (length(in) < 1e-9 || length(out) < 1e-9) return false;
  return std::abs(cross(in, out)) / (length(in) * length(out)) < 0.001 && dot(in, out) < 0;
}

BezierPath round_bezier_corners(const BezierPath& path, const CornerRadii& radii) {
  BezierPath rounded;
  for (std::size_t i = 0; i < path.size(); ++i) {
    std::vector<double> wanted = i < radii.size() ? radii[i] : std::vector<double>{};
    // `round_corners` reads a radius for every node: a short list is filled up with 0, a long one
    // cut.
    wanted.resize(path[i].nodes.size());
    for (std::size_t k = 0; k < wanted.size(); ++k) {
      if (is_smooth_node(path[i].nodes[k])) wanted[k] = 0;
    }
    rounded.push_back(round_corners(path[i], wanted, bezier_rules).subpath);
  }
  return rounded;
}

}  // namespace purnel

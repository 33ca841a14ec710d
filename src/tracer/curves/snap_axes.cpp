#include "tracer/curves/snap_axes.h"

#include <cmath>
#include <vector>

namespace purnel {
namespace {

/// About the tangent of 2.5°.
constexpr double most_slope = 0.0437;
// In pixels.
constexpr double least_length = 2;
constexpr double most_move = 1.6;

/// Moves the point before segment `index` (after the last one, for the chain's size) with the controls beside
/// it.
void move_segment_point(CubicChain& chain, bool closed, std::size_t index, Point to) {
  Point shift = to - (index < chain.size() ? chain[index].start : chain.back().end);
  if (index < chain.size()) {
    chain[index].start = to;
    chain[index].control1 += shift;
  }
  if (index > 0 || closed) {
    FitCubic& before = index > 0 ? chain[index - 1] : chain.back();
    before.end = to;
    before.control2 += shift;
  }
}

void snap_segment(CubicChain& chain, std::size_t index, bool closed, bool keep_ends) {
  std::size_t next = closed ? (index + 1) % chain.size() : index + 1;
  bool start_is_fixed = keep_ends && !closed && index == 0;
  bool end_is_fixed = keep_ends && next == chain.size();
  Point start = chain[index].start;
  Point end = next < chain.size() ? chain[next].start : chain.back().end;
  Point way = end - start;
  if (length(way) < least_length || (start_is_fixed && end_is_fixed)) return;

  bool is_level = std::abs(way.y) <= most_slope * std::abs(way.x);
  bool is_upright = std::abs(way.x) <= most_slope * std::abs(way.y);
  if (!is_level && !is_upright) return;
  double& at_start = is_level ? start.y : start.x;
  double& at_end = is_level ? end.y : end.x;
  double target = start_is_fixed ? at_start : end_is_fixed ? at_end : (at_start + at_end) / 2;
  if (std::fmax(std::abs(at_start - target), std::abs(at_end - target)) > most_move) return;

  at_start = at_end = target;
  if (!start_is_fixed) move_segment_point(chain, closed, index, start);
  if (!end_is_fixed) move_segment_point(chain, closed, next, end);
}

}  // namespace

void snap_axis_segments(CubicChain& chain, bool closed, bool keep_ends) {
  std::vector<std::size_t> straight;
  for (std::size_t i = 0; i < chain.size(); ++i) {
    if (is_straight(chain[i])) straight.push_back(i);
  }
  for (std::size_t i : straight) snap_segment(chain, i, closed, keep_ends);
  for (std::size_t i : straight) chain[i] = FitCubic::straight(chain[i].start, chain[i].end);
}

}  // namespace purnel

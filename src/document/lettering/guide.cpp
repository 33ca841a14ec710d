/*
 * Works out the path that letters on a guide follow. The guide is reversed if the lettering is
 * flipped, then measured, and the stretch from `offset` to `end` is cut out of it. Places are
 * shares of the length from 0 to 1, taken after the reversal; on a closed path an end beyond 1
 * means that the stretch runs on over the start.
 */
#include "document/lettering/guide.h"

#include <algorithm>
#include <cmath>

namespace purnel {

namespace {

/// The share of a closed path that lies ahead between two places on it; all of it when they are one.
double span_around(double from, double to) {
  constexpr double same_place = 1e-6;
  // fmod keeps the sign, so going from 0.8 to 0.3 gives −0.5 and, with 1 added, 0.5. From 0.25 to
  // 0.25 gives 0, which stands for the whole way round; the tolerance catches rounding on either
  // side of that.
  double span = std::fmod(to - from, 1.0);
  if (span < 0) span += 1;
  return span > 1 - same_place || span < same_place ? 1 : span;
}

}  // namespace

BezierPath reverse_subpaths(BezierPath path) {
  for (BezierSubpath& subpath : path) {
    std::ranges::reverse(subpath.nodes);
    // What led into a node now leads out of it, so the handles have to change places along with
    // the order.
    for (BezierNode& node : subpath.nodes) std::swap(node.h_in, node.h_out);
  }
  return path;
}

BezierPath followed_guide(const Lettering& lettering) {
  BezierPath guide = lettering.path.value_or(BezierPath{});
  return lettering.flip ? reverse_subpaths(std::move(guide)) : guide;
}

std::optional<MeasuredPath> measured_guide_path(const Lettering& lettering) {
  BezierPath guide = followed_guide(lettering);
  return guide.size() == 1 ? MeasuredPath::create(guide.front()) : std::nullopt;
}

std::optional<BezierSubpath> guide_section(const MeasuredPath& path, double from, double to) {
  if (!std::isfinite(from) || !std::isfinite(to)) return std::nullopt;
  std::vector<CubicSegment> pieces;
  path.extract(from, std::min(to, 1.0), pieces);
  // From 0.8 to 1.3 takes 0.8 to 1 and then 0 to 0.3, in that order, so that the pieces join up at
  // the start. On an open path the part beyond 1 is dropped.
  if (to > 1 && path.closed()) path.extract(0, to - 1, pieces);
  if (pieces.empty()) return std::nullopt;
  return subpath_along(pieces);
}

std::optional<BezierSubpath> used_guide_section(const Lettering& lettering) {
  std::optional<MeasuredPath> path = lettering.end ? measured_guide_path(lettering) : std::nullopt;
  if (!path) return std::nullopt;
  double from = std::clamp(lettering.offset, 0.0, 1.0);
  // On an open guide an end before the offset is raised to the offset, which leaves a stretch of
  // no length.
  double to =
      path->closed() ? from + span_around(from, *lettering.end) : std::clamp(*lettering.end, from, 1.0);
  return guide_section(*path, from, to);
}

}  // namespace purnel

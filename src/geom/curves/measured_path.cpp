/*
 * Measures a subpath once, so that a share of its length can be turned into a segment and a curve
 * parameter by two binary searches. Creation fills one table of running lengths for each segment
 * it keeps; segments and tables share their indices, and each table goes on from the total of the
 * one before. Extraction locates both ends of a stretch and cuts the segments between them.
 */
#include "geom/curves/measured_path.h"

#include <algorithm>
#include <cmath>

namespace purnel {

namespace {

constexpr double nothing = 1e-9;

/// The two parts of a cubic, before and after `t`.
std::pair<CubicSegment, CubicSegment> split_cubic(const CubicSegment& cubic, double t) {
  // De Casteljau's construction: repeated interpolation at `t` gives the controls of both parts,
  // which share the point `cut`.
  auto between = [t](Point from, Point to) { return from + (to - from) * t; };
  Point first = between(cubic.start, cubic.control1);
  Point second = between(cubic.control1, cubic.control2);
  Point third = between(cubic.control2, cubic.end);
  Point before = between(first, second);
  Point after = between(second, third);
  Point cut = between(before, after);
  return {{cubic.start, first, before, cut}, {cut, after, third, cubic.end}};
}

}  // namespace

CubicSegment segment_from(const BezierSubpath& subpath, std::size_t node) {
  const BezierNode& from = subpath.nodes[node % subpath.nodes.size()];
  const BezierNode& to = subpath.nodes[(node + 1) % subpath.nodes.size()];
  return {from.point, from.h_out, to.h_in, to.point};
}

BezierSubpath subpath_along(const std::vector<CubicSegment>& cubics) {
  BezierSubpath subpath;
  for (const CubicSegment& cubic : cubics) {
    if (subpath.nodes.empty()) subpath.nodes.push_back({cubic.start, cubic.start, cubic.start});
    // The last node so far gets its outgoing handle only now; on the final node it stays on the
    // point. A cubic's start is read for the first one alone, so each must begin where the last
    // ended.
    subpath.nodes.back().h_out = cubic.control1;
    subpath.nodes.push_back({cubic.end, cubic.control2, cubic.end});
  }
  return subpath;
}

CubicSegment cubic_subsegment(const CubicSegment& cubic, double t0, double t1) {
  if (t1 <= nothing) return {cubic.start, cubic.start, cubic.start, cubic.start};
  // Cutting the tail first means that `t0` must be rescaled to the head: 0.25 to 0.5 becomes the
  // second half of the first half. The check above keeps `t1` from being 0 here.
  CubicSegment head = split_cubic(cubic, std::min(t1, 1.0)).first;
  return split_cubic(head, std::clamp(t0 / t1, 0.0, 1.0)).second;
}

std::optional<MeasuredPath> MeasuredPath::create(const BezierSubpath& subpath) {
  MeasuredPath path;
  path.closed_ = subpath.closed;
  double total = 0;
  for (auto [start, end] : segment_pairs(subpath)) {
    CubicSegment cubic = segment_from(subpath, start);
    Table table{total};
    Point last = cubic.start;
    for (std::size_t k = 1; k <= chords; ++k) {
      Point next = cubic.at(static_cast<double>(k) / chords);
      table[k] = table[k - 1] + distance(last, next);
      last = next;
    }
    // Rounding alone would give a length to a segment that is one point.
    bool is_point = cubic == CubicSegment{cubic.start, cubic.start, cubic.start, cubic.start};
    // Written as a negation so that a NaN length is dropped too.
    if (is_point || !(table.back() > total)) continue;
    total = table.back();
    path.segments_.push_back(cubic);
    path.tables_.push_back(table);
  }
  // A path that passes has at least one table, which total() and locate() rely on.
  if (!std::isfinite(total) || total <= nothing) return std::nullopt;
  return path;
}

std::pair<std::size_t, double> MeasuredPath::locate(double fraction) const {
  double along = std::clamp(fraction, 0.0, 1.0) * total();
  // The last table is left out of the search and so is the answer when no earlier one reaches far
  // enough. The strict comparison gives a shared end to the earlier segment.
  auto table = std::partition_point(tables_.begin(), tables_.end() - 1,
                                    [along](const Table& each) { return each.back() < along; });
  auto after = std::upper_bound(table->begin() + 1, table->end() - 1, along);
  double before = *(after - 1);
  // Halfway between entries 8 and 9 the chord is 8 and the share 0.5, so the parameter is 8.5 /
  // 32. A chord without length gives share 0.
  double share = before < *after ? std::clamp((along - before) / (*after - before), 0.0, 1.0) : 0;
  auto chord = static_cast<double>(after - table->begin() - 1);
  return {static_cast<std::size_t>(table - tables_.begin()), (chord + share) / chords};
}

void MeasuredPath::extract(double from, double to, std::vector<CubicSegment>& pieces) const {
  if (to - from <= nothing) return;
  auto [first, first_t] = locate(from);
  auto [last, last_t] = locate(to);
  for (std::size_t i = first; i <= last; ++i) {
    double t0 = i == first ? first_t : 0;
    double t1 = i == last ? last_t : 1;
    // A stretch that starts where a segment ends has `t0` at 1 there, and would otherwise add an
    // empty piece.
    if (t1 - t0 > nothing) pieces.push_back(cubic_subsegment(segments_.at(i), t0, t1));
  }
}

}  // namespace purnel

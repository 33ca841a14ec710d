/*
 * Measures a Bézier subpath by chords, so that a fraction of its length can be turned into a place
 * on one of its cubics, and a stretch between two fractions cut out. Cubics and length tables are
 * stored in step, one table to a cubic, with lengths counted from the start of the path.
 * Extraction looks up both ends in the tables and cuts the cubics at the parameters found.
 */
#include "geom/measured_path.h"

#include <algorithm>
#include <cmath>

namespace purnel {

namespace {

constexpr double nothing = 1e-9;

/// The two parts of a cubic, before and after `t`.
std::pair<CubicSegment, CubicSegment> split_cubic(const CubicSegment& cubic, double t) {
  auto between = [t](Point from, Point to) { return from + (to - from) * t; };
  Point first = between(cubic[0], cubic[1]);
  Point second = between(cubic[1], cubic[2]);
  Point third = between(cubic[2], cubic[3]);
  Point before = between(first, second);
  Point after = between(second, third);
  Point cut = between(before, after);
  return {{cubic[0], first, before, cut}, {cut, after, third, cubic[3]}};
}

}  // namespace

Point cubic_at(const CubicSegment& cubic, double t) {
  double s = 1 - t;
  return cubic[0] * (s * s * s) + cubic[1] * (3 * s * s * t) + cubic[2] * (3 * s * t * t) +
         cubic[3] * (t * t * t);
}

CubicSegment cubic_subsegment(const CubicSegment& cubic, double t0, double t1) {
  if (t1 <= nothing) return {cubic[0], cubic[0], cubic[0], cubic[0]};
  CubicSegment head = split_cubic(cubic, std::min(t1, 1.0)).first;
  // The head covers 0 to t1 with a parameter of its own from 0 to 1, so t0 is rescaled: for 0.25
  // to 0.5 the second cut falls at 0.5.
  return split_cubic(head, std::clamp(t0 / t1, 0.0, 1.0)).second;
}

std::optional<MeasuredPath> MeasuredPath::create(const BezierSubpath& subpath) {
  MeasuredPath path;
  path.closed_ = subpath.closed;
  double total = 0;
  for (auto [start, end] : segment_pairs(subpath)) {
    const BezierNode& from = subpath.nodes[start];
    const BezierNode& to = subpath.nodes[end];
    CubicSegment cubic{from.point, from.h_out, to.h_in, to.point};
    Table table{total};
    Point last = from.point;
    for (std::size_t k = 1; k <= chords; ++k) {
      Point next = cubic_at(cubic, static_cast<double>(k) / chords);
      table[k] = table[k - 1] + distance(last, next);
      last = next;
    }
    // Rounding alone would give a length to a segment that is one point.
    bool is_point = std::count(cubic.begin(), cubic.end(), from.point) == 4;
    // The negated comparison also skips a segment whose length is NaN, and the total stays as it
    // was.
    if (is_point || !(table.back() > total)) continue;
    total = table.back();
    path.segments_.push_back(cubic);
    path.tables_.push_back(table);
  }
  if (!std::isfinite(total) || total <= nothing) return std::nullopt;
  return path;
}

std::pair<std::size_t, double> MeasuredPath::locate(double fraction) const {
  double along = std::clamp(fraction, 0.0, 1.0) * total();
  // The last table is left out of the search and is the answer when all before it end too early,
  // so there is always a table to read.
  auto table = std::partition_point(tables_.begin(), tables_.end() - 1,
                                    [along](const Table& each) { return each.back() < along; });
  // In a table beginning 10, 12, 16 a length of 13 finds the 16: the share is 1 / 4, and t is 1.25
  // / chords.
  auto after = std::upper_bound(table->begin() + 1, table->end() - 1, along);
  double before = *(after - 1);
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
    // A start on a joint can be found at the very end of the earlier segment, which then adds no
    // piece.
    if (t1 - t0 > nothing) pieces.push_back(cubic_subsegment(segments_.at(i), t0, t1));
  }
}

}  // namespace purnel

#include "stitch/satin/skeleton/overlap/piece_column.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

#include "stitch/satin/skeleton/overlap/gaps.h"

namespace purnel {

namespace {

/// A sample, measured or made up, held against the outline as it really is there.
struct CheckedSample {
  ColumnSample sample;
  HalfWidths measured;
  bool in_end_zone = false;  // inside the column that this one ends in
  bool dropped = false;
};

bool is_within_reach(double measured, double expected) {
  return std::isfinite(measured) && measured <= 1.25 * expected + 1;
}

/// A column goes on into another one as long as it has the outline to lean on: not where that is far away on
/// both sides, and not into a stroke that begins beyond the other column. `from_the_end` runs inwards.
void mark_end_zone(auto&& from_the_end, const StraightEnd& end) {
  auto is_beyond = [&end](const CheckedSample& at) {
    return dot(at.sample.point - end.point, end.outward) > 0;
  };
  bool dropped = false, has_narrowed = false;
  for (auto at = std::ranges::find_if_not(from_the_end, is_beyond); at != from_the_end.begin();) {
    --at;
    HalfWidths expected = at->sample.sides, measured = at->measured;
    bool is_wide = measured.is_centred() && measured.width() >= 0.75 * expected.width();
    bool has_side =
        is_within_reach(measured.left, expected.left) || is_within_reach(measured.right, expected.right);
    dropped = dropped || (is_wide && has_narrowed) || !has_side;
    has_narrowed = has_narrowed || !is_wide;
    at->in_end_zone = true;
    at->dropped = at->dropped || dropped;
  }
}

/// As measured, at most. Only a sample that was made up keeps its own width, and not in the end zone nor
/// where no other column covers the end.
HalfWidths half_widths_of(const CheckedSample& checked) {
  HalfWidths own = checked.sample.sides;
  if (!checked.in_end_zone && !checked.sample.kept && !checked.sample.carried) return own;
  return {std::fmin(own.left, checked.measured.left), std::fmin(own.right, checked.measured.right)};
}

struct SampledRung {
  Rung rung;
  bool is_sync = true;
};

std::optional<SampledRung> rung_of(const CheckedSample& checked, const Boundary& boundary) {
  constexpr double least_width = 0.5, noticeably = 0.5;
  const ColumnSample& sample = checked.sample;
  if (checked.dropped || (!sample.kept && !boundary.probe().contains(sample.point))) return std::nullopt;
  HalfWidths sides = half_widths_of(checked);
  Rung rung{sample.point + sides.left * sample.normal, sample.point - sides.right * sample.normal};
  if (!is_finite(rung.a) || !is_finite(rung.b) || sides.width() < least_width) return std::nullopt;
  // Where the outline cuts an end off aslant, the stitches are free to follow it.
  bool is_trimmed =
      sides.left < sample.sides.left - noticeably || sides.right < sample.sides.right - noticeably;
  return SampledRung{rung, !(sample.carried && is_trimmed)};
}

Column column_through(std::span<const SampledRung> rungs, bool closed) {
  Column column{{rungs[0].rung.a}, {rungs[0].rung.b}, {}, closed};
  SyncPair along;
  for (std::size_t i = 1; i < rungs.size(); ++i) {
    along.along_a += distance(column.rail_a.back(), rungs[i].rung.a);
    along.along_b += distance(column.rail_b.back(), rungs[i].rung.b);
    column.rail_a.push_back(rungs[i].rung.a);
    column.rail_b.push_back(rungs[i].rung.b);
    if (i + 1 < rungs.size() ? rungs[i].is_sync : closed) column.syncs.push_back(along);
  }
  if (closed) {
    column.rail_a.push_back(rungs[0].rung.a);
    column.rail_b.push_back(rungs[0].rung.b);
  }
  return column;
}

}  // namespace

std::optional<Column> piece_column(const Boundary& boundary, std::span<const ChordCut> cuts,
                                   const BranchCentreline& piece) {
  std::optional<PreparedCentreline> prepared = prepare_piece(boundary, cuts, piece);
  std::optional<ColumnSamples> samples =
      prepared ? sample_piece(*prepared, piece.discs, boundary) : std::nullopt;
  if (!samples) return std::nullopt;

  bool is_open = !prepared->closed;
  std::vector<CheckedSample> checked;
  for (const ColumnSample& sample :
       refill_gaps(*samples, is_open && is_free_end(piece.start), is_open && is_free_end(piece.end)))
    checked.push_back(
        {sample, sample.kept ? sample.sides : measure_sides(boundary, sample.point, sample.normal)});
  if (prepared->straight_start) mark_end_zone(checked, *prepared->straight_start);
  if (prepared->straight_end) mark_end_zone(checked | std::views::reverse, *prepared->straight_end);

  std::vector<SampledRung> rungs;
  for (const CheckedSample& sample : checked)
    if (std::optional<SampledRung> rung = rung_of(sample, boundary)) rungs.push_back(*rung);
  if (rungs.size() < 2) return std::nullopt;
  return column_through(rungs, prepared->closed);
}

}  // namespace purnel

#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/budget.h"
#include "design/stitched_design.h"
#include "design/travel/nearby/segment_cells.h"
#include "geom/segment.h"

namespace purnel {

/// Stitches that go on in one direction. Needle points are numbered through the whole design, in sewing
/// order.
struct StitchSegment : Segment {
  std::uint32_t first = 0;
  std::uint32_t last = 0;
  Rgb colour;
};

/// The thread of one connection, and the numbers of its first and last needle point.
struct Travel {
  std::span<const Point> points;
  std::uint32_t first = 0;
  std::uint32_t last = 0;
  Rgb colour;
};

/// A stretch of the sewing, by the numbers of its needle points. It holds the segments that lie wholly in it.
struct SewingTime {
  std::uint32_t from = 0;
  std::uint32_t to = UINT32_MAX;
};

inline SewingTime before(const Travel& travel) {
  return {.to = travel.first};
}
inline SewingTime after(const Travel& travel) {
  return {.from = travel.last};
}

/// Answers which stitches of a design lie near a place, and when they are sewn. The design must outlive it.
/// The indexes of `design/travel/nearby/` know neither times nor colours. Questions are paid for from the
/// budget.
class StitchGrid {
 public:
  explicit StitchGrid(const StitchedDesign& design);

  /// None for a connection that names no stitches of the design.
  std::optional<Travel> travel(const Connection& connection) const;

  /// Calls `visit(segment)` for those of that time within `reach` of the point, for some more than once,
  /// until it gives true. Tells whether it did.
  template <class Visit>
  bool any_near(Point point, double reach, SewingTime time, const Visit& visit) const {
    bool found = false;
    double looked_at = 0;
    cells_.around(point, reach, [&](std::size_t cell) {
      if (found) return;
      found = std::ranges::any_of(in_cell(cell, time), [&](std::uint32_t i) {
        ++looked_at;
        return is_near(segments_[i], point, reach) && visit(segments_[i]);
      });
    });
    spend(looked_at);
    return found;
  }

  bool any_near(Point point, double reach, SewingTime time) const {
    return any_near(point, reach, time, [](const StitchSegment&) { return true; });
  }

  /// The segments of that time that may cross a stitch, in sewing order.
  std::vector<const StitchSegment*> beside(const Segment& stitch, SewingTime time) const;

 private:
  void number_segments();
  void file_segments();
  static bool is_near(const Segment& segment, Point point, double reach);
  std::span<const std::uint32_t> in_cell(std::size_t cell, SewingTime time) const;

  const StitchedDesign& design_;
  std::vector<StitchSegment> segments_;
  std::vector<std::vector<std::uint32_t>> run_starts_;  // by block and run
  SegmentCells cells_;
  std::vector<std::uint32_t> cell_starts_;  // in `filed_`, and the end of the last cell
  std::vector<std::uint32_t> filed_;
};

}  // namespace purnel

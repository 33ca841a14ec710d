#pragma once

#include <vector>

#include "stitch/fill/motif_crossings.h"
#include "stitch/fill/row_blocks.h"

namespace purnel {

/// Turns blocks into needle positions.
///
/// The needle points of a row lie on a grid that moves on by a part of the stitch length from row to row,
/// so that they don't line up into a groove.
class RowStitcher {
 public:
  RowStitcher(const FillSettings& settings, const MotifCrossings& motif);

  /// One run, in the row frame.
  Polyline stitch_block(const RowBlock& block);

 private:
  /// A segment in the direction in which it is sewn.
  struct Pass {
    const RowSegment& segment;
    bool forward;
    double from() const { return forward ? segment.x_start : segment.x_end; }
    double to() const { return forward ? segment.x_end : segment.x_start; }
    double sign() const { return to() >= from() ? 1 : -1; }
  };

  std::size_t expected_size(const RowBlock& block) const;
  void find_inner_points(const RowSegment& segment);
  void merge_motif(const RowSegment& segment, double low, double high);
  void turn_into(const Pass& pass);
  void turn_short(const Pass& pass);
  void pass_rows_between(const RowBlock& block, std::size_t from, std::size_t to, bool forward);
  void stitch_to(Point to);

  const FillSettings& settings_;
  const MotifCrossings& motif_;
  std::size_t step_;
  double margin_;              // kept free of inner points at both ends of a segment
  std::vector<double> inner_;  // the points between the ends of the segment at hand, rising
  Polyline run_;
};

}  // namespace purnel

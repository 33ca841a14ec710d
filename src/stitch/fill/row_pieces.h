#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// Turns the design so that its rows lie level: x runs along them and y across.
class RowFrame {
 public:
  RowFrame(double angle, Point origin);
  Point to_rows(Point p) const;
  Point to_design(Point p) const;

 private:
  double cos_, sin_;
  Point origin_;
};

/// What the shape leaves of a row: one stretch between two of its edges. All in the row frame.
struct RowSegment {
  std::int64_t row = 0;
  double y = 0;
  double x_start = 0;  // where it is sewn from and to, inset and pull included
  double x_end = 0;
  double core_start = 0;  // without the pull
  double core_end = 0;
  bool detour = false;  // a straight stitch from the segment before it would leave the shape
};

/// The rows of a fill, cut by its shape, and the question that decides how they hang together: whether
/// the needle may turn from one straight into the next.
class RowPieces {
 public:
  RowPieces(std::span<const Ring> rings, FillRule rule, const FillSettings& settings);

  /// In rising order; rows without a segment count too.
  std::size_t row_count() const { return row_starts_.size() - 1; }
  std::span<const RowSegment> row(std::size_t i) const;

  /// How much of the rows' length lies in stretches that are too short for a stitch.
  double bare_share() const { return length_ > 0 ? bare_length_ / length_ : 0; }

  /// Whether a straight stitch between segments of two neighbouring rows stays inside, at their ends or
  /// at their starts.
  bool link_inside(const RowSegment& a, const RowSegment& b, bool at_end) const;

 private:
  /// A ring's edge, from its lower to its upper end: it crosses the rows with low <= y < high.
  struct RowEdge {
    double low, high;
    double x_at_low, slope;
    int winding;  // 1 when the ring runs towards larger y here
    double x_at(double y) const { return (y - low) * slope + x_at_low; }
  };
  struct Crossing {
    double x;
    int winding;
    std::uint32_t edge;
  };

  void collect_edges(std::span<const Ring> rings);
  std::vector<double> place_rows();
  std::vector<double> place_faded_rows(double low, double high) const;
  void cut_rows(const std::vector<double>& rows);
  void keep_borders(std::vector<Crossing>& crossings) const;
  bool is_seam(const Crossing& out, const Crossing& in) const;
  void add_segments(std::int64_t row, double y, std::span<const Crossing> borders);
  bool holds(std::size_t band, Point point) const;

  const FillSettings& settings_;
  RowFrame frame_;
  FillRule rule_;
  std::int64_t first_row_ = 0;
  std::vector<RowEdge> edges_;  // by rising `low`
  std::vector<RowSegment> segments_;
  std::vector<std::size_t> row_starts_ = {0};
  double length_ = 0;  // of all stretches that the shape leaves of its rows
  double bare_length_ = 0;

  // The edges that may cross the band between each row and the next one.
  std::vector<std::uint32_t> band_edges_;
  std::vector<std::size_t> band_starts_ = {0};
};

}  // namespace purnel

#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/column/column.h"

// Where the rungs of a column lie. Between two sync pairs both rails are walked in proportion to their
// lengths there, and a place on the column is told by one of two parameters:
//
// - the mean parameter grows with the mean of both rails' steps: it measures the column along its centre;
// - the max parameter grows with the longer of the two steps: even steps on it never leave a gap on the
//   outer side of a bend, so it is the one to sew by.

namespace purnel {

/// A rail with the arc length of each of its points. Borrows the points.
struct RailTable {
  std::vector<double> lengths;
  std::span<const Point> points;

  double total() const { return lengths.empty() ? 0 : lengths.back(); }
};

RailTable rail_table(std::span<const Point> rail);

/// The point at arc length `s`, or the nearer end when the rail doesn't reach there. The rail has points.
Point point_at_length(const RailTable& table, double s);

/// A column prepared for walking along it. Borrows the rails' points.
struct ColumnParam {
  RailTable table_a;
  RailTable table_b;
  std::vector<SyncPair> anchors;  // the sync pairs that rise on both rails, between the two implied ends
  std::vector<double> mean;       // the mean parameter of each anchor
  std::vector<double> max;        // the max parameter of each anchor
  bool closed = false;

  double mean_total() const { return mean.back(); }
  double max_total() const { return max.back(); }
};

/// None when a rail has fewer than 2 points.
std::optional<ColumnParam> column_param(const Column& column);

/// The arc lengths on both rails that lie on the rung at mean parameter `u`. Ring columns go round, others
/// stop at their ends.
SyncPair lengths_at(const ColumnParam& param, double u);

/// Reads rungs off a column. Quickest in order along the column, since it looks first where it was last.
class RungReader {
 public:
  /// `param` has to outlive the reader.
  explicit RungReader(const ColumnParam& param) : param_(param) {}

  SyncPair lengths_at(double u);
  double mean_from_max(double m);  // goes on with slope 1 beyond both ends
  Rung between(SyncPair lengths);
  Rung at(double u) { return between(lengths_at(u)); }

 private:
  const ColumnParam& param_;
  std::size_t in_mean_ = 1, in_max_ = 1, in_a_ = 1, in_b_ = 1;
};

/// The rung that joins the rails' last points.
Rung end_rung(const ColumnParam& param);

/// Into how many steps of at most `spacing` a length is cut: at least 1, and no more than a column can
/// sensibly have.
std::size_t step_count(double length, double spacing);

/// Rungs at even steps of at most `spacing` along the column's centre, both ends included. Empty for
/// something that isn't a column.
std::vector<Rung> sample_rungs(const Column& column, double spacing);

/// Rungs to sew on: even steps of at most `spacing` on the longer rail. With a lean (in radians) every rung
/// is turned clockwise, whichever rail is called a and from whichever end the column is sewn.
std::vector<Rung> sample_leaned_rungs(const Column& column, double spacing, double lean);

/// The length of the middle one when they are sorted by length, the longer of two; 0 without rungs.
double median_width(std::span<const Rung> rungs);

/// 0 without rungs.
double mean_width(std::span<const Rung> rungs);

/// How far, in degrees, the rungs of these columns stand from square to the centre line, on average.
double mean_rung_slant(std::span<const Column> columns);

/// That of the most slanted column; 0 without columns.
double max_column_slant(std::span<const Column> columns);

}  // namespace purnel

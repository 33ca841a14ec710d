#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "geom/curves/cubic.h"

namespace purnel {

using CubicSegment = FitCubic;

/// From a node of a subpath to the next one. Indices wrap around.
CubicSegment segment_from(const BezierSubpath& subpath, std::size_t node);

/// The open subpath of cubics that follow one another.
BezierSubpath subpath_along(const std::vector<CubicSegment>& cubics);

/// The stretch of a cubic from `t0` to `t1`.
CubicSegment cubic_subsegment(const CubicSegment& cubic, double t0, double t1);

/// Answers where a subpath is after a share of its length. Each segment is measured along 32 chords.
class MeasuredPath {
 public:
  /// None for a subpath without a length, or without a finite one.
  static std::optional<MeasuredPath> create(const BezierSubpath& subpath);

  /// Without those that have no length.
  const std::vector<CubicSegment>& segments() const { return segments_; }
  double total() const { return tables_.back().back(); }
  bool closed() const { return closed_; }

  /// The segment and its curve parameter. The point between two segments belongs to the earlier one;
  /// fractions outside 0 to 1 give the ends.
  std::pair<std::size_t, double> locate(double fraction) const;

  /// Appends the path between two fractions. It doesn't wrap: ask for (from, 1) and then for (0, to − 1).
  void extract(double from, double to, std::vector<CubicSegment>& pieces) const;

 private:
  static constexpr std::size_t chords = 32;
  using Table = std::array<double, chords + 1>;  // lengths from the start of the subpath

  MeasuredPath() = default;

  std::vector<CubicSegment> segments_;
  std::vector<Table> tables_;
  bool closed_ = false;
};

}  // namespace purnel

#pragma once

#include <cmath>
#include <limits>

#include "tracer/outlines/edge_line.h"

// Is this boundary a drawn edge, or only the place where a blur or a shading passes from one colour of the
// palette to the next? Such a soft edge wanders with the noise and has no corners to keep.

namespace purnel {

/// How the colour changes across one side of a pixel. What can't be measured is `absent`.
struct EdgeStats {
  static constexpr double absent = std::numeric_limits<double>::quiet_NaN();

  // The change as a share of that between the two layers' colours, from beside the edge and from further out.
  double near_ratio = 1;
  double wide_ratio = 1;
  // The near change in levels: along the way between the two colours, and in any direction.
  double contrast = absent;
  double difference = absent;
  /// From one pixel to the next within the layers.
  double roughness = absent;
};

EdgeStats edge_stats(const LayerContext& context, const EdgeLine& line);

/// The mean of those values that aren't absent.
class PresentMean {
 public:
  void add(double value) {
    if (std::isnan(value)) return;
    sum_ += value;
    ++count_;
  }
  /// Absent when all were.
  double value() const { return count_ > 0 ? sum_ / count_ : EdgeStats::absent; }

 private:
  double sum_ = 0;
  double count_ = 0;
};

/// Pools the statistics along a stretch of boundary.
class SoftEdgeTest {
 public:
  void add(const EdgeStats& stats);
  bool is_soft() const;

 private:
  PresentMean near_ratio_, wide_ratio_, contrast_, difference_, roughness_;
};

/// Less of the change than this happens right at a soft edge.
inline constexpr double soft_near_ratio = 0.5;

}  // namespace purnel

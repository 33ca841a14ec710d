#pragma once

// Where does a layer's margin pass through zero? By marching squares over the samples of `LayerFields`.

#include <cstddef>
#include <vector>

#include "geom/point.h"
#include "tracer/flat_logo/regions/layer_fields.h"

namespace purnel {

struct ZeroLine {
  /// In cells. The layer lies to its left: round a region it runs against the clock, round a hole with it.
  Ring points;
  /// In square cells.
  double area = 0;
  bool is_hole = false;
};

/// For each of the first `layer_count` layers its rings of at least `least_area`, in the order in which a scan
/// from the top meets them. A margin of exactly 0 is outside.
std::vector<std::vector<ZeroLine>> find_zero_lines(const LayerFields& fields, std::size_t layer_count,
                                                   double least_area);

}  // namespace purnel

#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"
#include "tracer/curves/sampling.h"
#include "tracer/tuning.h"

// Pixels round every corner. Where two straight sides lead up to a turn, the corner is put back where they
// meet.

namespace purnel {

struct SharpenedRing {
  Ring points;                       // each corner stands in place of the points that rounded it
  std::vector<std::size_t> corners;  // their positions in `points`, rising
};

/// `calm` is the same ring lightly smoothed, point for point. Without a corner the result is empty.
SharpenedRing restore_corners(const Resampled& ring, std::span<const Point> calm, const CornerTuning& tuning);

}  // namespace purnel

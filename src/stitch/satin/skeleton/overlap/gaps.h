#pragma once

#include <vector>

#include "stitch/satin/skeleton/overlap/column_samples.h"

namespace purnel {

/// The samples, with those that aren't kept made up from those that are: along a smooth curve between two of
/// them, and along an arc beyond the first and the last. At the ends for which it is asked they are marked
/// `carried`. One sample at least is kept.
std::vector<ColumnSample> refill_gaps(const ColumnSamples& samples, bool carry_start, bool carry_end);

}  // namespace purnel

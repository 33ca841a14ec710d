#pragma once

#include "geom/rasters/raster.h"

namespace purnel {

/// A raster whose set cells form lines one cell wide. None of them lies on its border.
using SkeletonGrid = Raster;

/// The cells along the middle of a shape: what is left of its raster when it is peeled from all sides without
/// ever breaking it. Maybe none. `rings` holds the outline first; the caller sees to a sensible cell count.
SkeletonGrid skeleton_cells(const Shape& rings, double cell);

}  // namespace purnel

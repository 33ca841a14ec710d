#pragma once

#include <optional>

#include "stitch/satin/column/column.h"
#include "stitch/satin/skeleton/branches/branch_centrelines.h"
#include "stitch/satin/skeleton/faces/shape_faces.h"

namespace purnel {

/// The column that fills a face, with its rungs square to the centre line; a ring column where the face has a
/// hole. None when no column suits it. `boundary` is that of the whole shape.
std::optional<Column> face_column(ShapeFace face, const BranchCentreline& line, const Boundary& boundary,
                                  bool cut_corners);

}  // namespace purnel

#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/turning/centre_path.h"

// Rungs that stand square to a centre path and reach from one side of the shape to the other.

namespace purnel {

inline constexpr double cross_rung_spacing = 3;

/// The rung at an arc length of the path; none where the path is outside the shape. End b lies to its
/// `left_of`.
std::optional<Rung> cross_rung(const Shape& rings, const CentrePath& path, double along);

/// Rungs all along the path, and up to `margin` beyond its open ends, right into the tips of the shape. None
/// when a closed path leaves the shape, or the middle of an open one lies outside.
std::optional<std::vector<Rung>> rungs_along_path(const Shape& rings, const CentrePath& path, double margin);

/// Goes on beyond the last rung and side by side with it, for up to `reach`: where the path leaves the shape
/// through one of its sides, a corner would stay bare.
void add_rungs_into_corner(const Shape& rings, double reach, std::vector<Rung>& rungs);

}  // namespace purnel

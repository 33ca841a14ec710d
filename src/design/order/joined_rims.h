#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/order/cut_outlines.h"
#include "document/design_object.h"

// Stepped shading piles up dozens of fills, of each of which no more than a narrow rim shows beside the next
// one. What isn't sewn of them hides nothing, so a neighbour takes its place.

namespace purnel {

/// How wide a rim may be that is left to others.
inline constexpr double widest_rim = 10;

/// Whether a fill that shows no more of itself may leave that to others.
bool is_rim(const DesignObject& fill, const Shape& shown);

/// Gives what is left of a fill to one below or beside it, if nobody can tell their threads apart, until what
/// is sewn is as wide as a rim may be.
///
/// `rims` has what shows of each such fill, for each of the `layers` in sewing order. Objects that are
/// `left_out` get nothing. The budget may end at any time: then the other rims are sewn, but for those that
/// nobody would see.
void join_rims(const std::vector<DesignObject>& objects, std::span<const std::size_t> layers,
               const std::vector<bool>& left_out, std::span<const std::optional<Shape>> rims,
               std::vector<CutOutline>& cuts);

}  // namespace purnel

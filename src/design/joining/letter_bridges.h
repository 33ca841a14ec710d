#pragma once

#include <optional>
#include <span>

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"

namespace purnel {

/// Reshapes plain satin columns, which are in their order and know their `letter`, so that one letter ends
/// and the next begins where the two come nearest.
///
/// A column that is to be left half way is sewn up to there; the thread then runs along its middle to the far
/// end and sews back. One that is entered half way is reached along its middle. Either run is sewn over. No
/// bridge is made that would take a stitch longer than both columns have, or than 2.5 mm.
///
/// `join_distance` says for each letter how far a bridge between it and a later one may reach.
PieceGroup bridge_letters(PieceGroup pieces, std::span<const std::optional<double>> join_distance,
                          const PlanSettings& settings);

}  // namespace purnel

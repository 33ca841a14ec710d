#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <utility>

#include "document/design_object.h"
#include "stitch/satin/column.h"

namespace purnel {

/// Two lines of an object by their index: rail a, rail b.
using RailPair = std::pair<std::size_t, std::size_t>;

/// The rails that the settings name; none when they name no two lines.
std::optional<RailPair> named_rails(const Params& params);

/// The column that somebody drew: two lines are its rails, and wherever another line crosses both, a rung
/// lies.
///
/// Without `rails`, or when they don't exist, the rails are found: the two that all other lines cross. None
/// when the lines don't look like a column.
std::optional<Column> column_from_rails(std::span<const LinePath> paths, std::optional<RailPair> rails);

/// The two of at least two lines that are most likely the rails, the longer one first.
RailPair find_rails(std::span<const LinePath> paths);

}  // namespace purnel

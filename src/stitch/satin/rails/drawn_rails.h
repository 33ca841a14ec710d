#pragma once

#include <optional>
#include <span>

#include "document/design_object.h"
#include "stitch/satin/column/column.h"
#include "stitch/satin/rails/find_rails.h"

namespace purnel {

/// Whether a line ends where it begins, closed or not.
bool is_ring(const LinePath& path);

/// The rails that the settings name; none when they name no two lines.
std::optional<RailPair> named_rails(const Params& params);

/// How far apart lines may lie and still be taken for rails.
inline constexpr double furthest_rails = 150;

/// The column that somebody drew: two lines are its rails, and wherever another line crosses both, a rung
/// lies.
///
/// Without `rails`, or when they don't exist, the rails are found: the two that all other lines cross. None
/// when the lines don't look like a column: see `looks_like_column`.
std::optional<Column> column_from_rails(std::span<const LinePath> paths, std::optional<RailPair> rails,
                                        double furthest_apart = furthest_rails);

}  // namespace purnel

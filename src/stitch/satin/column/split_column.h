#pragma once

#include <optional>
#include <utility>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Cuts an open column in two at the rung that passes nearest to `point`. None when a piece would be shorter
/// than `min_length`.
std::optional<std::pair<Column, Column>> split_column_at(const Column& column, Point point,
                                                         double min_length);

}  // namespace purnel

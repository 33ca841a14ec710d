#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "design/planner/order_problem.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// How many trims the columns of one shape are expected to take in their best order. None when no order with
/// fewer than `limit` was found, and when a rail has no points.
std::optional<std::size_t> column_order_trims(std::span<const Column> columns,
                                              std::size_t limit = no_cut_bound);

}  // namespace purnel

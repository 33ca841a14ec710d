#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/order/covering/cut_outlines.h"
#include "document/design_object.h"

// Tracing programs stack colours: each lies under all darker ones, and many end at the same edge. The margin
// that stays of each under what covers it would pile up there, where no gap can open.

namespace purnel {

/// Leaves of each fill only what shows of it and the margin beside that.
///
/// Where it shows by no more than a hair, the next one below covers that in its place. `shown` has an entry
/// for each of the `layers` in sewing order that was cut, and objects that are `left_out` cover nothing. All
/// stays as it is if that saves little, or if the budget ends.
void leave_out_equal_edges(const std::vector<DesignObject>& objects, std::span<const std::size_t> layers,
                           const std::vector<bool>& left_out, std::span<const std::optional<Shape>> shown,
                           double margin, std::vector<CutOutline>& cuts);

}  // namespace purnel

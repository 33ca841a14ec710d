#pragma once

#include <span>

#include "stitch/satin/column/column.h"
#include "stitch/satin/rails/find_rails.h"

namespace purnel {

/// Whether two lines that nobody named as rails were meant as such. Programs that make files small put
/// strokes that have nothing to do with each other into one path.
///
/// They are, when they lie side by side, one closed line in the other, and cross each other near their ends
/// at most; and when every other line crosses one of them or lies between them. `column` is made of the two.
bool looks_like_column(const Column& column, std::span<const LinePath> paths, RailPair rails,
                       double furthest_apart);

}  // namespace purnel

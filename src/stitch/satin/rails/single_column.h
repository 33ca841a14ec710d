#pragma once

#include <variant>

#include "stitch/satin/column/column.h"

namespace purnel {

/// In degrees. A ring column that slants more, as that of a D does, is worth cutting.
inline constexpr double most_ring_slant = 15;

/// The widest satin that doesn't snag: 8 mm.
inline constexpr double widest_column = 80;

/// Why a shape is no single column.
enum class ColumnRefusal : unsigned char { SeveralHoles, NoColumn, TooWide };

/// One column for a whole shape: between two ends of its outline, or round between the outline and its
/// only hole. `rings` holds the outline first.
std::variant<Column, ColumnRefusal> single_column(const Shape& rings);

}  // namespace purnel

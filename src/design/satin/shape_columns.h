#pragma once

#include <string>
#include <variant>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// A shape, outline first, as satin columns, or why it can't be satin: the end of a sentence.
///
/// For now a shape is one column or none: what would have to be cut isn't satin yet.
std::variant<std::vector<Column>, std::string> shape_columns(const Shape& rings);

}  // namespace purnel

#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// The ways to cut a shape into columns. Where one of the first four finds none, the cutter has its turn.
enum class ColumnMethod : std::uint8_t {
  ChordalAxis,        // along the middle of the shape
  ChordalAxisMitred,  // the same, with a mitre also in the sharpest corners
  Cut,                // at the shape's inner corners
  Overlap,            // as strokes of a pen, which lie over each other where they meet
  MitredOnly,         // for what the cutter has had its turn at
};

struct NoSatin {
  std::string note;  // the end of a sentence that says why
  bool is_too_wide = false;
};

/// Never an empty list.
using ShapeColumns = std::variant<std::vector<Column>, NoSatin>;

/// A shape, outline first, as satin columns, or why it can't be satin. The answer depends on nothing else.
ShapeColumns shape_columns(const Shape& rings, ColumnMethod method);

}  // namespace purnel

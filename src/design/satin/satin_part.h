#pragma once

#include <optional>
#include <string>
#include <variant>

#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/sewing/satin_settings.h"

// What a satin object is cut into: columns, and the regions that are left over.

namespace purnel {

struct SatinColumn {
  Column column;
  ColumnEnds ends;  // let it reach a little into a neighbour that it meets

  /// Of a column along a line, whose rungs are longer than it is wide where they fan out round a corner.
  std::optional<ColumnWidth> width = {};
};

/// A region that can't be satin. The note is the end of a sentence that says why.
struct SatinFill {
  Shape rings;
  std::string note;
  bool is_too_wide = false;  // for one column, but rows that turn with it may do
};

using SatinPart = std::variant<SatinColumn, SatinFill>;

}  // namespace purnel

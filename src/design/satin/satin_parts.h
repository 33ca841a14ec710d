#pragma once

#include <string>
#include <variant>
#include <vector>

#include "document/design_object.h"
#include "stitch/satin/sewing/satin_settings.h"

namespace purnel {

struct SatinColumn {
  Column column;
  ColumnEnds ends;  // let it reach a little into a neighbour that it meets
};

/// A region that can't be satin. The note is the end of a sentence that says why.
struct SatinFill {
  Shape rings;
  std::string note;
};

using SatinPart = std::variant<SatinColumn, SatinFill>;

/// Cuts a satin object into what is sewn one by one. What gives no column at all, such as a line without
/// length, is left out.
std::vector<SatinPart> satin_parts(const DesignObject& object);

}  // namespace purnel

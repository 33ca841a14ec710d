#pragma once

#include <optional>
#include <vector>

#include "document/design_object.h"
#include "geom/transform.h"
#include "svg/style/pen_marks.h"

namespace purnel {

/// What is seen of a line that is drawn for its ends alone; none for a longer one.
std::optional<LineDot> dot_of(const LinePath& line, double width, LineCap cap, const Transform& transform);

/// Pen strokes are often written as short lines, each from where the last one ended. Those are no dots, which
/// would pile up on each other.
void take_dots_off_strokes(std::vector<DesignObject>& objects);

}  // namespace purnel

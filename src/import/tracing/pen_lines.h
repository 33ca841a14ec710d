#pragma once

#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// What is thinner than a thread can't be filled: rows miss it. Cuts the long thin parts off the regions,
/// such as the outlines that hang on a cartoon's black hair, and adds them as lines along their middle, one
/// item for each colour. What may be a letter stays whole: all of a text becomes lines, or is marked for
/// satin.
///
/// Colours that have few of them keep them: those are slivers between shades, and lines, which are sewn last,
/// may cost another change of thread.
void draw_pen_lines(std::vector<TracedItem>& items, double scale);

}  // namespace purnel

#pragma once

#include "document/reading/looks/colours/brushes.h"
#include "svg/building/tree_builder.h"

namespace purnel {

/// What a clip path or a mask lets through, in 0.1 mm from the page's corner. What shows faintly counts only
/// where nothing shows clearly. `box` lies around all that it is there for: farther off, what a picture lets
/// through is left out. Where a mask fades, or is painted with patterns, its opacity is the average in there.
SvgOpening opening_of(const SvgStencil& stencil, const Box& box, Brushes& brushes);

}  // namespace purnel

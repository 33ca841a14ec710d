#pragma once

#include "document/reading/looks/colours/brushes.h"
#include "document/reading/objects.h"

namespace purnel {

/// Gives each object the colour that it seems to have: of a gradient the one of most of it, of what is partly
/// see-through the one that it has on white cloth, or on what lies there.
///
/// What is mostly see-through is left out where thread would hide more than the drawing does: a sheen, a
/// shadow on other things, the glass of a clock. On bare cloth it is sewn, under what shows through it. A
/// shade that ends under an outline comes before that, and a broad faint outline before its shape.
void settle_colours(const SvgTree& tree, Brushes& brushes, ReadObjects& read);

}  // namespace purnel

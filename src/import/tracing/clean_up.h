#pragma once

// A trace has shapes that lie on top of each other, crumbs, and slivers of nothing between neighbours. None
// of that sews well. These passes run in this order; they remove and rebuild items, but never reorder them.

#include <vector>

#include "image/rgba_image.h"
#include "import/tracing/traced_item.h"

namespace purnel {

enum class Overlaps { All, WithWhite };

/// Each region loses what later ones cover. `WithWhite`: only where one of the two is near-white.
void cut_out_regions(std::vector<TracedItem>& items, double scale, Overlaps which = Overlaps::All);

/// Between the strokes of a crayon, a JPEG gives the paper a tint of their colour. Such slivers become white.
void whiten_tinted_paper(std::vector<TracedItem>& items);

/// Removes the near-white regions but for words on a coloured ground, and gives their rings: these stay bare
/// on purpose, and are no gaps.
Shape remove_white_regions(std::vector<TracedItem>& items);

/// The flat-logo mode gives the inside of an "O" on a transparent sheet as a white region. Removes those.
Shape remove_transparent_regions(std::vector<TracedItem>& items, const RgbaImage& picture, double scale);

/// A region too small to sew goes to a neighbour, when it has nearly that one's colour or one between those
/// of two. Others, such as the pupil of an eye, stay.
void merge_specks(std::vector<TracedItem>& items, double speck_mm, double scale);

/// What no region covers inside the design, though the picture is opaque there, goes to the neighbour that is
/// nearest in colour.
void fill_gaps(std::vector<TracedItem>& items, const Shape& white_rings, const RgbaImage& picture,
               double scale);

}  // namespace purnel

#pragma once

#include <optional>

#include "geom/point.h"
#include "tracer/outlines/edge_line.h"

// Where between the pixels does an edge really lie? The pixels beside it are mixed of its two colours, each
// by the share that it covers.

namespace purnel {

/// How far the edge lies from the side between the near and the far pixel, towards the far one: at most half
/// a pixel either way, and 0 where there is no edge. The reversed line gives exactly the opposite.
double edge_offset(const LayerContext& context, const EdgeLine& line);

/// Where the edges meet, if three or four do so at this corner. None on the picture's border, and with the
/// option `stacked`, where regions overlap rather than meet.
std::optional<Point> junction_point(const LayerContext& context, PixelCorner corner);

}  // namespace purnel

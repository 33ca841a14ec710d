#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "tracer/centre_lines/box_mask.h"
#include "tracer/centre_lines/colour_probe.h"
#include "tracer/centre_lines/distance_map.h"
#include "tracer/output.h"
#include "tracer/tuning.h"

// With which strokes was a thin part drawn: along which curves, how wide, and with which caps?

namespace purnel {

/// A whole thin region, or a thin piece of a thick one.
struct ThinPart {
  BoxMask mask;
  DistanceMap distances;
  std::size_t area = 0;
  /// Of a piece: for each cell of the mask, whether it touches the body of the region.
  std::vector<std::uint8_t> attachments = {};
};

/// One stroke shape, not yet coloured, with a subpath for each line between ends and junctions. It is at most
/// `line_width` wide, or one pixel. None means that the part is better left to the outlines.
std::optional<TracedShape> trace_centre_lines(const ThinPart& part, double line_width,
                                              const ColourProbe& probe, TraceTuning tuning);

}  // namespace purnel

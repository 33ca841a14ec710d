#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// The runs of a fill whose rows keep their distance from the smoothed guide, or with an `angle_offset` of
/// π/2 fan out across it.
///
/// None when the guide's frame doesn't suit the shape: a part of it lies near or past the centre of a bend,
/// it wraps round an end of the guide, its rings are measured from different stretches of that, or it or a
/// stitch would be stretched too far.
std::optional<std::vector<Polyline>> guide_frame_rows(std::span<const Ring> rings, FillRule rule,
                                                      const FillSettings& settings,
                                                      std::span<const Point> guide, double angle_offset,
                                                      int smoothing_passes);

}  // namespace purnel

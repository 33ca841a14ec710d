#pragma once

// Which traced shape lies in which? A caller can nest them by the answer: a hole's filling in the region
// around it, a detail in the area that it sits on.

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "tracer/output.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

/// For each shape, the smallest closed region whose outer boundary holds it, give or take half a pixel. A
/// region that spans the whole picture holds nothing, and among more than 20,000 shapes none is looked for.
///
/// `stacked` shapes cover each other, and nesting must not change which is on top: a container then lies
/// below its shape, and nothing that overlaps the shape is drawn between the container's group and it.
std::vector<std::optional<std::size_t>> find_containers(std::span<const TracedShape> shapes,
                                                        PixelGrid picture, bool stacked);

}  // namespace purnel

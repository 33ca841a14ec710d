#pragma once

#include <vector>

#include "image/rgba_image.h"
#include "import/tracing/traced_design.h"
#include "tracer/output.h"

namespace purnel {

struct KeptTrace {
  std::vector<TracedShape> shapes;
  /// The flat-logo mode made them: they lie on top of each other.
  bool flat_logo = false;
};

/// The picture's shapes as a design: one path for each region or line, in a thread colour, with its stitch
/// settings in its id. A user unit of the text is a pixel.
TracedDesign write_traced_svg(const RgbaImage& picture, const KeptTrace& trace, double mm_per_pixel,
                              const TraceSettings& settings);

}  // namespace purnel

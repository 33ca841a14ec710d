#pragma once

// A picture into a design: traced in whichever of the tracer's modes suits it, cleaned of what wouldn't sew,
// put in sewing order, and written as SVG text that loads like any drawing.

#include <string_view>

#include "base/bytes.h"
#include "image/rgba_image.h"
#include "import/tracing/traced_design.h"

namespace purnel {

/// Whether files with this extension, in any case, are pictures.
bool is_image_extension(std::string_view extension);

/// Throws `Error` for a picture with too much detail to sew.
TracedDesign trace_to_svg(RgbaImage picture, const TraceSettings& settings);

/// The same for the bytes of a picture file; throws too when they can't be read.
TracedDesign trace_image_file(ByteView bytes, const TraceSettings& settings);

}  // namespace purnel

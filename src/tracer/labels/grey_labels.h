#pragma once

// The labels of the two modes that go by luma alone.

#include <cstdint>

#include "image/rgba_image.h"
#include "tracer/options.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// White is label 0, and black, below the threshold, label 1; both stay in the palette even without pixels.
QuantisedPicture two_level_labels(const RgbaImage& picture, std::uint8_t threshold);

/// At most `colour_count` greys, found in the histogram of the lumas, with the blends between them resolved.
QuantisedPicture grey_level_labels(const RgbaImage& picture, const TraceOptions& options);

}  // namespace purnel

#pragma once

// The colour analysis from end to end: which colour shall each pixel of the clean picture have?

#include <functional>
#include <optional>
#include <vector>

#include "tracer/cleaning/clean_picture.h"
#include "tracer/options.h"
#include "tracer/pixels/gradient.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

struct LabelledPicture {
  /// Its palette may have colours without pixels.
  QuantisedPicture quantised;
  /// For each colour of the palette, the gradient that it stands for.
  std::vector<std::optional<LinearGradient>> gradients;
};

/// For every mode but `FlatLogo`. `checkpoint` is called before, between and after the long stages, and may
/// throw.
LabelledPicture label_picture(CleanPicture& clean, const TraceOptions& options,
                              const std::function<void()>& checkpoint);

}  // namespace purnel

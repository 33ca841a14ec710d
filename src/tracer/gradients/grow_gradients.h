#pragma once

#include "tracer/gradients/detect_gradients.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// Shares out the two rows of blended pixels around the gradients: each joins the gradient or takes the label
/// of what lies beyond it, whichever its colour is nearer to.
void grow_gradient_regions(const RgbaImage& picture, GradientRegions& regions, LabelMap& labels);

}  // namespace purnel

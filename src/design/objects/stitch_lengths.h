#pragma once

#include <algorithm>

#include "design/plan_settings.h"
#include "geom/angles.h"
#include "params/params.h"

// What an object's settings mean in 0.1 mm and radians. What it leaves open comes from the fabric.

namespace purnel {

inline double row_angle(const Params& params) {
  return radians(params.angle.value_or(0));
}

inline double spacing_or(const Params& params, double otherwise_mm) {
  return 10 * (params.spacing ? std::max(*params.spacing, 0.05) : otherwise_mm);
}

inline double row_spacing(const Params& params, const PlanSettings& settings) {
  return spacing_or(params, settings.fabric.fill_spacing);
}

inline double contour_spacing(const Params& params) {
  return std::max(spacing_or(params, 0.45), 2.0);
}

inline double stitch_length_or(const Params& params, double otherwise_mm) {
  return 10 * (params.len ? std::max(*params.len, 0.3) : otherwise_mm);
}

inline double run_length(const Params& params, const PlanSettings& settings) {
  return stitch_length_or(params, settings.fabric.run_length);
}

}  // namespace purnel

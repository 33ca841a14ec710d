#pragma once

#include <algorithm>
#include <optional>

#include "design/plan_settings.h"
#include "document/design_object.h"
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

inline double fill_length(const Params& params, const PlanSettings& settings) {
  return stitch_length_or(params, settings.fabric.fill_length);
}

inline double fill_pull(const Params& params, const PlanSettings& settings) {
  return 10 * params.pull.value_or(settings.fabric.fill_pull);
}

inline double satin_pull(const Params& params, const PlanSettings& settings) {
  return 10 * params.pull.value_or(settings.fabric.satin_pull);
}

/// Of the satin along lines, or along the border of an area.
inline double satin_width(const DesignObject& object) {
  if (object.params.width) return 10 * *object.params.width;
  return object.outline.is_area() ? 20 : object.outline.width;
}

/// The side of a cell, and so of a cross.
inline double cross_cell(const Params& params) {
  return std::max(10 * params.cell.value_or(2.5), 10.0);
}

/// Longer satin stitches are split; none for an object whose stitches stay whole.
inline std::optional<double> split_past(const Params& params) {
  double split_mm = params.split.value_or(7);
  if (!(split_mm > 0)) return std::nullopt;
  return 10 * std::max(split_mm, 3.0);
}

/// Of a blanket stitch.
inline double prong_length(const Params& params) {
  return 10 * params.width.value_or(2.5);
}

/// How much a fill thins out towards one of its sides, from -1 to 1.
inline double fade_of(const Params& params) {
  if (kind_of(params) != StitchKind::Fill) return 0;
  return std::clamp(params.fade.value_or(0), -100.0, 100.0) / 100;
}

}  // namespace purnel

#pragma once

#include <optional>

#include "tracer/options.h"

namespace purnel {

// The thresholds by which a ring of points becomes corners, lines, arcs and curves. Lengths are in pixels,
// angles in degrees.

/// How the corners that anti-aliasing has rounded are found and made sharp again.
struct CornerTuning {
  double min_angle = 35;        ///< The smallest turning angle of a candidate.
  double skip = 1.3;            ///< Samples this near a corner are left out of its sides, and replaced by it.
  double reach = 3.5;           ///< The farthest sample that counts for a side.
  double max_deviation = 0.15;  ///< How far a side's samples may lie from its line.
  double min_turn = 30;         ///< The smallest turn between the lines of the two sides.
  double max_shift = 1.3;       ///< How far the corner may lie from the sample that it replaces.
};

struct TraceTuning {
  /// None: no corners are restored.
  std::optional<CornerTuning> corners = CornerTuning{};
  double resample_step = 0.25;
  /// The width of the Gaussian that smooths samples before they are fitted.
  double smoothing = 0.5;
  /// The smallest turning angle at which one piece ends and the next begins.
  double break_angle = 0;
  /// Half the window over which that angle is measured, and the least distance between breaks.
  double break_span = 0.7;
  /// How far samples may lie from a cubic, from a straight line and from an arc.
  double fit_tolerance = 0;
  double line_deviation = 0;
  double arc_deviation = 0;
  /// How far the result and the ring may lie from each other, and the step at which that is tested.
  double check_distance = 1.4;
  double check_step = 0.15;
  /// Lines, arcs and whole circles may be used…
  bool primitives = true;
  /// …arcs only with this too.
  bool arcs = false;
  /// `TraceOptions::corners`, for the layer tracer's own fitting.
  bool corner_mode = false;
  /// `smoothing` holds in full on short pieces too, and the result is checked against the smoothed ring.
  bool exact_smoothing = false;
};

/// The tuning of the layer tracer, from `path_detail`, `fidelity` and `corners`.
TraceTuning make_trace_tuning(const TraceOptions& options);

/// A percentage of the options as a share from 0 to 1; `otherwise` for one that isn't finite.
double share_of_percent(double percent, double otherwise);

}  // namespace purnel

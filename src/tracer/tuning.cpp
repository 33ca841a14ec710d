/*
 * Turns the percentages and the `corners` switch of the options into fitting thresholds.
 */
#include "tracer/tuning.h"

#include <algorithm>
#include <cmath>

namespace purnel {

double share_of_percent(double percent, double otherwise) {
  return std::isfinite(percent) ? std::clamp(percent / 100, 0.0, 1.0) : otherwise;
}

TraceTuning make_trace_tuning(const TraceOptions& options) {
  TraceTuning tuning;
  // From 90 degrees at 0 % down to 35 at 100 %.
  tuning.break_angle = 90 - 55 * share_of_percent(options.fidelity, 0.75);
  // From 0.78 at 0 % to 0.08 at 100 %.
  tuning.fit_tolerance = 0.7 * std::pow(1 - share_of_percent(options.path_detail, 0.5), 1.5) + 0.08;
  tuning.line_deviation = options.corners ? 0.5 : 0.2;
  tuning.arc_deviation = options.corners ? 0.3 : 0.15;
  tuning.arcs = options.corners;
  tuning.corner_mode = options.corners;
  return tuning;
}

}  // namespace purnel

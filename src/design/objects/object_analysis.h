#pragma once

#include <optional>
#include <vector>

#include "design/plan_settings.h"
#include "design/satin/satin_parts.h"
#include "document/design_object.h"

namespace purnel {

/// A piece of a satin object as travel sees it: a place where thread can hide while it is still to be
/// sewn.
struct AnalysedPart {
  Shape outline;             // by the non-zero rule
  bool is_fill = false;      // a region that is no column
  double spacing = 0;        // the widest gap between its top threads
  std::optional<Ring> band;  // of a column under 0.6 mm: its middle, widened to that
};

/// How a satin object is cut into columns and left-over regions, in the order in which they are sewn.
struct ObjectAnalysis {
  std::vector<SatinPart> satin;
  std::vector<AnalysedPart> parts;  // one for each of them
};

ObjectAnalysis analyse_object(const DesignObject& object, const PlanSettings& settings);

}  // namespace purnel

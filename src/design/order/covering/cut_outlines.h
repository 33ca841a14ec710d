#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// What lies on top is cut away where it is at least twice as wide as this. A trench under a line would
/// cost more stitches and trims than it saves, and show cloth when the thread pulls.
inline constexpr double half_narrowest_cut = 15;

/// Whether what others hide of an object may be left out.
bool can_be_cut(const DesignObject& object);

/// What became of one object when overlaps were removed.
struct CutOutline {
  std::optional<ObjectOutline> left;               // what is left to sew; none when it keeps its own outline
  bool took_too_much = false;                      // so it wasn't cut
  bool covers_others = false;                      // earlier objects count on its stitches
  std::shared_ptr<const ObjectAnalysis> analysis;  // of a satin object, when it was needed for that
};

/// Cuts fills and contours back where objects that are sewn later hide them. A margin stays under the edge of
/// what lies on top, so that no gap opens. Nothing is left of fills and lines that nobody would see.
/// Objects that are `left_out` hide nothing.
///
/// One entry for each object. What can't be cut is sewn in full, and so is everything from where the cuts
/// have used up a share of the budget.
std::vector<CutOutline> cut_outlines(const std::vector<DesignObject>& objects,
                                     std::span<const std::size_t> order, const std::vector<bool>& left_out,
                                     const PlanSettings& settings);

}  // namespace purnel

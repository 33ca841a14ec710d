#include "design/objects/sewn_outline.h"

namespace purnel {

bool covers_own_area(const DesignObject& object) {
  if (!object.outline.is_area()) return false;
  StitchKind kind = object.params.kind.value_or(StitchKind::Fill);
  if (kind == StitchKind::Fill) return object.params.fade.value_or(0) == 0;
  return kind == StitchKind::Contour || kind == StitchKind::Applique;
}

bool has_dense_rows(const Params& params, const PlanSettings& settings) {
  constexpr double widest_spacing_mm = 1;
  return params.spacing.value_or(settings.fabric.fill_spacing) <= widest_spacing_mm;
}

Shape satin_outline_parts(const ObjectAnalysis& analysis) {
  Shape rings;
  for (const AnalysedPart& part : analysis.parts)
    rings.insert(rings.end(), part.outline.begin(), part.outline.end());
  return rings;
}

}  // namespace purnel

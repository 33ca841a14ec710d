#include "design/objects/sewn_outline.h"

#include "design/stitch_lengths.h"

namespace purnel {

namespace {

constexpr double widest_dense_spacing = 10;

}  // namespace

bool hides_cloth(const DesignObject& object, const PlanSettings& settings) {
  const Params& params = object.params;
  StitchKind kind = kind_of(params);
  if (object.edited) return false;
  if (kind == StitchKind::Satin) return true;
  if (!object.outline.is_area()) return false;
  if (kind == StitchKind::Fill)
    return fade_of(params) == 0 && row_spacing(params, settings) <= widest_dense_spacing;
  if (kind == StitchKind::Contour) return contour_spacing(params) <= widest_dense_spacing;
  // The patch is laid on after the first step: what is sewn between the later ones lies on top of it.
  return kind == StitchKind::Applique &&
         params.step.value_or(AppliqueStep::Placement) == AppliqueStep::Placement;
}

bool is_dense(const AnalysedPart& part) {
  return part.spacing <= widest_dense_spacing;
}

Shape satin_outline_parts(const ObjectAnalysis& analysis) {
  Shape rings;
  for (const AnalysedPart& part : analysis.parts) {
    if (is_dense(part)) rings.insert(rings.end(), part.outline.begin(), part.outline.end());
  }
  return rings;
}

}  // namespace purnel

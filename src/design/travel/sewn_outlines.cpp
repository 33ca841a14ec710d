#include "design/travel/sewn_outlines.h"

#include <algorithm>
#include <exception>

#include "base/parallel.h"
#include "design/objects/object_bounds.h"

namespace purnel {

namespace {

bool is_fill(const Params& params) {
  return params.kind.value_or(StitchKind::Fill) == StitchKind::Fill;
}

bool has_fade(const Params& params) {
  return std::clamp(params.fade.value_or(0), -100.0, 100.0) / 100 != 0;
}

/// Only an area that is covered as it stands says what its stitches cover.
bool covers_own_area(const DesignObject& object) {
  if (!object.outline.is_area()) return false;
  if (is_fill(object.params)) return !has_fade(object.params);
  return object.params.kind == StitchKind::Contour || object.params.kind == StitchKind::Applique;
}

}  // namespace

SewnOutlines::SewnOutlines(const std::vector<DesignObject>& objects, const PlanSettings& settings,
                           std::vector<StitchedObject> stitched)
    : objects_(objects), settings_(settings), slots_(objects.size()) {
  bounds_.reserve(objects.size());
  for (const DesignObject& object : objects) bounds_.push_back(object_bounds(object));
  parallel_for(objects.size(), [&](std::size_t i) {
    slots_[i].has_stitches = stitched[i].has_stitches;
    if (!stitched[i].has_stitches) return;
    try {
      fill(slots_[i], i, stitched[i]);
    } catch (const std::exception&) {
      // Nobody can tell what it covers, so nothing is hidden under it.
      slots_[i].outline.reset();
    }
  });
}

void SewnOutlines::fill(Slot& slot, std::size_t object, const StitchedObject& stitched) const {
  const ObjectOutline& own = objects_[object].outline;
  if (objects_[object].params.kind == StitchKind::Satin) {
    std::shared_ptr<const ObjectAnalysis> parts = stitched.analysis;
    if (!parts) parts = std::make_shared<ObjectAnalysis>(analyse_object(objects_[object]));
    for (const AnalysedPart& part : parts->parts) {
      slot.rings.insert(slot.rings.end(), part.outline.begin(), part.outline.end());
    }
    slot.outline.emplace(slot.rings, FillRule::NonZero);
  } else if (covers_own_area(objects_[object])) {
    slot.outline.emplace(own.rings, own.fill_rule);
  }
}

const KeyedShape* SewnOutlines::outline(std::size_t object) const {
  const Slot& slot = slots_[object];
  return slot.outline ? &*slot.outline : nullptr;
}

bool SewnOutlines::is_dense(const Params& params) const {
  double spacing = params.spacing ? std::max(*params.spacing, 0.05) : settings_.fabric.fill_spacing;
  return spacing <= 1;
}

bool SewnOutlines::hides_thread(const DesignObject& object) const {
  if (object.params.kind == StitchKind::Satin) return true;
  return is_fill(object.params) && is_dense(object.params) && !has_fade(object.params);
}

}  // namespace purnel

#include "design/travel/sewn_outlines.h"

#include "base/parallel.h"
#include "design/objects/fault_note.h"
#include "design/objects/object_bounds.h"
#include "design/objects/sewn_outline.h"

namespace purnel {

SewnOutlines::SewnOutlines(const std::vector<DesignObject>& objects, const PlanSettings& settings,
                           std::vector<StitchedObject> stitched)
    : objects_(objects), settings_(settings), slots_(objects.size()) {
  bounds_.reserve(objects.size());
  for (const DesignObject& object : objects) bounds_.push_back(object_bounds(object));
  parallel_for(objects.size(), [&](std::size_t i) {
    slots_[i].has_stitches = stitched[i].has_stitches;
    if (!stitched[i].has_stitches) return;
    // When nobody can tell what it covers, nothing is hidden under it.
    unless_it_fails([&] { fill(slots_[i], i, stitched[i]); });
  });
}

void SewnOutlines::fill(SewnOutlineSlot& slot, std::size_t object, const StitchedObject& stitched) const {
  const ObjectOutline& own = objects_[object].outline;
  if (objects_[object].params.kind == StitchKind::Satin) {
    std::shared_ptr<const ObjectAnalysis> parts = stitched.analysis;
    if (!parts) parts = std::make_shared<ObjectAnalysis>(analyse_object(objects_[object]));
    slot.rings = satin_outline_parts(*parts);
    slot.outline.emplace(slot.rings, FillRule::NonZero);
  } else if (covers_own_area(objects_[object])) {
    slot.outline.emplace(own.rings, own.fill_rule);
  }
}

const KeyedShape* SewnOutlines::outline(std::size_t object) const {
  const SewnOutlineSlot& slot = slots_[object];
  return slot.outline ? &*slot.outline : nullptr;
}

bool SewnOutlines::hides_thread(const DesignObject& object) const {
  if (object.params.kind == StitchKind::Satin) return true;
  return object.params.kind.value_or(StitchKind::Fill) == StitchKind::Fill &&
         has_dense_rows(object.params, settings_) && object.params.fade.value_or(0) == 0;
}

}  // namespace purnel

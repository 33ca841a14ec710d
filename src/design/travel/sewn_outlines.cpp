/*
 * Works out in the constructor which outline each object covers with thread and keeps it in one
 * slot per object. Satin gets its outline from an analysis, other kinds from their own rings;
 * afterwards outline only reads the slots.
 */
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
  // Each run writes only to its own slot, so no lock is needed. The stitched objects must be in
  // the same order as the objects.
  parallel_for(objects.size(), [&](std::size_t i) {
    slots_[i].has_stitches = stitched[i].has_stitches;
    if (!stitched[i].has_stitches || !hides_cloth(objects[i], settings)) return;
    // When nobody can tell what it covers, nothing is hidden under it.
    unless_it_fails([&] { fill(slots_[i], i, stitched[i]); });
  });
}

void SewnOutlines::fill(SewnOutlineSlot& slot, std::size_t object, const StitchedObject& stitched) const {
  const ObjectOutline& own = objects_[object].outline;
  if (objects_[object].params.kind == StitchKind::Satin) {
    std::shared_ptr<const ObjectAnalysis> parts = stitched.analysis;
    // The analysis is done here only if stitching left none behind.
    if (!parts) parts = std::make_shared<ObjectAnalysis>(analyse_object(objects_[object], settings_));
    slot.rings = satin_outline_parts(*parts);
    if (!slot.rings.empty()) slot.outline.emplace(slot.rings, FillRule::NonZero);
  } else {
    slot.outline.emplace(own.rings, own.fill_rule);
  }
}

// Null when the object has no stitches, hides no cloth, or gave no satin rings.
const KeyedShape* SewnOutlines::outline(std::size_t object) const {
  const SewnOutlineSlot& slot = slots_[object];
  return slot.outline ? &*slot.outline : nullptr;
}

}  // namespace purnel

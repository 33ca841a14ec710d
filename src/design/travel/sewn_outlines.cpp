#include "design/travel/sewn_outlines.h"

#include <algorithm>

#include "base/hash.h"
#include "design/order/object_bounds.h"
#include "params/fingerprint.h"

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

std::uint64_t shape_key(std::span<const Ring> rings, FillRule rule) {
  Fingerprint key;
  hash_shape_key(rings, rule, key);
  return key.finish();
}

SewnOutlines::SewnOutlines(const std::vector<DesignObject>& objects, const PlanSettings& settings,
                           std::vector<std::shared_ptr<const ObjectAnalysis>> analyses)
    : objects_(objects), settings_(settings), analyses_(std::move(analyses)), slots_(objects.size()) {
  analyses_.resize(objects.size());
  bounds_.reserve(objects.size());
  for (const DesignObject& object : objects) bounds_.push_back(object_bounds(object));
}

std::shared_ptr<const ObjectAnalysis> SewnOutlines::analysis(std::size_t object) {
  std::shared_ptr<const ObjectAnalysis>& analysis = analyses_[object];
  if (!analysis) {
    try {
      analysis = std::make_shared<ObjectAnalysis>(analyse_object(objects_[object]));
    } catch (const std::exception&) {
      // Its own stitches have failed too and say so. It covers nothing.
      analysis = std::make_shared<ObjectAnalysis>();
    }
  }
  return analysis;
}

const KeyedShape* SewnOutlines::outline(std::size_t object) {
  Slot& slot = slots_[object];
  if (!slot.known) {
    slot.known = true;
    const ObjectOutline& own = objects_[object].outline;
    if (objects_[object].params.kind == StitchKind::Satin) {
      std::shared_ptr<const ObjectAnalysis> parts = analysis(object);
      for (const AnalysedPart& part : parts->parts) {
        slot.rings.insert(slot.rings.end(), part.outline.begin(), part.outline.end());
      }
      slot.outline = KeyedShape{{slot.rings, FillRule::NonZero}};
    } else if (covers_own_area(objects_[object])) {
      slot.outline = KeyedShape{{own.rings, own.fill_rule}};
    }
    if (slot.outline) slot.outline->key = shape_key(slot.outline->shape.rings, slot.outline->shape.rule);
  }
  return slot.outline ? &*slot.outline : nullptr;
}

const WindingIndex* SewnOutlines::index(std::size_t object) {
  const KeyedShape* covered = outline(object);
  if (!covered) return nullptr;
  std::optional<WindingIndex>& index = slots_[object].index;
  if (!index) index.emplace(covered->shape.rings, covered->shape.rule);
  return &*index;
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

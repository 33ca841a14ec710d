#include "design/plan_settings.h"

#include <algorithm>
#include <cmath>

#include "document/document.h"
#include "document/lettering/letter_boxes.h"

namespace purnel {

namespace {

/// A length of the document in 0.1 mm; nonsense counts as not set.
double from_mm(double value) {
  return std::isfinite(value) ? value * 10 : 0;
}

/// Whether some thread is meant to lie in the open, where its colour has to suit the cloth.
bool shows_travel(const Document& document, double blend) {
  return blend > 0 ||
         std::any_of(document.objects.begin(), document.objects.end(), [](const DesignObject& object) {
           return object.params.via && object.params.via->size() >= 2;
         });
}

}  // namespace

PlanSettings plan_settings(const Document& document) {
  const DocumentSettings& from = document.settings;
  PlanSettings plan;
  if (const FabricPreset* fabric = fabric_preset(from.fabric)) plan.fabric = *fabric;
  plan.min_stitch = from.minst * 10 - 1e-6;
  plan.connect = from_mm(from.connect);
  plan.blend = from_mm(from.blend);
  plan.remove_overlaps = from.overlaps;
  plan.cap_order = from.hat;
  plan.over_sewn = from.oversewn;
  plan.layering = from.group;
  if (shows_travel(document, plan.blend)) plan.background = from.cloth;
  plan.letter_glyphs = lettering_glyph_sizes(document);
  return plan;
}

}  // namespace purnel

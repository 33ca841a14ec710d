#pragma once

#include "document/lettering/letter_box.h"
#include "params/cloth/fabric.h"
#include "params/colour.h"
#include "params/machines/check_limits.h"

namespace purnel {

struct Document;

/// The settings that one design is compiled and checked with. Lengths in 0.1 mm.
struct PlanSettings {
  FabricPreset fabric = fabric_presets().front();
  double direct_travel = 60;     // up to here a hidden straight way needs no search for a better one
  double hop = 10;               // a gap this short is crossed without a word
  double min_stitch = 3 - 1e-6;  // a hair below, so that a stitch of just the minimum stays
  double overlap_margin = 5;
  double connect = 0;
  double blend = 0;
  double travel_limit = 1000;  // its 34 stitches take a third of the time of a cut
  CheckLimits limits;
  bool remove_overlaps = true;
  bool cut_lines = true;  // where that saves changes of thread
  bool cap_order = false;
  bool over_sewn = false;
  bool order_runs = true;
  bool layering = true;
  Rgb background{244, 241, 234};
  LetterGlyphs letter_glyphs;  // of the letterings that say how their letters are joined
};

/// What a design asks for as it stands now. Whoever compiles or checks it asks again after every change.
PlanSettings plan_settings(const Document& document);

}  // namespace purnel

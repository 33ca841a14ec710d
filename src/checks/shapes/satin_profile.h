#pragma once

#include <span>

#include "design/satin/satin_parts.h"

namespace purnel {

/// How wide the columns of a satin are, in mm, measured every millimetre along them.
struct SatinProfile {
  bool has_samples = false;  // else the numbers are 0
  double widest = 0;
  double widest_but_for_fans = 0;  // rungs that fan out round a corner are longer than a border is wide
  double mean_width = 0;
  double narrow_fraction = 0;  // of the length
};

/// What is narrower than `narrowest_mm` counts as narrow. Regions that are filled don't count at all.
SatinProfile satin_profile(std::span<const SatinPart> parts, double narrowest_mm);

}  // namespace purnel

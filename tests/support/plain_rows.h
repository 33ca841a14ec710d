#pragma once

#include "stitch/fill/row_fill.h"

namespace purnel {

/// Level rows 0.4 mm apart, in staggered stitches of 3 mm.
inline FillSettings plain_rows() {
  FillSettings settings;
  settings.spacing = 4;
  settings.len = 30;
  settings.min_stitch = 3;
  settings.stagger = 4;
  return settings;
}

}  // namespace purnel

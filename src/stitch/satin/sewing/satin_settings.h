#pragma once

#include <optional>

#include "params/params.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// How one column is sewn. Lengths in 0.1 mm.
struct SatinSettings {
  std::optional<double> split_past;  // longer plain stitches are cut into equal pieces
  std::optional<double> split_len;   // split satin: every stitch is cut on a staggered grid of this length
  double spacing = 4;                // between stitches, on the longer rail
  double pull = 0;                   // each end goes out by this, but never by more than a tenth of the width
  double underlay_inset = 4;         // how far the underlay keeps off the rails
  double underlay_len = 25;
  double lean = 0;           // radians
  double clipped_width = 0;  // of a line that a clip path cuts: shorter stitches end at its edge
  bool short_stitches = true;
  bool even = true;  // a zig-zag whose legs lean alike; otherwise one of two runs along the rung
  StitchStyle style = StitchStyle::Plain;
  SatinUnderlayFlags underlay = 0;
};

/// Rungs that are sewn as a column's first and last stitch in place of its own.
struct ColumnEnds {
  std::optional<Rung> start;
  std::optional<Rung> end;
};

}  // namespace purnel

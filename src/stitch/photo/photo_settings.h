#pragma once

#include "params/colour.h"

namespace purnel {

inline constexpr double smallest_photo_mm = 5, largest_photo_mm = 1000;  // of either side

/// How a photo is sewn: rows of zig-zag that are wide where it is dark. Lengths in mm.
struct PhotoSettings {
  double width = 100;          // of the whole photo
  double angle = 0;            // of the rows, in degrees
  double spacing = 1.6;        // from row to row
  double contrast = 0;         // from -100, flatter, to 100, starker
  double density = 0.45;       // between stitches on the same side of a row
  double run_length = 2.5;     // where it is nearly white, and between rows
  double min_width = 0.5;      // of the zig-zag
  double thread_width = 0.35;  // what one thread covers
  double gamma = 1;            // above 1, midtones are sewn heavier
  double tolerance = 0.3;      // how unlike the photo's edges its background may be
  Rgb thread{0x1d, 0x22, 0x38};
  bool dark_fabric = false;  // the thread is the light of the photo
  bool remove_background = false;
};

/// The settings with every number that rows are laid by inside its range. One that isn't finite counts as its
/// default. `width` stays as it is: a wrong one is refused, not mended.
PhotoSettings within_ranges(PhotoSettings settings);

}  // namespace purnel

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/bytes.h"
#include "design/stitched_design.h"
#include "params/hoop.h"

namespace purnel {

struct PreviewOptions {
  std::optional<HoopSize> hoop;  // drawn around (0, 0)
  std::optional<Box> view;       // what the picture shows, in 0.1 mm; else all of the design and the hoop
  double stroke_width = 0.32;    // of the thread, in mm
  bool show_jumps = true;        // a dashed line from each run to the next
  Rgb background{244, 241, 234};
};

/// The design as it will be sewn, as a drawing in mm.
std::string preview_svg(const StitchedDesign& design, const PreviewOptions& options);

/// The same drawing as a picture `width` pixels across, from 64 to 4096, and at most 4096 down.
Bytes preview_png(const StitchedDesign& design, const PreviewOptions& options, std::uint32_t width);

/// The space that all needle positions take up; none without any.
std::optional<Box> design_bounds(const StitchedDesign& design);

}  // namespace purnel

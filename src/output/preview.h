#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "design/stitched_design.h"
#include "params/machines/hoop.h"

namespace purnel {

/// What a preview shows of a design, and how.
struct PreviewOptions {
  std::optional<HoopSize> hoop;  // drawn around (0, 0)
  std::optional<Box> view;       // what the picture shows, in 0.1 mm; else all of the design and the hoop
  double stroke_width = 0.32;    // of the thread, in mm
  bool show_jumps = true;        // a dashed line from each run to the next
  Rgb background{244, 241, 234};
  bool edge_pale_threads = false;  // in pictures: else white thread on white paper can't be seen
};

/// A run of stitches, or the jump to the next one. Every point is finite.
struct PreviewLine {
  Polyline points;  // 0.1 mm
  Rgb color;
  bool is_jump = false;
  std::optional<Rgb> edge;  // a thin line around it; only pictures show it
};

/// What a preview draws, in the order in which it lies on each other.
std::vector<PreviewLine> preview_lines(std::span<const ColorBlock> blocks, bool show_jumps);

/// Gives an edge to the threads that hardly differ from the paper.
void add_pale_edges(std::span<PreviewLine> lines, Rgb background);

/// The design as it will be sewn, as a drawing in mm.
std::string preview_svg(const StitchedDesign& design, const PreviewOptions& options);

/// The same drawing as a picture `width` pixels across, from 64 to 4096, and at most 4096 down.
Bytes preview_png(const StitchedDesign& design, const PreviewOptions& options, std::uint32_t width);

}  // namespace purnel

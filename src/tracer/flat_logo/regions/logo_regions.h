#pragma once

// From how much each layer covers of each cell to the outlines of its regions, as lines, arcs and curves.

#include <cstddef>
#include <vector>

#include "geom/curves/geom_path.h"
#include "tracer/flat_logo/regions/coverage.h"
#include "tracer/options.h"

namespace purnel {

struct LogoShape {
  /// In picture pixels: the outer boundary, against the clock, then its holes.
  std::vector<GeomSubpath> subpaths;
  /// Its layer.
  std::size_t colour = 0;
  /// Inside the outer boundary, in square cells.
  double area = 0;
};

/// How cells lie on the picture's pixels.
struct CellScale {
  std::size_t side = 1;
  PixelGrid picture;
};

/// Layer by layer. Throws `TooManyAnchors` when the shapes have more than `max_anchors` nodes, or a layer
/// more than 20,000 rings.
std::vector<LogoShape> trace_logo_regions(LogoCoverage coverage, const CellScale& scale,
                                          const TraceOptions& options, std::size_t max_anchors);

}  // namespace purnel

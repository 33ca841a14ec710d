#pragma once

#include <atomic>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "tracer/outlines/ring_spans.h"
#include "tracer/stacked/layer_region.h"

// The first pass: which contours do a region's layers have, and which of their holes are filled?

namespace purnel {

/// The pixels that no traced layer has. A hole over any of them has to stay open.
class BackgroundRuns {
 public:
  BackgroundRuns() = default;
  explicit BackgroundRuns(const LayerContext& context);

  /// Whether one of the pixels from `first` up to `end` is among them.
  bool touch(std::size_t first, std::size_t end) const;
  std::size_t bytes() const { return runs_.size() * sizeof(Run); }

 private:
  struct Run {
    std::uint32_t first, end;
  };
  std::vector<Run> runs_;
};

/// What the first pass leaves of one layer of one region.
struct CellContours {
  /// None when they would have taken too much memory: `cell_contours` gives them again.
  std::optional<std::vector<PixelContour>> contours;
  std::vector<PixelRing> filled_holes;
};

/// What the jobs of a level's first pass share.
struct FirstPass {
  const LayerContext& context;
  const BackgroundRuns& background;
  /// Each job touches only the pixels of its region.
  HoleOwners& owners;
  SharedProgress& progress;
  std::size_t progress_step = 0;
  std::atomic<std::size_t> contour_bytes = 0;
};

/// An entry for each layer of the region. A layer leaves out the holes that those above it have filled, so
/// they are worked through one after the other from the top: side by side, the shapes would depend on a race.
std::vector<CellContours> layer_cell_regions(FirstPass& pass, const LayerRegion& region);

/// Those of the layer at one place, without the filled holes of the cells above it.
std::vector<PixelContour> cell_contours(const LayerContext& context, const LayerRegion& region,
                                        std::span<const CellContours> cells, std::size_t place);

/// The owner of the first pixel inside a ring.
std::uint16_t owner_of(const PixelRing& ring, const HoleOwners& owners, std::size_t picture_width);

/// The first in reading order.
std::vector<PixelCorner>::const_iterator lowest_corner(const std::vector<PixelCorner>& ring);

}  // namespace purnel

#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"

// What the passes over one level of regions work on.

namespace purnel {

/// A part of the picture that is traced as a unit. The regions of one level have no pixel in common.
struct LayerRegion {
  std::vector<LayerEntry> layers;     // the lowest first
  std::optional<PixelRing> boundary;  // none for the whole picture
  PixelBox box;
  /// Whether its holes may become regions. Else they stay holes.
  bool may_split = true;
};

/// For each pixel, the tag of the highest layer that has filled a hole over it; 0 where none has.
using HoleOwners = std::vector<std::uint16_t>;

/// Of the layer at this place in its region's list. There are never more layers than labels, so it fits.
inline std::uint16_t layer_tag(std::size_t place) {
  return static_cast<std::uint16_t>(place + 1);
}

/// Tells a `TraceProgress` of steps done on any thread, and remembers a refusal.
class SharedProgress {
 public:
  SharedProgress(const TraceProgress& progress, std::size_t total) : progress_(progress), total_(total) {}

  void advance(std::size_t steps) {
    if (!progress_(std::min(done_ += steps, total_), total_)) stopped_ = true;
  }
  bool stopped() const { return stopped_; }

 private:
  const TraceProgress& progress_;
  const std::size_t total_;
  std::atomic<std::size_t> done_ = 0;
  std::atomic<bool> stopped_ = false;
};

}  // namespace purnel

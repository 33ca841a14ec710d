#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "image/rgba_image.h"
#include "tracer/options.h"
#include "tracer/pixels/gradient.h"
#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"
#include "tracer/tuning.h"

namespace purnel {

/// A colour layer to be traced: the pixels of one label.
struct LayerEntry {
  std::size_t rank = 0;   ///< Its place in the order of the layers, the lowest being 0.
  std::size_t layer = 0;  ///< Its label.
  friend bool operator==(const LayerEntry&, const LayerEntry&) = default;
};

/// The rank of a colour that no pixel has.
inline constexpr std::size_t no_rank = std::numeric_limits<std::size_t>::max();

/// All that the colour analysis hands to those who draw the outlines. Any number of threads read it; they
/// change only `anchors`. Lists without a comment on their length have an entry for each colour of the
/// palette.
struct LayerContext {
  const TraceOptions& options;
  TraceTuning tuning;
  /// The picture after cleaning.
  const RgbaImage& picture;
  std::size_t width = 0;
  std::size_t height = 0;
  const QuantisedPicture& quantised;
  /// The label map to trace: that of `quantised`, less any background that was erased from the border.
  const LabelMap& labels;
  /// Set for layers that are not traced.
  std::vector<std::uint8_t> skipped = {};
  /// Around each layer's pixels in `labels`.
  std::vector<std::optional<PixelBox>> boxes = {};
  std::vector<std::size_t> ranks = {};
  std::vector<std::optional<LinearGradient>> gradients = {};
  /// `BlackAndWhite`: the lumas of the paper (layer 0) and of the ink (layer 1).
  std::array<double, 2> luma_levels = {255, 0};
  /// The nodes of all shapes made so far, and how many there may be.
  mutable std::atomic<std::uint64_t> anchors = 0;
  std::uint64_t anchor_limit = 0;
};

}  // namespace purnel

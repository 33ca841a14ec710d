#pragma once

// Which colours of a label map are traced, and in which order?

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "tracer/layers/layer_context.h"

namespace purnel {

struct LayerChoice {
  /// The lowest first.
  std::vector<LayerEntry> to_trace;
  /// The label map without the background that reaches the border, when only that is to be left out.
  std::optional<LabelMap> erased_labels;
  // As in `LayerContext`.
  std::vector<std::uint8_t> skipped;
  std::vector<std::optional<PixelBox>> boxes;
  std::vector<std::size_t> ranks;
  // As in `TraceOutput`.
  std::vector<std::string> unmatched_colours;
  bool background_only = false;
};

/// The colours that the options give as text.
struct NamedColours {
  std::vector<Rgb> fixed;
  /// With `use_background` only.
  std::optional<Rgb> background;

  /// Throws `BadColour`.
  static NamedColours of(const TraceOptions& options);
};

/// The layer of most pixels lies lowest. Stacked layers go by luma instead, from the end that it is nearer
/// to.
LayerChoice choose_layers(const QuantisedPicture& quantised, PixelGrid grid, const TraceOptions& options,
                          const NamedColours& named);

/// `LayerContext::luma_levels`: nearly the lightest of label 0 and nearly the darkest of label 1.
std::array<double, 2> luma_levels(const RgbaImage& picture, const LabelMap& labels);

}  // namespace purnel

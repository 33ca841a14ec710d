#pragma once

// The shares that unmixing found, made ready for outlines to be drawn between them.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"
#include "tracer/flat_logo/unmixing/unmix.h"

namespace purnel {

/// What the planes of a logo stand for: its colours, then white when that is a layer, then the empty sheet.
struct LogoLayers {
  std::size_t colours = 0;
  bool has_background = false;
  /// Without a background layer: white was unmixed all the same, and counts as this colour.
  std::optional<std::size_t> white_goes_to;

  bool is_background(std::size_t layer) const { return has_background && layer == colours; }
  std::size_t transparent() const { return colours + (has_background ? 1 : 0); }
};

struct LogoCoverage {
  PixelGrid grid;
  LogoLayers layers;
  /// One for each layer.
  std::vector<CellPlane> planes;
  /// The strongest layer of each cell, the later of equals.
  std::vector<std::uint8_t> layer_map;
  /// The picture wasn't anti-aliased: the planes have been blurred, and their edges are still stairs.
  bool hard_edged = false;
};

/// Merges white, softens hard edges, and gives transparent areas that the logo encloses to the background.
LogoCoverage clean_logo_coverage(UnmixResult unmixed, PixelGrid grid, const LogoLayers& layers);

}  // namespace purnel

#pragma once

// Where has the picture spots of a colour that the palette lacks?

#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "tracer/palette/census.h"

namespace purnel {

/// In Oklab: colours nearer than this are the same to the search for rare ones.
inline constexpr double rare_colour_distance = 2.5;

/// The core pixels of one such colour, wherever they lie.
struct RareSpot {
  RealRgb colour;
  double weight = 0;
  std::size_t largest_piece = 0;
  /// Some pixel lies next to the fringe of an area against the empty sheet.
  bool touches_fringe = false;
  /// Thin and at the fringe: it may be a mere mix of two other colours. Only then are its pixels kept.
  bool suspect = false;
  std::vector<std::size_t> pixels = {};
};

/// The spots that are large and even enough to be meant, the one with the largest piece first.
std::vector<RareSpot> find_rare_spots(const RgbaImage& picture, const ColourCensus& census,
                                      std::span<const RealRgb> palette);

/// The pairs of indices, the lower first, of the colours of which `target` is a mix.
std::vector<std::pair<std::size_t, std::size_t>> blend_pairs(std::span<const RealRgb> colours,
                                                             RealRgb target);

}  // namespace purnel

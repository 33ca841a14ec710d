#include "tracer/edges/blends.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <optional>
#include <span>
#include <stdexcept>

// Both stages change the labels in place and on all cores: of other pixels they read only the labels of core
// pixels, and those never change.

namespace purnel {
namespace {

/// A colour taken as a mix of two colours of the palette.
struct Mix {
  Label from, to;
  Label nearer;
  double miss_squared;  ///< From the colour to the segment between the two.
  double length_squared;
  bool strictly_between;
};

inline Mix as_mix(RealRgb colour, const std::vector<Rgb>& palette, Label from, Label to) {
  const RealRgb start = real_rgb(palette[from]), end = real_rgb(palette[to]);
  const double along = share_along(colour, start, end), share = std::clamp(along, 0.0, 1.0);
  return {from,
          to,
          share < 0.5 ? from : to,
          squared_distance(colour - start, (end - start) * share),
          squared_distance(start, end),
          along > 0 && along < 1};
}

/// Of the mixes of any two candidates, the one that is left when each in turn takes the place of one it
/// `beats`.
template <class Beats>
Mix best_mix(RealRgb colour, const std::vector<Rgb>& palette, std::span<const Label> candidates,
             Beats beats) {
  std::optional<Mix> best;
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    for (std::size_t j = i + 1; j < candidates.size(); ++j) {
      const Mix mix = as_mix(colour, palette, candidates[i], candidates[j]);
      if (!best || beats(mix, *best)) best = mix;
    }
  }
  return best.value();
}

/// Whether the mix is less than half as far from the pixel's colour as the colour of its label is.
bool explains_far_better(const Mix& mix, RealRgb colour, Rgb own) {
  return mix.miss_squared < 0.25 * squared_distance(colour, real_rgb(own));
}

// The cautious stage.

constexpr std::size_t near_reach = 2;

Label label_from_near_cores(const QuantisedPicture& quantised, const RgbaImage& picture,
                            const PixelMask& core, std::size_t x, std::size_t y) {
  const PixelGrid grid = grid_of(picture);
  const std::size_t pixel = y * grid.width + x;
  const Label own = quantised.labels[pixel];
  const PixelBox window = grid.window(x, y, near_reach);
  std::array<Label, (2 * near_reach + 1) * (2 * near_reach + 1)> found;
  auto end = found.begin();
  for (std::size_t row = window.y0; row < window.y1; ++row) {
    for (std::size_t other = row * grid.width + window.x0; other < row * grid.width + window.x1; ++other) {
      if (!core[other]) continue;
      const Label label = quantised.labels[other];
      if (label == own) return own;
      if (label != no_label && std::find(found.begin(), end, label) == end) *end++ = label;
    }
  }
  if (end - found.begin() < 2) return own;
  const RealRgb colour = real_rgb(colour_at(picture, pixel));
  const Mix mix = best_mix(colour, quantised.palette, {found.begin(), end}, [](const Mix& a, const Mix& b) {
    return std::sqrt(a.miss_squared) < std::sqrt(b.miss_squared);
  });
  return explains_far_better(mix, colour, quantised.palette[own]) ? mix.nearer : own;
}

// The far-sighted stage.

/// A bit for each label.
using LabelSet = std::uint16_t;

/// A pixel keeps its label when a core pixel this near has it too. Candidates come from twice as far.
constexpr std::size_t keep_reach = 4;
constexpr std::size_t most_candidates = 8;
/// Misses that differ by no more are equal: greys all lie on one line, and then the shortest segment shall
/// win.
constexpr double same_miss = 1e-6;
/// A colour between two others and nearer to their segment than this share of its length is a mix of them.
constexpr double beside_share_squared = 0.0225;

/// For each pixel, the labels of the core pixels within `keep_reach`: gathered along the rows, then the
/// columns.
std::vector<LabelSet> core_labels_nearby(const LabelMap& labels, const PixelMask& core, PixelGrid grid) {
  auto in_row = zeroed_pixels<LabelSet>(labels.size()), nearby = zeroed_pixels<LabelSet>(labels.size());
  for_each_band(grid, [&](const PixelBox& band) {
    std::vector<LabelSet> padded(grid.width + 2 * keep_reach);
    for (std::size_t row = band.y0 * grid.width; row < band.y1 * grid.width; row += grid.width) {
      for (std::size_t x = 0; x < grid.width; ++x) {
        const bool counts = core[row + x] && labels[row + x] != no_label;
        padded[keep_reach + x] = counts ? static_cast<LabelSet>(1 << labels[row + x]) : 0;
      }
      for (std::size_t shift = 0; shift <= 2 * keep_reach; ++shift) {
        for (std::size_t x = 0; x < grid.width; ++x) in_row[row + x] |= padded[x + shift];
      }
    }
  });
  for_each_band(grid, [&](const PixelBox& band) {
    for (std::size_t y = band.y0; y < band.y1; ++y) {
      const PixelBox window = grid.window(0, y, keep_reach);
      for (std::size_t other = window.y0; other < window.y1; ++other) {
        for (std::size_t x = 0; x < grid.width; ++x)
          nearby[y * grid.width + x] |= in_row[other * grid.width + x];
      }
    }
  });
  return nearby;
}

/// What is near to a corner of the near window is what lies within twice the reach.
LabelSet core_labels_farther(const std::vector<LabelSet>& nearby, PixelGrid grid, std::size_t x,
                             std::size_t y) {
  const PixelBox window = grid.window(x, y, keep_reach);
  const std::size_t top = window.y0 * grid.width, bottom = (window.y1 - 1) * grid.width;
  return nearby[top + window.x0] | nearby[top + window.x1 - 1] | nearby[bottom + window.x0] |
         nearby[bottom + window.x1 - 1];
}

Label label_from_far_cores(const std::vector<Rgb>& palette, Label own, Rgb pixel_colour, LabelSet around) {
  if (std::popcount(around & ~(1u << own)) < 2) return own;
  std::array<Label, most_colours_for_strips> found;
  auto end = found.begin();
  for (Label label = 0; label < palette.size(); ++label) {
    if (around >> label & 1) *end++ = label;
  }
  std::span<Label> candidates(found.begin(), end);
  if (candidates.size() > most_candidates) {
    std::ranges::stable_sort(candidates, {},
                             [&](Label label) { return squared_distance(palette[label], pixel_colour); });
    candidates = candidates.first(most_candidates);
  }

  const RealRgb colour = real_rgb(pixel_colour);
  const Mix mix = best_mix(colour, palette, candidates, [](const Mix& a, const Mix& b) {
    return a.miss_squared < b.miss_squared - same_miss ||
           (a.miss_squared <= b.miss_squared + same_miss && a.length_squared < b.length_squared);
  });
  if (mix.from == own || mix.to == own) return own;
  const bool lies_on_it =
      mix.strictly_between && mix.miss_squared < beside_share_squared * mix.length_squared;
  return lies_on_it || explains_far_better(mix, colour, palette[own]) ? mix.nearer : own;
}

}  // namespace

void relabel_blends_by_rows(QuantisedPicture& quantised, const RgbaImage& picture, const PixelMask& core) {
  const PixelGrid grid = grid_of(picture);
  for_each_place(grid, [&](std::size_t x, std::size_t y) {
    const std::size_t pixel = y * grid.width + x;
    if (core[pixel] || quantised.labels[pixel] == no_label) return;
    quantised.labels[pixel] = label_from_near_cores(quantised, picture, core, x, y);
  });
  compact_palette(quantised);
}

void relabel_blends_by_strips(QuantisedPicture& quantised, const RgbaImage& picture, const PixelMask& core,
                              Seen seen) {
  if (quantised.palette.size() > most_colours_for_strips)
    throw std::logic_error("too many colours for strips");
  const PixelGrid grid = grid_of(picture);
  const std::vector<LabelSet> nearby = core_labels_nearby(quantised.labels, core, grid);
  for_each_place(grid, [&](std::size_t x, std::size_t y) {
    const std::size_t pixel = y * grid.width + x;
    Label& label = quantised.labels[pixel];
    if (core[pixel] || label == no_label || (nearby[pixel] >> label & 1)) return;
    label = label_from_far_cores(quantised.palette, label, colour_at(picture, pixel, seen),
                                 core_labels_farther(nearby, grid, x, y));
  });
  compact_palette(quantised);
}

}  // namespace purnel

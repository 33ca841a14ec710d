#include "tracer/labels/grey_labels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "tracer/edges/blends.h"
#include "tracer/edges/core_mask.h"
#include "tracer/palette/quantise.h"
#include "tracer/palette/touching_colours.h"
#include "tracer/pixels/luma_histogram.h"

namespace purnel {
namespace {

constexpr int most_rounds = 20;
constexpr double settled_move = 0.01;

template <class LabelOf>
LabelMap labels_by_luma(const RgbaImage& picture, LabelOf label_of) {
  std::array<Label, 256> table;
  for (int level = 0; level < 256; ++level) table[level] = label_of(level);
  LabelMap labels = zeroed_pixels<Label>(picture.pixel_count());
  for_each_pixel(grid_of(picture), [&](std::size_t pixel) {
    labels[pixel] = is_opaque(picture, pixel) ? table[luma(colour_at(picture, pixel))] : no_label;
  });
  return labels;
}

LumaHistogram lumas_of_true_greys(const RgbaImage& picture, const EdgeMasks& masks) {
  const auto core = LumaHistogram::of(picture, [&](std::size_t pixel) { return masks.solid_core[pixel]; });
  const auto solid = LumaHistogram::of(picture, [&](std::size_t pixel) { return masks.solid[pixel]; });
  return has_enough_core(core.total(), solid.total()) ? core : solid;
}

/// The first of equally near ones.
Label nearest_centre(const std::vector<double>& centres, int level) {
  auto nearest =
      std::ranges::min_element(centres, {}, [&](double centre) { return std::abs(centre - level); });
  return static_cast<Label>(nearest - centres.begin());
}

std::vector<double> evenly_spread_centres(const LumaHistogram& lumas, std::size_t count) {
  const double lowest = lumas.level_reaching(1).value_or(0);
  const double highest = lumas.level_reaching(lumas.total()).value_or(255);
  std::vector<double> centres;
  for (std::size_t i = 0; i < count; ++i) {
    centres.push_back(lowest + static_cast<double>(i) * (highest - lowest) / static_cast<double>(count - 1));
  }
  return centres;
}

/// Gives the longest move.
double move_to_means(std::vector<double>& centres, const LumaHistogram& lumas) {
  std::vector<double> sums(centres.size()), weights(centres.size());
  for (int level = 0; level < 256; ++level) {
    const Label centre = nearest_centre(centres, level);
    sums[centre] += level * lumas.pixels[level];
    weights[centre] += lumas.pixels[level];
  }
  double longest = 0;
  for (std::size_t centre = 0; centre < centres.size(); ++centre) {
    if (weights[centre] == 0) continue;
    const double mean = sums[centre] / weights[centre];
    longest = std::max(longest, std::abs(mean - centres[centre]));
    centres[centre] = mean;
  }
  return longest;
}

}  // namespace

QuantisedPicture two_level_labels(const RgbaImage& picture, std::uint8_t threshold) {
  return {labels_by_luma(picture, [&](int level) -> Label { return level < threshold; }),
          {paper_white, {0, 0, 0}}};
}

QuantisedPicture grey_level_labels(const RgbaImage& picture, const TraceOptions& options) {
  const EdgeMasks masks = edge_masks(picture, Seen::InGrey);
  const LumaHistogram lumas = lumas_of_true_greys(picture, masks);
  std::vector<double> centres = evenly_spread_centres(lumas, wanted_colours(options));
  for (int round = 0; round < most_rounds; ++round) {
    if (move_to_means(centres, lumas) <= settled_move) break;
  }

  QuantisedPicture quantised;
  quantised.labels = labels_by_luma(picture, [&](int level) { return nearest_centre(centres, level); });
  for (double centre : centres) quantised.palette.push_back(rounded_rgb({centre, centre, centre}));
  compact_palette(quantised);
  merge_touching_colours(quantised, grid_of(picture), {}, Likeness::ByRgb);
  if (options.colour_count <= most_colours_for_strips) {
    relabel_blends_by_strips(quantised, picture, masks.opaque_core, Seen::InGrey);
  } else {
    relabel_blends_by_rows(quantised, picture, masks.opaque_core);
  }
  return quantised;
}

}  // namespace purnel

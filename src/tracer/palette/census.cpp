/*
 * Bins the opaque, solid and core pixels with one shared scale, which has to be ready before them,
 * and offers the core bins for a palette if they weigh enough, else the solid ones.
 */
#include "tracer/palette/census.h"

#include <algorithm>

namespace purnel {

ColourCensus::ColourCensus(const RgbaImage& picture)
    : masks(edge_masks(picture, Seen::InColour)),
      scale(bin_key_scale(picture)),
      opaque_bins(colour_bins(picture, scale)),
      core_bins(colour_bins(picture, scale, masks.solid_core)) {
  // With equal counts the opaque bins are copied, which saves another pass over the pixels.
  const bool all_solid = static_cast<double>(std::ranges::count(masks.solid, 1)) == total_weight(opaque_bins);
  solid_bins = all_solid ? opaque_bins : colour_bins(picture, scale, masks.solid);
}

const std::vector<ColourBin>& ColourCensus::palette_bins() const {
  return has_enough_core(total_weight(core_bins), total_weight(solid_bins)) ? core_bins : solid_bins;
}

}  // namespace purnel

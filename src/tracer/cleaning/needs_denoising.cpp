#include "tracer/cleaning/needs_denoising.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "tracer/cleaning/colour_curve.h"
#include "tracer/palette/colour_boxes.h"

namespace purnel {
namespace {

/// In levels: eight colours that miss by no more explain the picture.
constexpr double flat_error = 6;
/// The error of eight colours as a share of the picture's whole spread: flat up to the first, not beyond the
/// second.
constexpr double surely_flat_share = 0.065;
constexpr double maybe_flat_share = 0.1;
/// An error that falls to this share with sixteen colours tells of a few more flat ones.
constexpr double sudden_fall = 0.1;

/// The root of the mean squared distance from a pixel to the nearest of so many colours.
double palette_error(std::span<const ColourBin> bins, std::size_t colours) {
  const std::vector<BoxColour> palette = split_colour_boxes(bins, {.most_boxes = colours});
  double sum = 0;
  for (const ColourBin& bin : bins) {
    double least = std::numeric_limits<double>::infinity();
    for (const BoxColour& box : palette) least = std::min(least, squared_distance(bin.mean, box.mean));
    sum += bin.weight * least;
  }
  return bins.empty() ? 0 : std::sqrt(sum / total_weight(bins));
}

}  // namespace

bool needs_denoising(const RgbaImage& picture) {
  const std::vector<ColourBin> bins = colour_bins(picture, bin_key_scale(picture));
  const double error = palette_error(bins, 8);
  if (error <= flat_error) return false;
  const double spread = palette_error(bins, 1);
  if (error <= surely_flat_share * spread) return false;
  const bool sixteen_explain_it = palette_error(bins, 16) <= sudden_fall * error;
  if (error > maybe_flat_share * spread) return !sixteen_explain_it || !colours_on_a_curve(picture);
  return !sixteen_explain_it && colours_on_a_curve(picture);
}

}  // namespace purnel

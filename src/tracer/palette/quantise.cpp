#include "tracer/palette/quantise.h"

#include <cmath>
#include <functional>
#include <optional>
#include <span>

#include "base/numbers.h"
#include "tracer/palette/flat_palette.h"
#include "tracer/palette/rare_colours.h"
#include "tracer/palette/refine.h"
#include "tracer/palette/touching_colours.h"
#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

using NearestSearch = std::size_t (*)(std::span<const Oklab>, Oklab);

std::vector<RealRgb> counted_palette(std::span<const ColourBin> bins, const TraceOptions& options) {
  // With this many colours, several would be spent on shades of black that nobody tells apart.
  const bool spares_dark_greys = options.colour_count >= 9 && options.colour_count <= 16;
  return box_cut_palette(
      bins, {.most_boxes = wanted_colours(options), .dark_grey_divisor = spares_dark_greys ? 3.0 : 0});
}

std::vector<RealRgb> detailed_palette(std::span<const ColourBin> bins, double detail,
                                      std::size_t least_colours) {
  const double widest_box = 96 - 88 * detail;
  return box_cut_palette(
      bins, {.most_boxes = most_palette_colours, .threshold = widest_box, .least_boxes = least_colours});
}

std::vector<RealRgb> unique_colours(std::span<const Rgb> colours) {
  std::vector<RealRgb> unique;
  for (Rgb colour : colours) {
    if (std::ranges::count(unique, real_rgb(colour)) == 0) unique.push_back(real_rgb(colour));
  }
  return unique;
}

std::vector<RealRgb> most_used_presets(std::span<const ColourBin> bins, const TraceOptions& options) {
  const std::vector<RealRgb> presets = unique_colours(options.palette_colours);
  const std::vector<Oklab> looks = srgb_to_oklab(presets);
  std::vector<BoxColour> uses;
  for (RealRgb preset : presets) uses.push_back({preset});
  for (const ColourBin& bin : bins)
    uses[nearest_oklab_weighted(looks, srgb_to_oklab(bin.mean))].weight += bin.weight;
  std::ranges::stable_sort(uses, std::greater{}, &BoxColour::weight);
  uses.resize(std::min(uses.size(), wanted_colours(options)));
  return mean_colours(uses);
}

/// The label for each colour key: the search runs once for a bin, not once for a pixel.
std::vector<Label> label_table(const ColourCensus& census, const std::vector<RealRgb>& palette,
                               std::span<const BlendRecord> blends, NearestSearch nearest) {
  std::vector<Oklab> candidates = srgb_to_oklab(palette);
  for (const BlendRecord& blend : blends) candidates.push_back(srgb_to_oklab(blend.colour));
  auto label_of = [&](RealRgb colour) {
    const std::size_t winner = nearest(candidates, srgb_to_oklab(colour));
    if (winner < palette.size()) return winner;
    const BlendRecord& blend = blends[winner - palette.size()];
    const RealRgb main = palette.at(blend.main_parent), second = palette.at(blend.second_parent);
    return main == second || share_along(colour, second, main) >= 0.5 ? blend.main_parent
                                                                      : blend.second_parent;
  };

  // A key that has solid pixels goes by their mean: a fringe would darken it.
  std::vector<Label> table(colour_key_count, no_label);
  for (const std::vector<ColourBin>* bins : {&census.solid_bins, &census.opaque_bins}) {
    for (const ColourBin& bin : *bins) {
      if (table[bin.key] == no_label) table[bin.key] = static_cast<Label>(label_of(bin.mean));
    }
  }
  return table;
}

class Quantiser {
 public:
  Quantiser(const RgbaImage& picture, const ColourCensus& census) : picture_(picture), census_(census) {}

  QuantisedPicture label_pixels(const std::vector<RealRgb>& palette, std::span<const BlendRecord> blends = {},
                                NearestSearch nearest = nearest_oklab) const {
    const std::vector<Label> table = label_table(census_, palette, blends, nearest);
    QuantisedPicture quantised{zeroed_pixels<Label>(picture_.pixel_count()), {}};
    for_each_pixel(grid_of(picture_), [&, scale = census_.scale](std::size_t pixel) {
      quantised.labels[pixel] =
          is_opaque(picture_, pixel) ? table[colour_key(colour_at(picture_, pixel), scale)] : no_label;
    });
    for (RealRgb colour : palette) quantised.palette.push_back(rounded_rgb(colour));
    compact_palette(quantised);
    return quantised;
  }

  Quantisation with_palette(const std::vector<RealRgb>& palette, Likeness likeness) const {
    Quantisation result{label_pixels(palette)};
    merge_touching_colours(result.picture, grid_of(picture_), {}, likeness);
    return result;
  }

  /// A colour for each bin is tried first; if some of them merge, they weren't true colours after all.
  Quantisation of_flat_picture(const FlatVerdict& verdict) const {
    if (verdict.exact) {
      Quantisation exact = with_rare_colours(census_.palette_bins().size());
      const std::size_t colours_before = exact.picture.palette.size();
      merge_common_colours(exact);
      if (exact.picture.palette.size() == colours_before) return exact;
    }
    Quantisation result = with_rare_colours(verdict.colour_count);
    merge_common_colours(result);
    return result;
  }

 private:
  Quantisation with_rare_colours(std::size_t base_colours) const {
    std::vector<RealRgb> palette = box_cut_palette(census_.palette_bins(), {.most_boxes = base_colours});
    const std::size_t base_count = palette.size();
    const RareColours rare = find_rare_colours(picture_, census_, palette);
    palette.insert(palette.end(), rare.colours.begin(), rare.colours.end());
    if (!rare.colours.empty()) refine_base_colours(census_.palette_bins(), palette, base_count);
    Quantisation result{label_pixels(palette, rare.blends)};
    for (RealRgb colour : rare.colours) result.rare_colours.push_back(rounded_rgb(colour));
    return result;
  }

  void merge_common_colours(Quantisation& result) const {
    merge_touching_colours(result.picture, grid_of(picture_), result.rare_colours, Likeness::ByRgb);
  }

  const RgbaImage& picture_;
  const ColourCensus& census_;
};

}  // namespace

Quantisation quantise_colours(const RgbaImage& picture, const ColourCensus& census,
                              const TraceOptions& options) {
  const Quantiser quantiser(picture, census);
  const std::vector<ColourBin>& bins = census.palette_bins();
  const double detail = std::fmin(std::fmax(options.colour_detail / 100, 0), 1);
  if (options.palette_method == PaletteMethod::Detailed) {
    const auto least_colours = to_count<std::size_t>(std::round(100 * detail));
    return quantiser.with_palette(detailed_palette(bins, detail, least_colours), Likeness::ByOklab);
  }
  if (options.palette_method == PaletteMethod::Automatic) {
    if (const auto verdict = analyse_flat_palette(bins, detail)) return quantiser.of_flat_picture(*verdict);
    return quantiser.with_palette(detailed_palette(bins, detail, 0), Likeness::ByRgb);
  }
  if (options.palette_method == PaletteMethod::Preset && !options.palette_colours.empty()) {
    return {quantiser.label_pixels(most_used_presets(bins, options), {}, nearest_oklab_weighted)};
  }
  return quantiser.with_palette(counted_palette(bins, options), Likeness::ByRgb);
}

}  // namespace purnel

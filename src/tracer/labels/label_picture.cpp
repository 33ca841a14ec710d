#include "tracer/labels/label_picture.h"

#include <algorithm>
#include <utility>

#include "tracer/edges/alpha_fringe.h"
#include "tracer/edges/blends.h"
#include "tracer/gradients/detect_gradients.h"
#include "tracer/gradients/grow_gradients.h"
#include "tracer/labels/grey_labels.h"
#include "tracer/labels/specks.h"
#include "tracer/palette/quantise.h"

namespace purnel {
namespace {

RgbaImage grey_copy(const RgbaImage& original) {
  RgbaImage picture = copy_of(original);
  for_each_pixel(grid_of(picture), [&](std::size_t pixel) {
    std::fill_n(&picture.pixels[4 * pixel], 3, luma(colour_at(picture, pixel)));
  });
  return picture;
}

GradientRegions find_gradients(const RgbaImage& picture, const TraceOptions& options) {
  if (!options.gradients || options.mode == TraceMode::BlackAndWhite) return {};
  return options.mode == TraceMode::Grayscale ? detect_gradients(grey_copy(picture))
                                              : detect_gradients(picture);
}

/// The gradients' pixels made transparent, so that no colour of the palette is spent on them.
RgbaImage without_gradients(const RgbaImage& original, const GradientRegions& regions) {
  RgbaImage picture = copy_of(original);
  for_each_pixel(grid_of(picture), [&](std::size_t pixel) {
    if (regions.gradient_at[pixel] != no_gradient) picture.pixels[4 * pixel + 3] = 0;
  });
  return picture;
}

Quantisation colour_labels(const RgbaImage& picture, const ColourCensus& census,
                           const TraceOptions& options) {
  Quantisation result = quantise_colours(picture, census, options);
  if (options.palette_method == PaletteMethod::Counted && options.colour_count <= most_colours_for_strips) {
    relabel_blends_by_strips(result.picture, picture, census.masks.opaque_core, Seen::InColour);
  } else {
    relabel_blends_by_rows(result.picture, picture, census.masks.opaque_core);
  }
  std::erase_if(result.rare_colours,
                [&](Rgb colour) { return std::ranges::count(result.picture.palette, colour) == 0; });
  return result;
}

Quantisation first_labels(CleanPicture& clean, const GradientRegions& regions, const TraceOptions& options) {
  if (options.mode == TraceMode::BlackAndWhite) return {two_level_labels(clean.picture(), options.threshold)};
  const bool grey = options.mode == TraceMode::Grayscale;
  if (regions.gradients.empty()) {
    if (grey) return {grey_level_labels(clean.picture(), options)};
    return colour_labels(clean.picture(), clean.census(), options);
  }
  const RgbaImage rest = without_gradients(clean.picture(), regions);
  if (grey) return {grey_level_labels(rest, options)};
  return colour_labels(rest, ColourCensus(rest), options);
}

/// Each gradient becomes one more colour of the palette: the one in its middle.
void add_gradient_layers(LabelledPicture& labelled, const GradientRegions& regions, PixelGrid grid) {
  QuantisedPicture& quantised = labelled.quantised;
  for_each_pixel(grid, [&](std::size_t pixel) {
    if (regions.gradient_at[pixel] == no_gradient) return;
    quantised.labels[pixel] = static_cast<Label>(quantised.palette.size() + regions.gradient_at[pixel]);
  });
  for (const LinearGradient& gradient : regions.gradients) {
    quantised.palette.push_back(
        rounded_rgb(gradient_colour_at(gradient, (gradient.start + gradient.end) / 2)));
    labelled.gradients.push_back(gradient);
  }
}

}  // namespace

LabelledPicture label_picture(CleanPicture& clean, const TraceOptions& options,
                              const std::function<void()>& checkpoint) {
  const RgbaImage& picture = clean.picture();
  const Seen seen = options.mode == TraceMode::Color ? Seen::InColour : Seen::InGrey;
  checkpoint();
  GradientRegions regions = find_gradients(picture, options);
  checkpoint();
  Quantisation first = first_labels(clean, regions, options);
  checkpoint();

  LabelledPicture labelled{std::move(first.picture), {}};
  PixelMask fringe;
  if (options.mode != TraceMode::BlackAndWhite)
    fringe = relabel_alpha_fringe(labelled.quantised, picture, seen);
  labelled.gradients.resize(labelled.quantised.palette.size());
  if (!regions.gradients.empty()) {
    grow_gradient_regions(picture, regions, labelled.quantised.labels);
    add_gradient_layers(labelled, regions, grid_of(picture));
  }
  merge_specks(labelled.quantised, options.speck_area, first.rare_colours, {picture, seen, fringe});
  checkpoint();
  return labelled;
}

}  // namespace purnel

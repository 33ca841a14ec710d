#include "tracer/layers/choose_layers.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "image/flood.h"
#include "tracer/pixels/luma_histogram.h"
#include "tracer/trace_error.h"

namespace purnel {
namespace {

/// Whoever names one white means them all.
bool is_meant_by(Rgb layer, Rgb named) {
  return colours_match(layer, named) || (is_near_white(layer) && is_near_white(named));
}

bool is_background(Rgb layer, const NamedColours& named) {
  return named.background ? is_meant_by(layer, *named.background) : is_near_white(layer);
}

bool is_fixed(Rgb layer, const NamedColours& named) {
  return std::ranges::any_of(named.fixed, [&](Rgb fixed) { return is_meant_by(layer, fixed); });
}

LabelMap erase_border_background(const QuantisedPicture& quantised, PixelGrid grid,
                                 const NamedColours& named) {
  std::vector<std::uint8_t> erasable(no_label + 1);
  for (std::size_t label = 0; label < quantised.palette.size(); ++label) {
    erasable[label] = is_background(quantised.palette[label], named);
  }
  LabelMap labels = quantised.labels;
  auto is_open = [&](std::size_t pixel) { return erasable[labels[pixel]]; };
  auto erase = [&](std::size_t pixel) { labels[pixel] = no_label; };
  for (const PixelBox& side : grid.sides()) {
    grid.for_each_in(side, [&](std::size_t seed) { flood(grid, seed, is_open, erase); });
  }
  return labels;
}

struct LayerExtents {
  std::vector<std::size_t> counts;
  std::vector<std::optional<PixelBox>> boxes;
};

LayerExtents layer_counts_and_boxes(const LabelMap& labels, PixelGrid grid, std::size_t colours) {
  LayerExtents extents{std::vector<std::size_t>(colours), std::vector<std::optional<PixelBox>>(colours)};
  for (std::size_t y = 0; y < grid.height; ++y) {
    const Label* row = &labels[y * grid.width];
    for (std::size_t x = 0, end = 0; x < grid.width; x = end) {
      while (end < grid.width && row[end] == row[x]) ++end;
      if (row[x] >= colours) continue;
      extents.counts[row[x]] += end - x;
      std::optional<PixelBox>& box = extents.boxes[row[x]];
      box = box ? PixelBox{std::min(box->x0, x), box->y0, std::max(box->x1, end), y + 1}
                : PixelBox{x, y, end, y + 1};
    }
  }
  return extents;
}

std::vector<std::size_t> layers_by_size(const std::vector<std::size_t>& counts) {
  std::vector<std::size_t> layers;
  for (std::size_t layer = 0; layer < counts.size(); ++layer) {
    if (counts[layer] > 0) layers.push_back(layer);
  }
  std::ranges::stable_sort(layers, std::greater{}, [&](std::size_t layer) { return counts[layer]; });
  return layers;
}

void reorder_by_luma(std::vector<std::size_t>& by_size, const std::vector<Rgb>& palette) {
  if (by_size.empty()) return;
  const std::size_t largest = by_size.front();
  std::ranges::sort(by_size, {},
                    [&](std::size_t layer) { return std::pair(luma_thousandths(palette[layer]), layer); });
  const auto place = static_cast<std::size_t>(std::ranges::find(by_size, largest) - by_size.begin());
  if (2 * place >= by_size.size()) std::ranges::reverse(by_size);
}

std::vector<std::uint8_t> layer_skip_mask(const std::vector<Rgb>& palette, const TraceOptions& options,
                                          const NamedColours& named) {
  // Enclosed background is spared by erasing the rest of it instead.
  const bool skips_background = options.use_background && !options.keep_enclosed_background;
  std::vector<std::uint8_t> skipped;
  for (Rgb colour : palette) {
    skipped.push_back((skips_background && is_background(colour, named)) ||
                      (!named.fixed.empty() && !is_fixed(colour, named)));
  }
  return skipped;
}

std::vector<LayerEntry> layers_to_trace(const std::vector<std::size_t>& order,
                                        const std::vector<std::uint8_t>& skipped) {
  std::vector<LayerEntry> entries;
  for (std::size_t rank = 0; rank < order.size(); ++rank) {
    if (!skipped[order[rank]]) entries.push_back({rank, order[rank]});
  }
  return entries;
}

std::vector<std::string> unmatched_fixed_colours(const std::vector<std::size_t>& layers,
                                                 const std::vector<Rgb>& palette, const TraceOptions& options,
                                                 const NamedColours& named) {
  std::vector<std::string> unmatched;
  for (std::size_t i = 0; i < named.fixed.size(); ++i) {
    auto matches = [&](std::size_t layer) { return is_meant_by(palette[layer], named.fixed[i]); };
    if (std::ranges::none_of(layers, matches)) unmatched.push_back(options.fixed_colours.at(i));
  }
  return unmatched;
}

}  // namespace

NamedColours NamedColours::of(const TraceOptions& options) {
  NamedColours named;
  for (const std::string& text : options.fixed_colours) named.fixed.push_back(option_colour(text));
  // `FlatLogo` knows no background but white.
  if (options.mode != TraceMode::FlatLogo && options.use_background && options.background_colour) {
    named.background = option_colour(*options.background_colour);
  }
  return named;
}

LayerChoice choose_layers(const QuantisedPicture& quantised, PixelGrid grid, const TraceOptions& options,
                          const NamedColours& named) {
  const std::vector<Rgb>& palette = quantised.palette;
  LayerChoice choice;
  if (options.use_background && options.keep_enclosed_background) {
    choice.erased_labels = erase_border_background(quantised, grid, named);
  }
  LayerExtents extents = layer_counts_and_boxes(
      choice.erased_labels ? *choice.erased_labels : quantised.labels, grid, palette.size());
  choice.boxes = std::move(extents.boxes);
  std::vector<std::size_t> order = layers_by_size(extents.counts);
  if (options.stacked) reorder_by_luma(order, palette);
  choice.ranks.assign(palette.size(), no_rank);
  for (std::size_t rank = 0; rank < order.size(); ++rank) choice.ranks[order[rank]] = rank;

  choice.skipped = layer_skip_mask(palette, options, named);
  choice.to_trace = layers_to_trace(order, choice.skipped);
  choice.unmatched_colours = unmatched_fixed_colours(order, palette, options, named);
  choice.background_only = choice.to_trace.empty() && choice.unmatched_colours.size() < named.fixed.size();
  return choice;
}

std::array<double, 2> luma_levels(const RgbaImage& picture, const LabelMap& labels) {
  auto level = [&](Label label, double share, int without_pixels) -> double {
    const auto lumas = LumaHistogram::of(picture, [&](std::size_t pixel) { return labels[pixel] == label; });
    return lumas.level_reaching(share * lumas.total()).value_or(without_pixels);
  };
  return {level(0, 0.98, 255), level(1, 0.02, 0)};
}

}  // namespace purnel

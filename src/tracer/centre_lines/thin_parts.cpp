#include "tracer/centre_lines/thin_parts.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "image/flood.h"
#include "tracer/centre_lines/trace_centre_lines.h"

namespace purnel {
namespace {

constexpr std::size_t most_pixels = std::size_t{1} << 26;
/// The cells that all masks of a layer may have together: rings within rings each have a box of nearly all.
constexpr std::size_t box_cells_per_pixel = 8;
constexpr std::size_t least_box_budget = std::size_t{1} << 22;

using Stretches = std::vector<PixelStretch>;

/// The open pixels that hang together with the seed, which are closed on the way.
Stretches take_group(PixelGrid grid, PixelMask& open, std::size_t seed) {
  Stretches group;
  auto take = [&](std::size_t first, std::size_t end) {
    std::fill_n(&open[first], end - first, 0);
    group.push_back({first, end});
  };
  flood_stretches(
      grid, seed, Touching::AtCornersToo, [&](std::size_t pixel) { return open[pixel]; }, take);
  return group;
}

std::size_t area_of(const Stretches& group) {
  std::size_t area = 0;
  for (auto [first, end] : group) area += end - first;
  return area;
}

float largest_over(const Stretches& cells, const DistanceMap& distances) {
  float largest = 0;
  for (auto [first, end] : cells)
    largest = std::max(largest, *std::max_element(&distances[first], &distances[end]));
  return largest;
}

/// Of a stroke whose middle has this squared distance from the pixels beside it.
double inscribed_width(float squared_distance) {
  return 2 * std::sqrt(double{squared_distance}) - 1;
}

/// How far a piece must reach beyond the body not to be a mere corner of it.
double least_overhang(double piece_width) {
  return std::fmax(1.5 * piece_width, 3);
}

RealRgb layer_colour(const LayerContext& context, std::size_t layer) {
  if (context.options.mode != TraceMode::BlackAndWhite) return real_rgb(context.quantised.palette.at(layer));
  const double level = context.luma_levels[layer == 1];
  return {level, level, level};
}

class ThinPartSearch {
 public:
  ThinPartSearch(const LayerContext& context, std::size_t layer)
      : context_(context),
        grid_{context.width, context.height},
        line_width_(context.options.line_width),
        core_depth_((1 + line_width_) / 2),
        body_reach_(core_depth_ + 0.5),
        probe_(context.picture, layer_colour(context, layer), line_width_),
        box_budget_(std::max(box_cells_per_pixel * context.labels.size(), least_box_budget)) {}

  /// False when the budget is spent.
  bool search_region(const Stretches& region) {
    const std::optional<ThinPart> part = cut_out(region);
    if (!part) return false;
    if (is_thin(*part)) {
      trace(*part, region);
    } else {
      search_thick_region(*part);
    }
    return true;
  }

  LayerCentreLines found() && { return std::move(found_); }

 private:
  std::optional<ThinPart> cut_out(const Stretches& pixels) {
    BoxMask mask = box_mask(pixels, grid_.width);
    if (mask.cells.size() > box_budget_) return std::nullopt;
    box_budget_ -= mask.cells.size();
    DistanceMap distances = inside_distance_map(mask, core_depth_ + 1);
    return ThinPart{std::move(mask), std::move(distances), area_of(pixels)};
  }

  bool is_thin(const ThinPart& part) const {
    return std::ranges::all_of(
        part.distances, [&](float depth) { return depth == 0 || inscribed_width(depth) <= line_width_; });
  }

  /// The region is opened: its core lies deeper than any line's middle, its body is the core grown back, and
  /// what the body doesn't reach is thin.
  void search_thick_region(const ThinPart& region) {
    const BoxMask& mask = region.mask;
    PixelMask cells(mask.cells.size());
    const double core_limit = core_depth_ * core_depth_, body_limit = body_reach_ * body_reach_;
    std::ranges::transform(region.distances, cells.begin(), [=](float depth) { return depth <= core_limit; });
    const DistanceMap to_core =
        distance_transform_2d(cells, mask.columns, body_reach_ + least_overhang(line_width_) + 1);
    std::ranges::transform(mask.cells, to_core, cells.begin(),
                           [=](std::uint8_t member, float way) { return member & (way > body_limit); });
    auto is_body = [&](std::size_t cell) { return mask.cells[cell] && to_core[cell] <= body_limit; };

    for (std::size_t seed = 0; (seed = find_cell(cells, 1, seed, cells.size())) < cells.size();) {
      const Stretches piece = take_group({mask.columns, mask.rows}, cells, seed);
      const double overhang = std::sqrt(double{largest_over(piece, to_core)}) - body_reach_;
      if (overhang < least_overhang(inscribed_width(largest_over(piece, region.distances)))) continue;
      if (!search_piece(piece, mask, is_body)) return;
    }
  }

  /// `cells` are those of the region's mask. False when the budget is spent.
  template <class IsBody>
  bool search_piece(const Stretches& cells, const BoxMask& region, IsBody is_body) {
    Stretches pixels;
    for (auto [first, end] : cells) {
      const std::size_t pixel = pixel_of_cell(region, first, grid_.width);
      pixels.push_back({pixel, pixel + (end - first)});
    }
    std::optional<ThinPart> piece = cut_out(pixels);
    if (!piece) return false;
    if (!is_thin(*piece)) return true;

    piece->attachments.resize(piece->mask.cells.size());
    for (std::size_t i = 0; i < cells.size(); ++i) {
      std::size_t own_cell = cell_of_pixel(piece->mask, pixels[i].first, grid_.width);
      for (std::size_t cell = cells[i].first; cell < cells[i].end; ++cell) {
        piece->attachments[own_cell++] = std::ranges::any_of(neighbours_of(cell, region), is_body);
      }
    }
    trace(*piece, pixels);
    return true;
  }

  void trace(const ThinPart& part, const Stretches& pixels) {
    std::optional<TracedShape> shape = trace_centre_lines(part, line_width_, probe_, context_.tuning);
    if (!shape) return;
    found_.shapes.push_back(std::move(*shape));
    if (found_.taken.empty()) found_.taken = empty_mask(context_.picture);
    for (auto [first, end] : pixels) std::fill_n(&found_.taken.at(first), end - first, 1);
  }

  const LayerContext& context_;
  const PixelGrid grid_;
  const double line_width_;
  const double core_depth_;
  const double body_reach_;
  const ColourProbe probe_;
  std::size_t box_budget_;
  LayerCentreLines found_;
};

}  // namespace

LayerCentreLines trace_thin_parts(const LayerContext& context, std::size_t layer) {
  const double line_width = context.options.line_width;
  if (context.labels.size() > most_pixels || !std::isfinite(line_width) || line_width <= 0) return {};
  PixelMask open = empty_mask(context.picture);
  std::ranges::transform(context.labels, open.begin(),
                         [own = static_cast<Label>(layer)](Label label) { return label == own; });

  ThinPartSearch search(context, layer);
  for (std::size_t seed = 0; (seed = find_cell(open, 1, seed, open.size())) < open.size();) {
    if (!search.search_region(take_group({context.width, context.height}, open, seed))) break;
  }
  return std::move(search).found();
}

}  // namespace purnel

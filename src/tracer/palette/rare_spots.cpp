#include "tracer/palette/rare_spots.h"

#include <algorithm>
#include <functional>
#include <tuple>

#include "image/flood.h"
#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

constexpr std::size_t most_groups = 64;
constexpr std::uint8_t no_group = 0xFF;
/// A colour is meant when it has one piece of some size, or several smaller ones as a dotted line has.
constexpr std::size_t least_single_piece = 8;
constexpr std::size_t least_big_piece = 4;
constexpr std::size_t least_big_pieces = 3;
/// With no more pixels that it surrounds on all sides, a spot is a thin line.
constexpr std::size_t thin_interior = 3;
/// A mix has at least this share of either colour, and lies this near to the line between them.
constexpr double least_mix_share = 0.12;
constexpr double most_mix_share = 0.88;
constexpr double mix_tolerance = 12;

/// Bins of nearly one colour, and how their pixels lie.
struct RareGroup {
  Oklab seed;
  double seed_weight = 0;
  ColourSum sum = {};
  std::size_t largest_piece = 0;
  std::size_t big_pieces = 0;
  std::size_t interior_pixels = 0;
  bool touches_fringe = false;
  std::vector<std::size_t> pixels = {};
};

/// The palette, and for each of its colours the heaviest bin that goes to it: a mean may lie beside the true
/// colour.
std::vector<Oklab> known_colours(std::span<const ColourBin> bins, std::span<const RealRgb> palette) {
  std::vector<Oklab> known = srgb_to_oklab(palette);
  std::vector<const ColourBin*> representatives(palette.size());
  for (const ColourBin& bin : bins) {
    const ColourBin*& heaviest = representatives.at(nearest_oklab(known, srgb_to_oklab(bin.mean)));
    if (!heaviest || bin.weight > heaviest->weight) heaviest = &bin;
  }
  for (const ColourBin* bin : representatives) {
    if (bin) known.push_back(srgb_to_oklab(bin->mean));
  }
  return known;
}

std::vector<RareGroup> group_unknown_bins(std::vector<ColourBin> bins, const std::vector<Oklab>& known,
                                          std::vector<std::uint8_t>& group_of_key) {
  std::ranges::stable_sort(bins, std::greater{}, &ColourBin::weight);
  std::vector<RareGroup> groups;
  for (const ColourBin& bin : bins) {
    const Oklab look = srgb_to_oklab(bin.mean);
    auto is_near = [&](Oklab other) { return distance(look, other) < rare_colour_distance; };
    if (std::ranges::any_of(known, is_near)) continue;
    const auto group =
        static_cast<std::size_t>(std::ranges::find_if(groups, is_near, &RareGroup::seed) - groups.begin());
    if (group == most_groups) continue;
    if (group == groups.size()) groups.push_back({look, bin.weight});
    groups[group].sum.add(bin);
    group_of_key[bin.key] = static_cast<std::uint8_t>(group);
  }
  return groups;
}

void measure_groups(std::vector<RareGroup>& groups, const std::vector<std::uint8_t>& group_of_key,
                    const RgbaImage& picture, const ColourCensus& census) {
  const PixelGrid grid = grid_of(picture);
  std::vector<std::uint8_t> group_at(picture.pixel_count());
  for_each_pixel(grid, [&](std::size_t pixel) {
    group_at[pixel] = census.masks.solid_core[pixel]
                          ? group_of_key[colour_key(colour_at(picture, pixel), census.scale)]
                          : no_group;
  });

  std::vector<bool> visited(group_at.size());
  for (std::size_t seed = 0; seed < group_at.size(); ++seed) {
    if (group_at[seed] == no_group || visited[seed]) continue;
    RareGroup& group = groups[group_at[seed]];
    auto is_member = [&](std::size_t pixel) { return group_at[pixel] == group_at[seed]; };
    auto is_open = [&](std::size_t pixel) { return is_member(pixel) && !visited[pixel]; };
    std::size_t size = 0;
    flood(grid, seed, is_open, [&](std::size_t pixel) {
      visited[pixel] = true;
      ++size;
      int neighbours = 0;
      grid.for_each_neighbour(pixel, [&](std::size_t other) { neighbours += is_member(other); });
      group.interior_pixels += neighbours == 4;
      grid.for_each_in(grid.window(pixel, 1), [&](std::size_t other) {
        if (is_opaque(picture, other) && !census.masks.solid[other]) group.touches_fringe = true;
      });
      if (group.interior_pixels <= thin_interior) group.pixels.push_back(pixel);
    });
    group.largest_piece = std::max(group.largest_piece, size);
    group.big_pieces += size >= least_big_piece;
  }
}

bool is_meant(const RareGroup& group, std::span<const RealRgb> palette) {
  const bool even = group.seed_weight >= 0.5 * group.sum.weight;
  const bool large = group.largest_piece >= least_single_piece || group.big_pieces >= least_big_pieces;
  return even && large &&
         (group.interior_pixels > thin_interior || blend_pairs(palette, group.sum.mean()).empty());
}

}  // namespace

std::vector<RareSpot> find_rare_spots(const RgbaImage& picture, const ColourCensus& census,
                                      std::span<const RealRgb> palette) {
  std::vector<std::uint8_t> group_of_key(colour_key_count, no_group);
  std::vector<RareGroup> groups =
      group_unknown_bins(census.core_bins, known_colours(census.core_bins, palette), group_of_key);
  if (groups.empty()) return {};
  measure_groups(groups, group_of_key, picture, census);

  std::vector<RareSpot> spots;
  for (RareGroup& group : groups) {
    if (!is_meant(group, palette)) continue;
    RareSpot spot{group.sum.mean(), group.sum.weight, group.largest_piece, group.touches_fringe};
    spot.suspect = group.touches_fringe && group.interior_pixels <= thin_interior;
    if (spot.suspect) spot.pixels = std::move(group.pixels);
    spots.push_back(std::move(spot));
  }
  std::ranges::stable_sort(spots, [](const RareSpot& a, const RareSpot& b) {
    return std::tie(b.largest_piece, b.weight, a.colour.r, a.colour.g, a.colour.b) <
           std::tie(a.largest_piece, a.weight, b.colour.r, b.colour.g, b.colour.b);
  });
  return spots;
}

std::vector<std::pair<std::size_t, std::size_t>> blend_pairs(std::span<const RealRgb> colours,
                                                             RealRgb target) {
  std::vector<std::pair<std::size_t, std::size_t>> pairs;
  for (std::size_t i = 0; i < colours.size(); ++i) {
    for (std::size_t j = i + 1; j < colours.size(); ++j) {
      const double share = share_along(target, colours[i], colours[j]);
      if (share < least_mix_share || share > most_mix_share) continue;
      const RealRgb mix = colours[i] + (colours[j] - colours[i]) * share;
      if (squared_distance(target, mix) < mix_tolerance * mix_tolerance) pairs.emplace_back(i, j);
    }
  }
  return pairs;
}

}  // namespace purnel

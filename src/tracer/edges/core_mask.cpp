#include "tracer/edges/core_mask.h"

#include <cstdint>

#include "tracer/edges/alpha_fringe.h"

namespace purnel {
namespace {

/// Sides that are no farther apart are one colour with noise.
constexpr int same_side_distance = 20;

/// Whether `middle` lies between 6 % and 94 % of the way from one side to the other, and less than a quarter
/// of that way beside it. In whole numbers, so exactly.
inline bool is_mix(Rgb middle, Rgb from, Rgb to) {
  const std::int64_t way_squared = squared_distance(from, to);
  if (way_squared <= same_side_distance * same_side_distance) return false;
  const std::int64_t along = (middle.r - from.r) * (to.r - from.r) + (middle.g - from.g) * (to.g - from.g) +
                             (middle.b - from.b) * (to.b - from.b);
  if (100 * along <= 6 * way_squared || 100 * along >= 94 * way_squared) return false;
  return 16 * (squared_distance(middle, from) * way_squared - along * along) < way_squared * way_squared;
}

}  // namespace

PixelMask core_mask(const RgbaImage& picture, const PixelMask& members) {
  const PixelGrid grid = grid_of(picture);
  PixelMask core = empty_mask(picture);
  for_each_place(grid, [&](std::size_t x, std::size_t y) {
    const std::size_t pixel = y * grid.width + x;
    if (!members[pixel]) return;
    auto is_mix_across = [&](std::size_t step) {
      return is_mix(colour_at(picture, pixel), colour_at(picture, pixel - step),
                    colour_at(picture, pixel + step)) &&
             members[pixel - step] && members[pixel + step];
    };
    const bool inner_column = x > 0 && x + 1 < grid.width, inner_row = y > 0 && y + 1 < grid.height;
    core[pixel] =
        !((inner_column && is_mix_across(1)) || (inner_row && is_mix_across(grid.width)) ||
          (inner_column && inner_row && (is_mix_across(grid.width + 1) || is_mix_across(grid.width - 1))));
  });
  return core;
}

EdgeMasks edge_masks(const RgbaImage& picture, Seen seen) {
  PixelMask opaque = empty_mask(picture);
  for_each_pixel(grid_of(picture), [&](std::size_t pixel) { opaque[pixel] = is_opaque(picture, pixel); });
  EdgeMasks masks;
  masks.solid = solid_mask(picture, seen);
  masks.opaque_core = core_mask(picture, opaque);
  masks.solid_core = masks.solid == opaque ? masks.opaque_core : core_mask(picture, masks.solid);
  return masks;
}

}  // namespace purnel

#include "tracer/gradients/grow_gradients.h"

#include <array>
#include <optional>
#include <vector>

#include "tracer/gradients/pixel_set.h"

namespace purnel {
namespace {

constexpr int passes = 2;
/// In levels of any one channel: a colour no farther from the gradient's is not told from it.
constexpr double like_gradient = 16;

struct Step {
  int right, down;
};
constexpr std::array<Step, 4> steps_to_neighbours = {{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};

struct Decision {
  std::size_t pixel;
  GradientIndex gradient;
  Label label;
};

std::optional<Decision> decide(const RgbaImage& picture, const GradientRegions& regions,
                               const LabelMap& labels, std::size_t x, std::size_t y) {
  const PixelGrid grid = grid_of(picture);
  auto is_plain = [&](std::size_t pixel) {
    return regions.gradient_at[pixel] == no_gradient && is_opaque(picture, pixel);
  };

  const std::size_t pixel = y * grid.width + x;
  if (!is_plain(pixel)) return std::nullopt;
  for (const auto [right, down] : steps_to_neighbours) {
    const std::optional<std::size_t> neighbour = grid.pixel_beside(x, y, right, down);
    if (!neighbour || regions.gradient_at[*neighbour] == no_gradient) continue;
    const Decision joins = {pixel, regions.gradient_at[*neighbour], labels[pixel]};
    const RealRgb colour = real_rgb(colour_at(picture, pixel));
    const RealRgb ramp = gradient_colour_at(regions.gradients[joins.gradient], pixel_centre(x, y));

    if (const auto far = grid.pixel_beside(x, y, -2 * right, -2 * down); far && is_plain(*far)) {
      const RealRgb beyond = real_rgb(colour_at(picture, *far));
      if (channel_distance(beyond, ramp) > like_gradient) {
        if (share_along(colour, ramp, beyond) < 0.5) return joins;
        if (labels[*far] == no_label) return std::nullopt;
        return Decision{pixel, no_gradient, labels[*far]};
      }
    }
    return channel_distance(colour, ramp) <= like_gradient ? std::optional(joins) : std::nullopt;
  }
  return std::nullopt;
}

}  // namespace

void grow_gradient_regions(const RgbaImage& picture, GradientRegions& regions, LabelMap& labels) {
  for (int pass = 0; pass < passes; ++pass) {
    const auto rows = parallel_map(picture.height, [&](std::size_t y) {
      std::vector<Decision> decisions;
      for (std::size_t x = 0; x < picture.width; ++x) {
        if (const auto decision = decide(picture, regions, labels, x, y)) decisions.push_back(*decision);
      }
      return decisions;
    });
    for (const std::vector<Decision>& row : rows) {
      for (const Decision& decision : row) {
        regions.gradient_at[decision.pixel] = decision.gradient;
        labels[decision.pixel] = decision.label;
      }
    }
  }
}

}  // namespace purnel

#include "tracer/gradients/detect_gradients.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "tracer/gradients/fit_gradient.h"
#include "tracer/pixels/flood.h"

namespace purnel {
namespace {

constexpr std::size_t most_gradients = 1000;
/// In pixels: less is too little to tell a ramp by.
constexpr std::size_t least_area = 400;

// In levels of any one channel.
constexpr int smooth_step = 8;
constexpr int flat_change = 1;
constexpr double member_error = 6;
constexpr double most_mean_error = 3.5;
constexpr double spreading_error = 10;

using Pixels = std::vector<std::size_t>;

/// Over how many pixels a ramp must show a change.
std::size_t probe_distance(PixelGrid grid) {
  return std::clamp<std::size_t>(std::min(grid.width, grid.height) / 32, 4, 64);
}

/// Pixels that are smooth close by, but whose colour changes farther away.
PixelMask ramp_candidates(const RgbaImage& picture) {
  const PixelGrid grid = grid_of(picture);
  const int straight = static_cast<int>(probe_distance(grid)), slanted = 3 * straight / 4;
  PixelMask candidates = empty_mask(picture);
  for_each_place(grid, [&](std::size_t x, std::size_t y) {
    const std::size_t pixel = y * grid.width + x;
    if (!is_opaque(picture, pixel)) return;
    const Rgb colour = colour_at(picture, pixel);
    auto is_rough = [&](int right, int down) {
      const std::optional<std::size_t> other = grid.pixel_beside(x, y, right, down);
      return other && (!is_opaque(picture, *other) ||
                       channel_distance(colour, colour_at(picture, *other)) > smooth_step);
    };
    auto differs = [&](int right, int down) {
      const std::optional<std::size_t> other = grid.pixel_beside(x, y, right, down);
      return other && is_opaque(picture, *other) &&
             channel_distance(colour, colour_at(picture, *other)) > flat_change;
    };
    candidates[pixel] = (differs(-straight, 0) || differs(straight, 0) || differs(0, -straight) ||
                         differs(0, straight) || differs(-slanted, -slanted) || differs(slanted, -slanted) ||
                         differs(-slanted, slanted) || differs(slanted, slanted)) &&
                        !(is_rough(-1, 0) || is_rough(1, 0) || is_rough(0, -1) || is_rough(0, 1));
  });
  return candidates;
}

/// Takes the candidates that hang together with `seed` out of the mask.
template <class Visit>
void take_region(PixelMask& candidates, PixelGrid grid, std::size_t seed, Visit visit) {
  auto is_open = [&](std::size_t pixel) { return candidates[pixel]; };
  flood(grid, seed, is_open, [&](std::size_t pixel) {
    candidates[pixel] = false;
    visit(pixel);
  });
}

/// The first pixels of the regions that are large enough: the largest first, then the later.
Pixels region_seeds(PixelMask candidates, PixelGrid grid) {
  std::vector<std::pair<std::size_t, std::size_t>> regions;
  for (std::size_t seed = 0; seed < candidates.size(); ++seed) {
    if (!candidates[seed]) continue;
    std::size_t size = 0;
    take_region(candidates, grid, seed, [&](std::size_t) { ++size; });
    if (size >= least_area) regions.emplace_back(size, seed);
  }
  std::ranges::sort(regions, std::greater{});
  Pixels seeds;
  for (const auto& [size, seed] : regions) seeds.push_back(seed);
  return seeds;
}

class GradientDetector {
 public:
  explicit GradientDetector(const RgbaImage& picture)
      : picture_(picture),
        grid_(grid_of(picture)),
        rim_(probe_distance(grid_) + 2),
        candidates_(ramp_candidates(picture)),
        in_core_(empty_mask(picture)),
        found_{{}, std::vector<GradientIndex>(picture.pixel_count(), no_gradient)} {}

  GradientRegions detect() && {
    for (std::size_t seed : region_seeds(candidates_, grid_)) {
      if (found_.gradients.size() == most_gradients) break;
      // An earlier gradient may have spread into the region.
      Pixels region;
      take_region(candidates_, grid_, seed, [&](std::size_t pixel) { region.push_back(pixel); });
      if (region.size() >= least_area) try_region(region);
    }
    return std::move(found_);
  }

 private:
  void try_region(const Pixels& region) {
    const Pixels core = core_of(region);
    const Pixels& samples = core.size() >= least_area ? core : region;
    std::optional<LinearGradient> gradient = fit_gradient(picture_, samples);
    if (!gradient) return;
    extend_gradient(*gradient, grid_, region, 1.5 * static_cast<double>(rim_));

    const auto fitting_samples = std::ranges::count_if(
        samples, [&](std::size_t pixel) { return error(*gradient, pixel) <= member_error; });
    if (4 * static_cast<std::size_t>(fitting_samples) < 3 * samples.size()) return;
    Pixels members;
    double error_sum = 0;
    for (std::size_t pixel : region) {
      const double miss = error(*gradient, pixel);
      if (miss > member_error) continue;
      members.push_back(pixel);
      error_sum += miss;
    }
    if (members.size() < least_area || error_sum / static_cast<double>(members.size()) > most_mean_error)
      return;
    accept(*gradient, members);
  }

  /// The region without its rim, where a flat colour beside an edge passes for a ramp. The picture's border
  /// makes no rim.
  Pixels core_of(const Pixels& region) {
    for (std::size_t pixel : region) in_core_[pixel] = true;
    Pixels peeled;
    for (std::size_t pixel : region) {
      bool at_edge = false;
      grid_.for_each_neighbour(pixel, [&](std::size_t other) { at_edge = at_edge || !in_core_[other]; });
      if (at_edge) peeled.push_back(pixel);
    }
    for (std::size_t pixel : peeled) in_core_[pixel] = false;
    for (std::size_t depth = 2; depth <= rim_; ++depth) {
      for (std::size_t pixel : std::exchange(peeled, {})) {
        grid_.for_each_neighbour(pixel, [&](std::size_t other) {
          if (std::exchange(in_core_[other], false)) peeled.push_back(other);
        });
      }
    }
    Pixels core;
    for (std::size_t pixel : region) {
      if (std::exchange(in_core_[pixel], false)) core.push_back(pixel);
    }
    return core;
  }

  double error(const LinearGradient& gradient, std::size_t pixel) const {
    return channel_distance(real_rgb(colour_at(picture_, pixel)),
                            gradient_colour_at(gradient, centre_of(grid_, pixel)));
  }

  /// From its members the gradient spreads over all that it still describes.
  void accept(const LinearGradient& gradient, const Pixels& members) {
    const auto index = static_cast<GradientIndex>(found_.gradients.size());
    auto is_open = [&](std::size_t pixel) {
      return found_.gradient_at[pixel] == no_gradient && is_opaque(picture_, pixel) &&
             error(gradient, pixel) <= spreading_error;
    };
    auto take = [&](std::size_t pixel) {
      found_.gradient_at[pixel] = index;
      candidates_[pixel] = false;
    };
    for (std::size_t member : members) flood(grid_, member, is_open, take);
    found_.gradients.push_back(gradient);
  }

  const RgbaImage& picture_;
  PixelGrid grid_;
  std::size_t rim_;
  /// Those that no region and no gradient has taken yet.
  PixelMask candidates_;
  /// Clear outside `core_of`.
  PixelMask in_core_;
  GradientRegions found_;
};

}  // namespace

GradientRegions detect_gradients(const RgbaImage& picture) {
  return GradientDetector(picture).detect();
}

}  // namespace purnel

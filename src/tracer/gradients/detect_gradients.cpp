#include "tracer/gradients/detect_gradients.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "image/flood.h"
#include "tracer/gradients/fit_gradient.h"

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
        marked_(empty_mask(picture)),
        found_{{}, std::vector<GradientIndex>(picture.pixel_count(), no_gradient)} {}

  GradientRegions detect() && {
    for (std::size_t seed : region_seeds(candidates_, grid_)) {
      if (found_.gradients.size() == most_gradients) break;
      // An earlier gradient may have spread into the region.
      PixelSet region(grid_);
      take_region(candidates_, grid_, seed, [&](std::size_t pixel) { region.add(pixel); });
      if (region.size() >= least_area) try_region(region);
    }
    return std::move(found_);
  }

 private:
  void try_region(const PixelSet& region) {
    const PixelSet core = core_of(region);
    const PixelSet& samples = core.size() >= least_area ? core : region;
    std::optional<LinearGradient> gradient = fit_gradient(picture_, samples);
    if (!gradient) return;
    extend_gradient(*gradient, region, 1.5 * static_cast<double>(rim_));

    PixelSet members(grid_);
    double error_sum = 0;
    region.for_each([&](std::size_t pixel, Point centre) {
      const double miss = error(*gradient, pixel, centre);
      if (miss > member_error) return;
      members.add(pixel);
      error_sum += miss;
    });
    if (members.size() < least_area || error_sum / static_cast<double>(members.size()) > most_mean_error)
      return;
    if (4 * count_in_both(members, samples) >= 3 * samples.size()) accept(*gradient, members);
  }

  std::size_t count_in_both(const PixelSet& a, const PixelSet& b) {
    std::size_t count = 0;
    mark(a, true);
    b.for_each([&](std::size_t pixel, Point) { count += marked_[pixel]; });
    mark(a, false);
    return count;
  }

  void mark(const PixelSet& pixels, bool value) {
    pixels.for_each([marks = marked_.data(), value](std::size_t pixel, Point) { marks[pixel] = value; });
  }

  /// The region without its rim, where a flat colour beside an edge passes for a ramp. The picture's border
  /// makes no rim.
  PixelSet core_of(const PixelSet& region) {
    mark(region, true);
    Pixels outermost;
    region.for_each_neighbour([&](std::size_t pixel, std::size_t neighbour) {
      if (!marked_[neighbour]) outermost.push_back(pixel);
    });
    Pixels peeled;
    auto peel = [&](std::size_t pixel) {
      if (std::exchange(marked_[pixel], false)) peeled.push_back(pixel);
    };
    std::ranges::for_each(outermost, peel);
    for (std::size_t depth = 2; depth <= rim_; ++depth) {
      for (std::size_t pixel : std::exchange(peeled, {})) grid_.for_each_neighbour(pixel, peel);
    }
    PixelSet core(grid_);
    region.for_each([&](std::size_t pixel, Point) {
      if (std::exchange(marked_[pixel], false)) core.add(pixel);
    });
    return core;
  }

  double error(const LinearGradient& gradient, std::size_t pixel, Point centre) const {
    return channel_distance(real_rgb(colour_at(picture_, pixel)), gradient_colour_at(gradient, centre));
  }

  /// From its members the gradient spreads over all that it still describes.
  void accept(const LinearGradient& gradient, const PixelSet& members) {
    const auto index = static_cast<GradientIndex>(found_.gradients.size());
    auto is_open = [&](std::size_t pixel) {
      return found_.gradient_at[pixel] == no_gradient && is_opaque(picture_, pixel) &&
             error(gradient, pixel, pixel_centre(pixel % grid_.width, pixel / grid_.width)) <=
                 spreading_error;
    };
    auto take = [&](std::size_t pixel) {
      found_.gradient_at[pixel] = index;
      candidates_[pixel] = false;
    };
    members.for_each([&](std::size_t pixel, Point) { take(pixel); });
    members.for_each_neighbour([&](std::size_t, std::size_t neighbour) {
      if (found_.gradient_at[neighbour] == no_gradient) flood(grid_, neighbour, is_open, take);
    });
    found_.gradients.push_back(gradient);
  }

  const RgbaImage& picture_;
  PixelGrid grid_;
  std::size_t rim_;
  /// Those that no region and no gradient has taken yet.
  PixelMask candidates_;
  /// For the step at hand, which leaves it clear.
  PixelMask marked_;
  GradientRegions found_;
};

}  // namespace

GradientRegions detect_gradients(const RgbaImage& picture) {
  return GradientDetector(picture).detect();
}

}  // namespace purnel

#include "tracer/palette/refine.h"

#include <algorithm>

#include "base/parallel.h"
#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

constexpr int most_rounds = 12;
constexpr int rounds_beside_rare_colours = 4;
constexpr double settled_move = 0.5;
constexpr std::size_t bins_per_job = 2048;

class Refiner {
 public:
  explicit Refiner(std::span<const ColourBin> bins) : bins_(bins) {
    for (const ColourBin& bin : bins) looks_.push_back(srgb_to_oklab(bin.mean));
  }

  /// One round for the first `movable` colours. Gives the square of the longest move.
  double move_to_means(std::vector<RealRgb>& palette, std::size_t movable) const {
    const std::vector<std::size_t> nearest = nearest_colours(srgb_to_oklab(palette));
    std::vector<ColourSum> sums(palette.size());
    for (std::size_t bin = 0; bin < bins_.size(); ++bin) sums.at(nearest[bin]).add(bins_[bin]);
    double longest = 0;
    for (std::size_t colour = 0; colour < movable; ++colour) {
      if (sums[colour].weight <= 0) continue;
      longest = std::max(longest, squared_distance(palette[colour], sums[colour].mean()));
      palette[colour] = sums[colour].mean();
    }
    return longest;
  }

 private:
  std::vector<std::size_t> nearest_colours(const std::vector<Oklab>& palette) const {
    std::vector<std::size_t> nearest(bins_.size());
    parallel_for((bins_.size() + bins_per_job - 1) / bins_per_job, [&](std::size_t job) {
      for (std::size_t bin = job * bins_per_job; bin < std::min((job + 1) * bins_per_job, bins_.size());
           ++bin) {
        nearest[bin] = nearest_oklab(palette, looks_[bin]);
      }
    });
    return nearest;
  }

  std::span<const ColourBin> bins_;
  std::vector<Oklab> looks_;
};

}  // namespace

void refine_palette(std::span<const ColourBin> bins, std::vector<RealRgb>& palette) {
  const Refiner refiner(bins);
  for (int round = 0; round < most_rounds; ++round) {
    if (refiner.move_to_means(palette, palette.size()) < settled_move * settled_move) break;
  }
}

void refine_base_colours(std::span<const ColourBin> bins, std::vector<RealRgb>& palette,
                         std::size_t base_count) {
  const Refiner refiner(bins);
  for (int round = 0; round < rounds_beside_rare_colours; ++round) refiner.move_to_means(palette, base_count);
}

std::vector<RealRgb> box_cut_palette(std::span<const ColourBin> bins, const BoxSplitting& splitting) {
  std::vector<RealRgb> palette = mean_colours(split_colour_boxes(bins, splitting));
  refine_palette(bins, palette);
  return palette;
}

}  // namespace purnel

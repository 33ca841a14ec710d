#include "tracer/cleaning/block_grid.h"

#include <algorithm>
#include <array>
#include <vector>

#include "tracer/pixels/tally.h"

namespace purnel {
namespace {

constexpr std::size_t least_side = 32;
/// Steps are counted over two blocks: a grid must show in both, which a single line of the picture can't.
constexpr std::size_t period = 2 * block_side;
/// A step of luma this large is an edge of the picture.
constexpr int real_edge = 16;
constexpr double least_seam_contrast = 1.5;

/// An axis has a sum of steps and their number for each place in the period.
constexpr std::size_t counters_per_axis = 2 * period;

/// The counters of the columns, then those of the rows.
std::vector<std::uint64_t> step_statistics(const RgbaImage& picture) {
  return tally(grid_of(picture), 2 * counters_per_axis, [&](std::uint64_t* counters, PixelBox rows) {
    constexpr int not_opaque = -1000;
    auto count_step = [](std::uint64_t* place, int from, int to) {
      const int step = std::abs(to - from);
      const bool counts = (step < real_edge) & (to != not_opaque);
      place[0] += counts ? step : 0;
      place[1] += counts;
    };
    const std::size_t width = picture.width;
    auto luma_at = [&](std::size_t x, std::size_t y) {
      return alpha_at(picture, y * width + x) == 255 ? luma(colour_at(picture, y * width + x)) : not_opaque;
    };

    std::vector<int> above(width, not_opaque);
    for (std::size_t x = 0; rows.y0 > 0 && x < width; ++x) above[x] = luma_at(x, rows.y0 - 1);
    for (std::size_t y = rows.y0; y < rows.y1; ++y) {
      int left = not_opaque;
      for (std::size_t x = 0; x < width; ++x) {
        const int here = luma_at(x, y);
        count_step(counters + 2 * (x % period), left, here);
        count_step(counters + counters_per_axis + 2 * (y % period), above[x], here);
        left = above[x] = here;
      }
    }
  });
}

struct BlockPhase {
  std::size_t phase;
  double excess;
  bool isolated;  ///< There are no steps at all but at the seams.
};

std::optional<BlockPhase> detect_block_phase(const std::uint64_t* counters) {
  std::array<double, period> mean;
  for (std::size_t place = 0; place < period; ++place) {
    if (counters[2 * place + 1] == 0) return std::nullopt;
    mean[place] = static_cast<double>(counters[2 * place]) / static_cast<double>(counters[2 * place + 1]);
  }
  auto score = [&](std::size_t phase) { return std::min(mean[phase], mean[phase + block_side]); };
  std::size_t best = 0;
  for (std::size_t phase = 1; phase < block_side; ++phase) {
    if (score(phase) >= score(best)) best = phase;
  }
  double ordinary = 0;
  for (std::size_t place = 0; place < period; ++place) {
    if (place % block_side != best) ordinary += mean[place];
  }
  ordinary /= period - 2;
  if (score(best) <= least_seam_contrast * ordinary) return std::nullopt;
  return BlockPhase{best, (mean[best] + mean[best + block_side]) / 2 - ordinary, ordinary == 0};
}

}  // namespace

std::optional<BlockGrid> find_block_grid(const RgbaImage& picture) {
  if (picture.width < least_side || picture.height < least_side) return std::nullopt;
  const std::vector<std::uint64_t> counters = step_statistics(picture);
  const std::optional<BlockPhase> columns = detect_block_phase(&counters[0]);
  const std::optional<BlockPhase> rows = detect_block_phase(&counters[counters_per_axis]);
  if (!columns || !rows || (columns->isolated && rows->isolated)) return std::nullopt;
  return BlockGrid{columns->phase, rows->phase, std::min(columns->excess, rows->excess)};
}

}  // namespace purnel

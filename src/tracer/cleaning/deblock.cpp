#include "tracer/cleaning/deblock.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

#include "base/parallel.h"
#include "tracer/cleaning/block_grid.h"

namespace purnel {
namespace {

constexpr double least_strength = 2.5;
constexpr double most_strength = 16;
/// The ramp reaches this many pixels to either side of a seam.
constexpr std::size_t ramp_reach = 4;
constexpr std::size_t seams_per_band = 8;

/// A channel in sixteenths of a level, so that the second pass doesn't work on what the first one has
/// rounded.
using Fine = std::int16_t;
constexpr int fine_per_level = 16;

/// Half away from zero, without the call that `std::round` costs.
inline int nearest_whole(double value) {
  const int whole = static_cast<int>(value);
  return whole + static_cast<int>(2 * (value - whole));
}

/// The seams that have the whole ramp within `length`.
std::vector<std::size_t> seam_positions(std::size_t length, std::size_t phase) {
  std::vector<std::size_t> seams;
  for (std::size_t seam = phase < ramp_reach ? phase + block_side : phase; seam + ramp_reach <= length;
       seam += block_side) {
    seams.push_back(seam);
  }
  return seams;
}

struct Span {
  std::size_t first, end;
};

/// The blocks that cover `wanted`, the outermost ones cut off at the picture's border.
std::vector<Span> block_spans(Span wanted, std::size_t length, std::size_t phase) {
  std::vector<Span> spans;
  for (std::size_t end = phase == 0 ? block_side : phase; end < wanted.end + block_side; end += block_side) {
    if (end > wanted.first) spans.push_back({end - std::min(end, block_side), std::min(end, length)});
  }
  return spans;
}

/// The piece of a seam that one block has: some lines of eight pixels, each across the seam.
struct SeamSegment {
  Fine* seam;  ///< The first line's first pixel behind the seam: red, green, blue, alpha.
  std::ptrdiff_t across, along;
  std::ptrdiff_t lines;

  Fine& at(std::ptrdiff_t line, std::ptrdiff_t place, int channel) const {
    return seam[line * along + place * across + channel];
  }
};

class SeamFilter {
 public:
  SeamFilter(const Deblocking& settings, double excess)
      : strength_(std::clamp(settings.strength_factor * excess, least_strength, most_strength)),
        leeway_(strength_ * settings.clamp_factor),
        activity_limit_(settings.activity_limit * fine_per_level) {}

  void smooth(const SeamSegment& segment) const {
    std::array<std::array<double, block_side>, 3> steps;
    std::array<double, 3> mean{};
    for (int channel = 0; channel < 3; ++channel) {
      for (std::ptrdiff_t line = 0; line < segment.lines; ++line) {
        mean[channel] += steps[channel][line] = step_at(segment, line, channel);
      }
      mean[channel] /= static_cast<double>(segment.lines);
      if (std::abs(mean[channel]) >= strength_) return;
    }
    if (!is_calm_and_opaque(segment)) return;
    for (int channel = 0; channel < 3; ++channel) {
      for (std::ptrdiff_t line = 0; line < segment.lines; ++line) {
        const double step =
            std::clamp(steps[channel][line] - mean[channel], -leeway_, leeway_) + mean[channel];
        if (step != 0) spread(segment, line, channel, step);
      }
    }
  }

 private:
  static constexpr std::ptrdiff_t reach = ramp_reach;

  /// In levels: the jump across the seam less the mean of the slopes beside it.
  static double step_at(const SeamSegment& segment, std::ptrdiff_t line, int channel) {
    auto value = [&](std::ptrdiff_t place) { return segment.at(line, place, channel); };
    return (2 * (value(0) - value(-1)) - (value(-1) - value(-2)) - (value(1) - value(0))) /
           (2.0 * fine_per_level);
  }

  bool is_calm_and_opaque(const SeamSegment& segment) const {
    auto is_steep = [&](const Fine* a, const Fine* b) {
      return std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])}) >=
             activity_limit_;
    };
    for (std::ptrdiff_t line = 0; line < segment.lines; ++line) {
      for (std::ptrdiff_t place = -reach; place < reach; ++place) {
        const Fine* pixel = &segment.at(line, place, 0);
        if (pixel[3] != 255 * fine_per_level) return false;
        if (place != -reach && place != 0 && is_steep(pixel, pixel - segment.across)) return false;
        if (line > 0 && is_steep(pixel, pixel - segment.along)) return false;
      }
    }
    return true;
  }

  static void spread(const SeamSegment& segment, std::ptrdiff_t line, int channel, double step) {
    for (std::ptrdiff_t away = 0; away < reach; ++away) {
      const double share = (static_cast<double>(reach - away) - 0.5) / block_side;
      const int change = nearest_whole(step * (share * fine_per_level));
      Fine &before = segment.at(line, -1 - away, channel), &behind = segment.at(line, away, channel);
      before = static_cast<Fine>(before + change);
      behind = static_cast<Fine>(behind - change);
    }
  }

  double strength_;
  double leeway_;
  int activity_limit_;
};

/// Rows that one job writes. No ramp of a horizontal seam reaches out of its band.
struct Band {
  Span rows;
  std::vector<std::size_t> seams = {};
};

std::vector<Band> make_bands(std::size_t height, std::size_t phase) {
  std::vector<Band> bands = {{{0, height}}};
  for (std::size_t seam : seam_positions(height, phase)) {
    if (bands.back().seams.size() == seams_per_band) {
      bands.back().rows.end = seam - ramp_reach;
      bands.push_back({{seam - ramp_reach, height}});
    }
    bands.back().seams.push_back(seam);
  }
  return bands;
}

/// Works on whole blocks of the input, also where they reach into the next band: no band waits for another.
void deblock_band(const RgbaImage& picture, const BlockGrid& grid, const SeamFilter& filter, const Band& band,
                  RgbaImage& output) {
  const std::vector<Span> block_rows = block_spans(band.rows, picture.height, grid.row_phase);
  const Span window = {block_rows.front().first, block_rows.back().end};
  std::vector<Fine> work(picture.at(0, window.first), picture.at(0, window.end));
  for (Fine& value : work) value = static_cast<Fine>(value * fine_per_level);
  const std::ptrdiff_t next_column = 4, next_row = next_column * picture.width;
  auto work_at = [&](std::size_t x, std::size_t y) {
    return work.data() + 4 * ((y - window.first) * picture.width + x);
  };
  auto lines = [](Span span) { return static_cast<std::ptrdiff_t>(span.end - span.first); };

  const std::vector<std::size_t> vertical_seams = seam_positions(picture.width, grid.column_phase);
  for (Span rows : block_rows) {
    for (std::size_t x : vertical_seams)
      filter.smooth({work_at(x, rows.first), next_column, next_row, lines(rows)});
  }
  const std::vector<Span> block_columns = block_spans({0, picture.width}, picture.width, grid.column_phase);
  for (std::size_t y : band.seams) {
    for (Span columns : block_columns) {
      filter.smooth({work_at(columns.first, y), next_row, next_column, lines(columns)});
    }
  }

  std::transform(
      work_at(0, band.rows.first), work_at(0, band.rows.end), output.at(0, band.rows.first),
      [](Fine value) { return std::clamp((value + fine_per_level / 2) / fine_per_level, 0, 255); });
}

}  // namespace

std::optional<RgbaImage> deblock_picture(const RgbaImage& picture, const Deblocking& settings) {
  const std::optional<BlockGrid> grid = find_block_grid(picture);
  if (!grid) return std::nullopt;
  const SeamFilter filter(settings, grid->excess);
  const std::vector<Band> bands = make_bands(picture.height, grid->row_phase);
  RgbaImage output = RgbaImage::blank(picture.width, picture.height);
  parallel_for(bands.size(),
               [&](std::size_t band) { deblock_band(picture, *grid, filter, bands[band], output); });
  return output;
}

}  // namespace purnel

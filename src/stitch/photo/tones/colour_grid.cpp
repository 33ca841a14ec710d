/*
 * Reduces a picture, or a grid made from one, to a coarser grid of mean colours and alphas.
 * `BoxMeans` fixes the bounds of all cells up front, and `add` fills in the cells of one part, so
 * a picture can arrive strip by strip while a grid comes as a single part. A picture's pixels are
 * laid over white before they are averaged. Enlarging takes another path, which copies single
 * pixels.
 */
#include "stitch/photo/tones/colour_grid.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/parallel.h"
#include "image/pixel_grid.h"

namespace purnel {

namespace {

using ColourAndAlpha = std::array<double, 4>;

ColourGrid blank_grid(std::size_t width, std::size_t height) {
  return {LargeList<PhotoColour>(width * height), LargeList<float>(width * height), width, height};
}

/// The first pixel that falls into each cell, and after them the end. Pixel p falls into p × cells ÷ pixels.
std::vector<std::size_t> cell_starts(std::size_t pixels, std::size_t cells) {
  std::vector<std::size_t> starts(cells + 1);
  // Rounds up: 10 pixels in 4 cells give 0, 3, 5, 8 and the end, 10. No cell is empty as long as
  // there are no more cells than pixels, which the means rely on.
  for (std::size_t cell = 0; cell <= cells; ++cell) starts[cell] = (cell * pixels + cells - 1) / cells;
  return starts;
}

/// Makes a grid whose cells are the means of the pixels that fall into them.
struct BoxMeans {
  BoxMeans(std::size_t source_width, std::size_t source_height, std::size_t width, std::size_t height)
      : grid(blank_grid(width, height)),
        lefts(cell_starts(source_width, width)),
        tops(cell_starts(source_height, height)) {}

  /// `part` lies at (left, top) in the source and holds whole cells. `pixel(i)` is its pixel number i,
  /// counted row by row.
  template <class Part, class Pixel>
  void add(const Part& part, std::size_t left, std::size_t top, const Pixel& pixel) {
    // A part's edges coincide with cell starts, so the search hits them exactly. With the starts
    // 0, 3, 5, 8, 10 a part from 3 to 8 fills columns 1 and 2.
    const std::size_t first_column = cell_from(lefts, left), end_column = cell_from(lefts, left + part.width);
    const std::size_t first_row = cell_from(tops, top), end_row = cell_from(tops, top + part.height);
    // Each job writes only its own row of cells, so the jobs need no lock; `pixel` has to bear
    // being called by several at once.
    parallel_for(end_row - first_row, [&](std::size_t job) {
      const std::size_t row = first_row + job;
      for (std::size_t column = first_column; column < end_column; ++column) {
        // The starts count from the source's corner, the part's pixels from its own.
        const PixelBox box = {lefts[column] - left, tops[row] - top, lefts[column + 1] - left,
                              tops[row + 1] - top};
        double red = 0, green = 0, blue = 0, alpha = 0;
        PixelGrid{part.width, part.height}.for_each_in(box, [&](std::size_t i) {
          const ColourAndAlpha colour = pixel(i);
          red += colour[0];
          green += colour[1];
          blue += colour[2];
          alpha += colour[3];
        });
        auto mean = [count = static_cast<double>(box.area())](double sum) {
          return static_cast<float>(sum / count);
        };
        grid.rgb[row * grid.width + column] = {mean(red), mean(green), mean(blue)};
        grid.alpha[row * grid.width + column] = mean(alpha);
      }
    });
  }

  static std::size_t cell_from(const std::vector<std::size_t>& starts, std::size_t pixel) {
    return static_cast<std::size_t>(std::ranges::lower_bound(starts, pixel) - starts.begin());
  }

  ColourGrid grid;
  std::vector<std::size_t> lefts, tops;
};

/// Single-precision values, kept in the type that they are summed in.
constexpr auto byte_levels = [] {
  std::array<double, 256> levels{};
  for (std::size_t i = 0; i < levels.size(); ++i) levels[i] = static_cast<float>(i) / 255;
  return levels;
}();

inline ColourAndAlpha over_white(const std::uint8_t* pixel) {
  if (pixel[3] == 255) return {byte_levels[pixel[0]], byte_levels[pixel[1]], byte_levels[pixel[2]], 1};
  auto level = [&](std::size_t channel) { return static_cast<float>(byte_levels[pixel[channel]]); };
  // Alpha 51 is 0.2, so black at that alpha becomes 0.8; a fully transparent pixel becomes white,
  // whatever its colour.
  const float alpha = level(3), white = 1 - alpha;
  return {level(0) * alpha + white, level(1) * alpha + white, level(2) * alpha + white, alpha};
}

}  // namespace

ColourGrid colours_over_white(PictureStrips picture, std::size_t width, std::size_t height) {
  BoxMeans means(picture.size().width, picture.size().height, width, height);
  // `read` gets the cell bounds because `add` needs strips of whole cells.
  picture.read(means.lefts, means.tops, [&](const RgbaImage& strip, std::size_t left, std::size_t top) {
    means.add(strip, left, top,
              [pixels = strip.pixels.data()](std::size_t i) { return over_white(pixels + 4 * i); });
  });
  return std::move(means.grid);
}

ColourGrid resampled(const ColourGrid& grid, std::size_t width, std::size_t height) {
  // If either side grows, some cells would hold no pixel to take a mean of.
  if (width <= grid.width && height <= grid.height) {
    BoxMeans means(grid.width, grid.height, width, height);
    means.add(grid, 0, 0, [&](std::size_t i) -> ColourAndAlpha {
      return {grid.rgb[i][0], grid.rgb[i][1], grid.rgb[i][2], grid.alpha[i]};
    });
    return std::move(means.grid);
  }
  ColourGrid larger = blank_grid(width, height);
  for (std::size_t row = 0; row < height; ++row) {
    for (std::size_t column = 0; column < width; ++column) {
      // The first division has to round down to a whole row before the width multiplies it. From 2
      // rows to 4, rows 0 to 3 read 0, 0, 1, 1.
      const std::size_t pixel = row * grid.height / height * grid.width + column * grid.width / width;
      larger.rgb[row * width + column] = grid.rgb[pixel];
      larger.alpha[row * width + column] = grid.alpha[pixel];
    }
  }
  return larger;
}

}  // namespace purnel

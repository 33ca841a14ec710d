#include "stitch/photo/tones/colour_grid.h"

#include "base/parallel.h"
#include "platform/large_pages.h"

namespace purnel {

namespace {

using ColourAndAlpha = std::array<double, 4>;

ColourGrid blank_grid(std::size_t width, std::size_t height) {
  return {zeroed_pixels<PhotoColour>(width * height), zeroed_pixels<float>(width * height), width, height};
}

/// The first pixel that falls into each cell, and after them the end. Pixel p falls into p × cells ÷ pixels.
std::vector<std::size_t> cell_starts(std::size_t pixels, std::size_t cells) {
  std::vector<std::size_t> starts(cells + 1);
  for (std::size_t cell = 0; cell <= cells; ++cell) starts[cell] = (cell * pixels + cells - 1) / cells;
  return starts;
}

/// `pixel(i)` is pixel number i of the `source`, counted row by row.
template <class Source, class Pixel>
ColourGrid box_means(const Source& source, std::size_t width, std::size_t height, const Pixel& pixel) {
  ColourGrid grid = blank_grid(width, height);
  const std::vector<std::size_t> lefts = cell_starts(source.width, width),
                                 tops = cell_starts(source.height, height);
  parallel_for(height, [&](std::size_t row) {
    for (std::size_t column = 0; column < width; ++column) {
      double red = 0, green = 0, blue = 0, alpha = 0;
      for (std::size_t y = tops[row]; y < tops[row + 1]; ++y) {
        for (std::size_t x = lefts[column]; x < lefts[column + 1]; ++x) {
          const ColourAndAlpha colour = pixel(y * source.width + x);
          red += colour[0];
          green += colour[1];
          blue += colour[2];
          alpha += colour[3];
        }
      }
      const auto count =
          static_cast<double>((tops[row + 1] - tops[row]) * (lefts[column + 1] - lefts[column]));
      auto mean = [&](double sum) { return static_cast<float>(sum / count); };
      grid.rgb[row * width + column] = {mean(red), mean(green), mean(blue)};
      grid.alpha[row * width + column] = mean(alpha);
    }
  });
  return grid;
}

/// Single-precision values, kept in the type that they are summed in.
constexpr auto byte_levels = [] {
  std::array<double, 256> levels{};
  for (std::size_t i = 0; i < levels.size(); ++i) levels[i] = static_cast<float>(i) / 255;
  return levels;
}();

}  // namespace

ColourGrid colours_over_white(const RgbaImage& image, std::size_t width, std::size_t height) {
  return box_means(image, width, height, [pixels = image.pixels.data()](std::size_t i) -> ColourAndAlpha {
    const std::uint8_t* pixel = pixels + 4 * i;
    if (pixel[3] == 255) return {byte_levels[pixel[0]], byte_levels[pixel[1]], byte_levels[pixel[2]], 1};
    auto level = [&](std::size_t channel) { return static_cast<float>(byte_levels[pixel[channel]]); };
    const float alpha = level(3), white = 1 - alpha;
    return {level(0) * alpha + white, level(1) * alpha + white, level(2) * alpha + white, alpha};
  });
}

ColourGrid resampled(const ColourGrid& grid, std::size_t width, std::size_t height) {
  if (width <= grid.width && height <= grid.height) {
    return box_means(grid, width, height, [&](std::size_t i) -> ColourAndAlpha {
      return {grid.rgb[i][0], grid.rgb[i][1], grid.rgb[i][2], grid.alpha[i]};
    });
  }
  ColourGrid larger = blank_grid(width, height);
  for (std::size_t row = 0; row < height; ++row) {
    for (std::size_t column = 0; column < width; ++column) {
      const std::size_t pixel = row * grid.height / height * grid.width + column * grid.width / width;
      larger.rgb[row * width + column] = grid.rgb[pixel];
      larger.alpha[row * width + column] = grid.alpha[pixel];
    }
  }
  return larger;
}

}  // namespace purnel

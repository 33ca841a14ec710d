#include "image/shrink.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/numbers.h"
#include "base/parallel.h"

namespace purnel {

namespace {

class BlockMean {
 public:
  void add(const std::uint8_t* pixel) {
    for (std::size_t channel = 0; channel < 3; ++channel) {
      weighted_[channel] += std::uint64_t{pixel[3]} * pixel[channel];
      plain_[channel] += pixel[channel];
    }
    alpha_ += pixel[3];
    ++count_;
  }

  void write(std::uint8_t* pixel) const {
    for (std::size_t channel = 0; channel < 3; ++channel) {
      pixel[channel] = alpha_ > 0 ? mean(weighted_[channel], alpha_) : mean(plain_[channel], count_);
    }
    pixel[3] = mean(alpha_, count_);
  }

 private:
  static std::uint8_t mean(std::uint64_t sum, std::uint64_t weight) {
    return static_cast<std::uint8_t>((sum + weight / 2) / weight);
  }

  std::array<std::uint64_t, 3> weighted_{}, plain_{};
  std::uint64_t alpha_ = 0, count_ = 0;
};

}  // namespace

ImageSize size_within(ImageSize size, std::uint64_t most_pixels) {
  if (size.pixel_count() <= most_pixels) return size;
  const double scale = std::sqrt(static_cast<double>(most_pixels) / static_cast<double>(size.pixel_count()));
  auto scaled = [&](std::uint32_t side) {
    return std::clamp(to_count<std::uint32_t>(side * scale), 1U, side);
  };
  ImageSize small{scaled(size.width), scaled(size.height)};
  if (small.pixel_count() > most_pixels) {
    std::uint32_t& longer = small.width >= small.height ? small.width : small.height;
    const std::uint32_t shorter = std::min(small.width, small.height);
    longer = static_cast<std::uint32_t>(std::clamp<std::uint64_t>(most_pixels / shorter, 1, longer));
  }
  return small;
}

RgbaImage downscale_box_average(RgbaImage image, std::uint64_t most_pixels) {
  if (image.pixel_count() <= most_pixels) return image;
  const ImageSize size = size_within({image.width, image.height}, most_pixels);
  RgbaImage small = RgbaImage::blank(size.width, size.height);
  // No side grows, so every block holds a pixel.
  parallel_for(small.height, [&](std::size_t row) {
    const std::size_t top = row * image.height / small.height,
                      bottom = (row + 1) * image.height / small.height;
    std::size_t left = 0;
    for (std::size_t column = 0; column < small.width; ++column) {
      const std::size_t right = (column + 1) * image.width / small.width;
      BlockMean block;
      for (std::size_t y = top; y < bottom; ++y) {
        for (std::size_t x = left; x < right; ++x) block.add(image.at(x, y));
      }
      block.write(small.at(column, row));
      left = right;
    }
  });
  return small;
}

}  // namespace purnel

/*
 * Makes plain grey pictures for tests, from a function of the place or from one level, and packs
 * pictures as PNG bytes.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "image/png_writer.h"
#include "image/rgba_image.h"

namespace purnel {

/// An opaque picture whose pixels have the brightness `level(x, y)`, from 0 to 255.
template <class Level>
RgbaImage grey_picture(int width, int height, const Level& level) {
  RgbaImage image = RgbaImage::blank(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // The same level goes to red, green and blue; the fourth byte is the alpha.
      std::fill_n(image.at(x, y), 3, static_cast<std::uint8_t>(level(x, y)));
      image.at(x, y)[3] = 255;
    }
  }
  return image;
}

inline RgbaImage even_picture(int width, int height, int level) {
  return grey_picture(width, height, [&](int, int) { return level; });
}

inline Bytes png_of(const RgbaImage& image) {
  // The writer asks for one row at a time and gives the place to put it, four bytes to a pixel.
  return png_bytes(image.width, image.height, [&](std::size_t y, std::uint8_t* row) {
    std::copy_n(image.at(0, y), image.width * 4, row);
  });
}

}  // namespace purnel

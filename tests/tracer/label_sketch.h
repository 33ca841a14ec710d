/*
 * Builds tiny pictures for the tracer's tests, from a function of the pixel or from rows of
 * digits. A sketch turns its digits into a row-major label map and paints the matching picture
 * from the same palette, so labels and pixels agree at the start; its rows method turns a label
 * map back into text, which lets a test compare maps as drawings.
 */
#pragma once

#include <string>
#include <vector>

#include "support/painted_picture.h"
#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

namespace inks {
inline constexpr Rgb white = {255, 255, 255}, black = {0, 0, 0}, grey = {100, 100, 100};
inline constexpr Rgb red = {230, 20, 20}, blue = {20, 60, 200}, yellow = {250, 240, 30};
}  // namespace inks

inline void set_pixel(RgbaImage& picture, std::size_t x, std::size_t y, Rgb colour,
                      std::uint8_t alpha = 255) {
  std::ranges::copy(std::array{colour.r, colour.g, colour.b, alpha}, picture.at(x, y));
}

inline void fill_box(RgbaImage& picture, PixelBox box, Rgb colour, std::uint8_t alpha = 255) {
  // The box is half open: x1 and y1 are the first column and row left unpainted.
  for (std::size_t y = box.y0; y < box.y1; ++y) {
    for (std::size_t x = box.x0; x < box.x1; ++x) set_pixel(picture, x, y, colour, alpha);
  }
}

/// A picture whose pixels are `colour_at(x, y)`.
template <class ColourAt>
RgbaImage pixel_picture(std::uint32_t width, std::uint32_t height, ColourAt colour_at) {
  auto paint_at = [&](Point place) -> Paint {
    // The cast drops the fraction, so a place inside a pixel becomes its column and row.
    return colour_at(static_cast<int>(place.x), static_cast<int>(place.y));
  };
  return painted_picture(width, height, paint_at, 1);
}

/// A label map drawn in digits, with a dot for no label, and the picture that has just these colours.
struct LabelSketch {
  using Rows = std::vector<std::string>;

  // There must be at least one row, and the rows must be equally long, as the first sets the
  // width. A digit beyond the palette makes at() throw.
  LabelSketch(const Rows& rows, const std::vector<Rgb>& palette) : quantised{{}, palette} {
    for (const std::string& row : rows) {
      for (char digit : row)
        quantised.labels.push_back(digit == '.' ? no_label : static_cast<Label>(digit - '0'));
    }
    picture = pixel_picture(rows[0].size(), rows.size(), [&](int x, int y) {
      return rows[y][x] == '.' ? Paint() : palette.at(rows[y][x] - '0');
    });
  }

  // Takes the map as an argument so that results other than the sketch's own labels can be drawn
  // at the same width.
  Rows rows(const LabelMap& labels) const {
    Rows drawn(picture.height);
    for (std::size_t i = 0; i < labels.size(); ++i) {
      drawn[i / picture.width] += labels[i] == no_label ? '.' : static_cast<char>('0' + labels[i]);
    }
    return drawn;
  }

  Rgb colour_of(std::size_t pixel) const { return quantised.palette.at(quantised.labels.at(pixel)); }

  QuantisedPicture quantised;
  RgbaImage picture;
};

}  // namespace purnel

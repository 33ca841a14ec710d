#include "image/readers/tiff_pixels.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "image/readers/samples.h"

namespace purnel {

namespace {

template <class Number>
Number number_at(const std::uint8_t* row, std::size_t index) {
  Number number;
  std::memcpy(&number, row + index * sizeof number, sizeof number);
  return number;
}

std::uint32_t whole_sample(const std::uint8_t* row, std::size_t index, unsigned bits) {
  if (bits == 8) return row[index];
  if (bits == 16) return number_at<std::uint16_t>(row, index);
  if (bits == 32) return number_at<std::uint32_t>(row, index);
  return packed_sample(row, index, bits);
}

/// A sign, 5 bits of exponent and 10 of fraction.
double half_precision(std::uint16_t bits) {
  const int exponent = bits >> 10 & 31, fraction = bits & 1023;
  const double size = exponent == 0 ? std::ldexp(fraction, -24) : std::ldexp(1024 + fraction, exponent - 25);
  return bits >> 15 ? -size : size;
}

/// From 0 to 1; what is no number counts as 0.
double within_range(double level) {
  return level > 0 ? std::min(level, 1.0) : 0;
}

double level_of(const TiffPixels& format, const std::uint8_t* row, std::size_t index) {
  if (format.numbers == TiffPixels::Numbers::Floating) {
    if (format.bits == 16) return within_range(half_precision(number_at<std::uint16_t>(row, index)));
    return within_range(format.bits == 32 ? number_at<float>(row, index) : number_at<double>(row, index));
  }
  std::uint32_t value = whole_sample(row, index, format.bits);
  if (format.numbers == TiffPixels::Numbers::Signed) value ^= 1U << (format.bits - 1);
  return value / static_cast<double>((std::uint64_t{1} << format.bits) - 1);
}

std::uint8_t level_as_byte(double level) {
  return static_cast<std::uint8_t>(level * 255 + 0.5);
}

}  // namespace

std::size_t TiffPixels::colour_samples() const {
  return colours == Colours::Cmyk ? 4 : colours == Colours::Rgb ? 3 : 1;
}

bool TiffPixels::is_readable() const {
  if (samples < used_samples()) return false;
  if (colours == Colours::Palette) return bits <= 16 && palette.size() == std::size_t{1} << bits;
  if (numbers == Numbers::Floating) return bits == 16 || bits == 32 || bits == 64;
  return (bits >= 1 && bits <= 16) || bits == 32;
}

void TiffPixels::to_rgba(std::span<const std::uint8_t* const> rows, std::size_t count,
                         std::uint8_t* rgba) const {
  for (std::size_t x = 0; x < count; ++x, rgba += 4) {
    auto level = [&](std::size_t sample) {
      return in_planes ? level_of(*this, rows[sample], x) : level_of(*this, rows[0], x * samples + sample);
    };
    const double opacity = alpha == Alpha::None ? 1 : level(colour_samples());
    auto straight = [&](std::size_t sample) {
      return alpha == Alpha::Premultiplied && opacity > 0 ? within_range(level(sample) / opacity)
                                                          : level(sample);
    };
    switch (colours) {
      case Colours::Grey:
        std::fill_n(rgba, 3, level_as_byte(straight(0)));
        break;
      case Colours::InvertedGrey:
        std::fill_n(rgba, 3, level_as_byte(1 - straight(0)));
        break;
      case Colours::Palette:
        std::ranges::copy(palette[whole_sample(rows[0], in_planes ? x : x * samples, bits)], rgba);
        break;
      case Colours::Rgb:
        for (std::size_t i = 0; i < 3; ++i) rgba[i] = level_as_byte(straight(i));
        break;
      case Colours::Cmyk:
        for (std::size_t i = 0; i < 3; ++i) rgba[i] = level_as_byte((1 - straight(i)) * (1 - straight(3)));
        break;
    }
    rgba[3] = level_as_byte(opacity);
  }
}

}  // namespace purnel

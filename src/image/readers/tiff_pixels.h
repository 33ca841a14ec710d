#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace purnel {

/// What the numbers in a TIFF's rows mean, once they are unpacked and in this machine's byte order.
///
/// The library's own way to RGBA multiplies colours by alpha and refuses floating-point samples, so the usual
/// kinds of picture go this way.
struct TiffPixels {
  enum class Colours { Grey, InvertedGrey, Palette, Rgb, Cmyk };
  enum class Numbers { Unsigned, Signed, Floating };
  enum class Alpha { None, Straight, Premultiplied };

  Colours colours = Colours::Grey;
  Numbers numbers = Numbers::Unsigned;
  Alpha alpha = Alpha::None;  // the sample after the colours
  unsigned bits = 8;          // of one sample
  std::size_t samples = 1;    // of one pixel; those beyond colours and alpha are passed over
  bool in_planes = false;     // each sample has rows of its own
  std::vector<std::array<std::uint8_t, 3>> palette;

  std::size_t colour_samples() const;
  std::size_t used_samples() const { return colour_samples() + (alpha == Alpha::None ? 0 : 1); }
  bool is_readable() const;

  /// Makes `count` pixels of one row, or with `in_planes` of one row for each used sample.
  void to_rgba(std::span<const std::uint8_t* const> rows, std::size_t count, std::uint8_t* rgba) const;
};

}  // namespace purnel

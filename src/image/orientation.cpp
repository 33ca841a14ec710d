#include "image/orientation.h"

#include <algorithm>
#include <cstring>

#include "base/parallel.h"

namespace purnel {

Orientation orientation_of_number(std::uint32_t number) {
  return number >= 1 && number <= 8 ? static_cast<Orientation>(number) : Orientation::TopLeft;
}

Orientation exif_orientation(ByteView exif) {
  constexpr std::uint16_t tiff_mark = 42, orientation_tag = 0x112, type_short = 3;
  ByteReader reader(exif);
  bool big_endian = reader.text(2) == "MM";
  auto u16 = [&] { return big_endian ? reader.u16_be() : reader.u16_le(); };
  auto u32 = [&] { return big_endian ? reader.u32_be() : reader.u32_le(); };
  if (u16() != tiff_mark) return Orientation::TopLeft;
  reader.seek(u32());
  for (std::size_t left = u16(); left > 0 && !reader.ran_out(); --left) {
    std::uint16_t tag = u16(), type = u16();
    reader.skip(4);  // how many values there are
    if (tag == orientation_tag) return orientation_of_number(type == type_short ? u16() : u32());
    reader.skip(4);
  }
  return Orientation::TopLeft;
}

bool lies_on_its_side(Orientation orientation) {
  return orientation >= Orientation::LeftTop;
}

bool has_last_row_first(Orientation orientation) {
  using enum Orientation;
  return orientation == BottomRight || orientation == BottomLeft || orientation == RightTop ||
         orientation == RightBottom;
}

RgbaImage turned_upright(RgbaImage stored, Orientation orientation) {
  using enum Orientation;
  if (orientation == TopLeft) return stored;
  const bool on_its_side = lies_on_its_side(orientation), last_row_first = has_last_row_first(orientation);
  const bool last_column_first = orientation == TopRight || orientation == BottomRight ||
                                 orientation == RightBottom || orientation == LeftBottom;
  RgbaImage upright = on_its_side ? RgbaImage::blank(stored.height, stored.width)
                                  : RgbaImage::blank(stored.width, stored.height);

  // The stored bytes of the upright picture's top left pixel, and how far it is from one pixel's to the next.
  const std::uint8_t* corner =
      stored.at(last_column_first ? stored.width - 1 : 0, last_row_first ? stored.height - 1 : 0);
  std::ptrdiff_t to_the_right = last_column_first ? -4 : 4;
  std::ptrdiff_t downwards = std::ptrdiff_t{stored.width} * (last_row_first ? -4 : 4);
  if (on_its_side) std::swap(to_the_right, downwards);

  // Square by square, so that reading down a column finds its neighbours' bytes still in the cache.
  constexpr std::ptrdiff_t side = 32;
  const std::ptrdiff_t width = upright.width, height = upright.height;
  std::uint8_t* const pixels = upright.pixels.data();
  parallel_for((upright.height + side - 1) / side, [=](std::size_t band) {
    const std::ptrdiff_t top = static_cast<std::ptrdiff_t>(band) * side,
                         bottom = std::min(top + side, height);
    for (std::ptrdiff_t left = 0; left < width; left += side) {
      const std::ptrdiff_t step = to_the_right, count = std::min(side, width - left);
      for (std::ptrdiff_t y = top; y < bottom; ++y) {
        const std::uint8_t* from = corner + y * downwards + left * step;
        std::uint8_t* to = pixels + (y * width + left) * 4;
        for (std::ptrdiff_t i = 0; i < count; ++i) std::memcpy(to + i * 4, from + i * step, 4);
      }
    }
  });
  return upright;
}

}  // namespace purnel

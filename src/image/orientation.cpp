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

RgbaImage turned_upright(RgbaImage stored, Orientation orientation) {
  using enum Orientation;
  if (orientation == TopLeft) return stored;
  const bool on_its_side = orientation >= LeftTop;
  const bool last_column_first = orientation == TopRight || orientation == BottomRight ||
                                 orientation == RightBottom || orientation == LeftBottom;
  const bool last_row_first = orientation == BottomRight || orientation == BottomLeft ||
                              orientation == RightTop || orientation == RightBottom;
  RgbaImage upright = on_its_side ? RgbaImage::blank(stored.height, stored.width)
                                  : RgbaImage::blank(stored.width, stored.height);

  // Square by square, so that reading down a column finds its neighbours' bytes still in the cache.
  constexpr std::size_t side = 32;
  parallel_for((upright.height + side - 1) / side, [&](std::size_t band) {
    const std::size_t top = band * side, bottom = std::min<std::size_t>(top + side, upright.height);
    for (std::size_t left = 0; left < upright.width; left += side) {
      const std::size_t right = std::min<std::size_t>(left + side, upright.width);
      for (std::size_t y = top; y < bottom; ++y) {
        for (std::size_t x = left; x < right; ++x) {
          std::size_t column = on_its_side ? y : x, row = on_its_side ? x : y;
          if (last_column_first) column = stored.width - 1 - column;
          if (last_row_first) row = stored.height - 1 - row;
          std::memcpy(upright.at(x, y), stored.at(column, row), 4);
        }
      }
    }
  });
  return upright;
}

}  // namespace purnel

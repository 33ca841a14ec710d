#pragma once

#include <cstdint>

#include "base/bytes.h"
#include "image/rgba_image.h"

namespace purnel {

/// Where the first stored row, and the first pixel of each row, belong when the picture stands upright.
/// Cameras store what the sensor saw and note this beside it. The numbers are those of TIFF and EXIF.
enum class Orientation : std::uint16_t {
  TopLeft = 1,
  TopRight,
  BottomRight,
  BottomLeft,
  LeftTop,
  RightTop,
  RightBottom,
  LeftBottom
};

/// A number that means nothing leaves the picture as it is stored.
Orientation orientation_of_number(std::uint32_t number);

/// What an EXIF block says, given from its byte-order mark on. A damaged one says `TopLeft`.
Orientation exif_orientation(ByteView exif);

/// Whether the stored rows are the upright picture's columns.
bool lies_on_its_side(Orientation orientation);

/// Whether the last stored row is the upright picture's first row, or its first column.
bool has_last_row_first(Orientation orientation);

RgbaImage turned_upright(RgbaImage stored, Orientation orientation);

}  // namespace purnel

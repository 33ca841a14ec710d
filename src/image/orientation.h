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

RgbaImage turned_upright(RgbaImage stored, Orientation orientation);

}  // namespace purnel

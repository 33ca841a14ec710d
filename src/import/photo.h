#pragma once

#include <cstddef>
#include <string>

#include "image/load_image.h"
#include "stitch/photo/photo_settings.h"

namespace purnel {

struct SewnPhoto {
  std::string svg;  // a design of one colour whose paths are the stitches
  double width_mm = 0;
  double height_mm = 0;
  std::size_t row_count = 0;
};

/// A whole picture as a design of rows. Throws an `Error` when it can't be sewn with these settings.
SewnPhoto sew_photo(PictureStrips picture, const PhotoSettings& settings);

}  // namespace purnel

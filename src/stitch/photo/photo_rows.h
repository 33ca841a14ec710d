#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"
#include "stitch/photo/photo_settings.h"
#include "stitch/photo/rows/laid_rows.h"
#include "stitch/photo/tones/prepared_photo.h"

// How is a photo sewn with one thread? In rows of zig-zag that swell where it is dark.
//
// `tones/` makes a map of darkness of the picture, `rows/` lays the stitches over it. Unlike other generators
// these throw an `Error`, for the user, when a photo is too small, too large or has nothing to sew: no other
// way could be tried instead.

namespace purnel {

/// Over a rectangle, in mm from its top left corner.
LaidRows lay_photo_rows(const PreparedPhoto& photo, double width_mm, double height_mm,
                        const PhotoSettings& settings, const InsideTest& inside = {});

struct PhotoRows {
  std::vector<Polyline> runs;  // in whole 0.1 mm from the photo's top left corner
  std::size_t row_count = 0;
  double width_mm = 0;
  double height_mm = 0;
};

/// The whole photo, as wide as the settings say.
PhotoRows photo_rows(const PreparedPhoto& photo, const PhotoSettings& settings);

/// The photo in an outline of a design (see `photo_frame`): runs in whole 0.1 mm.
std::vector<Polyline> photo_object_rows(const PreparedPhoto& photo, std::span<const Ring> rings,
                                        FillRule rule, const PhotoSettings& settings);

}  // namespace purnel

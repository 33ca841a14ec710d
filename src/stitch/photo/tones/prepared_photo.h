#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "base/recent_cache.h"
#include "image/load_image.h"
#include "stitch/photo/tones/colour_grid.h"
#include "stitch/photo/tones/darkness_map.h"

namespace purnel {

inline constexpr std::uint64_t most_prepared_pixels = 1 << 20;

/// The bits of what a darkness map was asked for with: width, height, cell size, tolerance, dark fabric.
using DarknessKey = std::array<std::uint64_t, 5>;

/// A photo made ready for sewing: of about a megapixel at most, so that nothing later grows with the camera.
/// Any number of threads may share one.
struct PreparedPhoto {
  ColourGrid colours;
  std::uint32_t source_width = 1;
  std::uint32_t source_height = 1;

  /// Each is paid for once, so none is forgotten.
  mutable RecentCache<DarknessKey, std::shared_ptr<const DarknessMap>> darkness_maps{SIZE_MAX};

  /// Height ÷ width.
  double proportion() const { return static_cast<double>(source_height) / source_width; }
};

/// A picture without pixels counts as a single transparent one.
std::shared_ptr<const PreparedPhoto> prepare_photo(PictureStrips picture);

/// The photo stretched over an area, in cells of about `cell_mm` but none finer than its pixels. On dark
/// fabric what is see-through isn't kept: it would be sewn as white.
std::shared_ptr<const DarknessMap> photo_darkness_map(const PreparedPhoto& photo, double width_mm,
                                                      double height_mm, double cell_mm,
                                                      bool remove_background, double tolerance,
                                                      bool dark_fabric = false);

}  // namespace purnel

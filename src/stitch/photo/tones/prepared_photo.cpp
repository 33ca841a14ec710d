#include "stitch/photo/tones/prepared_photo.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

#include "base/numbers.h"
#include "image/shrink.h"

namespace purnel {

namespace {

constexpr std::uint64_t most_prepared_pixels = 1 << 20;

std::size_t cell_count(double length_mm, double cell_mm, std::size_t pixels) {
  return std::max<std::size_t>(std::min(to_count<std::size_t>(std::ceil(length_mm / cell_mm)), pixels), 2);
}

}  // namespace

std::shared_ptr<const PreparedPhoto> prepare_photo(PictureStrips picture) {
  const ImageSize source = picture.size();
  if (source.pixel_count() == 0) return prepare_photo(RgbaImage::blank(1, 1));
  const ImageSize size = size_within(source, most_prepared_pixels);
  auto photo = std::make_shared<PreparedPhoto>();
  photo->colours = colours_over_white(std::move(picture), size.width, size.height);
  photo->source_width = source.width;
  photo->source_height = source.height;
  return photo;
}

std::shared_ptr<const DarknessMap> photo_darkness_map(const PreparedPhoto& photo, double width_mm,
                                                      double height_mm, double cell_mm,
                                                      bool remove_background, double tolerance) {
  if (!remove_background) tolerance = std::numeric_limits<double>::quiet_NaN();
  const auto key = std::bit_cast<DarknessKey>(std::array{width_mm, height_mm, cell_mm, tolerance});
  return photo.darkness_maps.get(key, [&] {
    const ColourGrid cells = resampled(photo.colours, cell_count(width_mm, cell_mm, photo.colours.width),
                                       cell_count(height_mm, cell_mm, photo.colours.height));
    std::optional<SubjectMarks> keep;
    if (remove_background) keep = find_subject(cells, tolerance);
    DarknessMap map = darkness_grid(cells, std::move(keep), width_mm, height_mm);
    if (remove_background) bleed_subject(map);
    return std::make_shared<const DarknessMap>(std::move(map));
  });
}

}  // namespace purnel

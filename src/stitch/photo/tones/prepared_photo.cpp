/*
 * Shrinks a picture once to a bounded grid of colours, then derives darkness maps from that grid
 * on demand. A request is turned into a key of its settings' bits, charged to the budget under
 * that key and looked up in the photo's own cache; only a miss resamples the colours, finds the
 * subject and builds the map.
 */
#include "stitch/photo/tones/prepared_photo.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

#include "base/budget.h"
#include "base/hash.h"
#include "base/numbers.h"
#include "image/shrink.h"

namespace purnel {

namespace {

constexpr double steps_per_pixel = 0.4;
constexpr double steps_per_cell = 6, steps_per_cell_of_subject = 20;

std::size_t cell_count(double length_mm, double cell_mm, std::size_t pixels) {
  // For 100 mm in cells of 0.5 mm, 200 are wanted, but a photo 180 pixels wide gives 180. The
  // floor of 2 holds even for a single pixel, as a `DarknessMap` needs it.
  return std::max<std::size_t>(std::min(to_count<std::size_t>(std::ceil(length_mm / cell_mm)), pixels), 2);
}

/// Tells a map from all others, also from those of other photos.
std::uint64_t budget_key(const PreparedPhoto& photo, const DarknessKey& key) {
  Fingerprint print;
  print.write_u64(reinterpret_cast<std::uintptr_t>(&photo));
  for (std::uint64_t bits : key) print.write_u64(bits);
  return print.finish();
}

}  // namespace

std::shared_ptr<const PreparedPhoto> prepare_photo(PictureStrips picture) {
  const ImageSize source = picture.size();
  // The blank picture has one pixel, so this calls itself only once.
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
                                                      bool remove_background, double tolerance,
                                                      bool dark_fabric) {
  // Tolerance has no effect when the background stays, so such requests get one key whatever they
  // pass. The key compares bits, so NaN equals itself there.
  if (!remove_background) tolerance = std::numeric_limits<double>::quiet_NaN();
  const auto key = std::bit_cast<DarknessKey>(
      std::array{width_mm, height_mm, cell_mm, tolerance, dark_fabric ? 1.0 : 0.0});
  const std::size_t columns = cell_count(width_mm, cell_mm, photo.colours.width);
  const std::size_t rows = cell_count(height_mm, cell_mm, photo.colours.height);
  // A million pixels and 30,000 cells cost 400,000 + 180,000 steps, or 400,000 + 600,000 when the
  // subject has to be found.
  Budget::spend_once(budget_key(photo, key),
                     static_cast<double>(photo.colours.rgb.size()) * steps_per_pixel +
                         static_cast<double>(columns * rows) *
                             (remove_background ? steps_per_cell_of_subject : steps_per_cell));
  return photo.darkness_maps.get(key, [&] {
    const ColourGrid cells = resampled(photo.colours, columns, rows);
    std::optional<SubjectMarks> keep;
    if (remove_background) {
      keep = find_subject(cells, tolerance);
    } else if (dark_fabric && has_see_through(cells)) {
      keep = opaque_cells(cells);
    }
    DarknessMap map = darkness_grid(cells, std::move(keep), width_mm, height_mm);
    // Has to follow the stretching in `darkness_grid`, since it blends darkness that is already
    // final.
    if (map.keep) bleed_subject(map);
    return std::make_shared<const DarknessMap>(std::move(map));
  });
}

}  // namespace purnel

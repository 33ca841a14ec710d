#include "design/objects/kinds/photo_object.h"

#include <string>
#include <variant>

#include "base/budget.h"
#include "base/encodings/base64.h"
#include "base/error.h"
#include "base/recent_cache.h"
#include "base/text/ascii.h"
#include "design/objects/pattern_settings.h"
#include "document/markup/svg_values.h"
#include "image/load_image.h"
#include "stitch/photo/photo_rows.h"

namespace purnel {

namespace {

constexpr std::size_t remembered_pictures = 6;

/// The photo, or why there is none.
using Outcome = std::variant<std::shared_ptr<const PreparedPhoto>, std::string>;

Outcome decode(const PhotoPicture& picture) {
  const std::optional<std::string_view> payload = image_data_url_payload(*picture.href);
  if (!payload) return "its picture isn't one kept in the design";
  std::string digits(*payload);
  std::erase_if(digits, is_ascii_blank);
  try {
    const Bytes file = base64_bytes(digits);
    return prepare_photo(PictureStrips(file));
  } catch (const Error& error) {
    return "its picture can't be read (" + error.message() + ")";
  }
}

std::vector<Polyline> photo_rows_in_shape(std::shared_ptr<const PreparedPhoto> photo,
                                          std::span<const Ring> rings, FillRule rule,
                                          const PhotoSettings& settings) {
  return photo_object_rows(*photo, rings, rule, settings);
}

}  // namespace

std::shared_ptr<const PreparedPhoto> prepared_photo(const PhotoPicture& picture) {
  static RecentCache<std::string, Outcome> recent(remembered_pictures);
  Outcome outcome = recent.get(picture.name, [&] { return decode(picture); });
  if (const std::string* failure = std::get_if<std::string>(&outcome)) throw Error(*failure);
  return std::get<0>(std::move(outcome));
}

ObjectStitches photo_object(const DesignObject& object, const ObjectOutline& outline) {
  ObjectStitches stitches;
  try {
    // A group for each run keeps their order and their direction; none covers another.
    for (Polyline& run : photo_rows_in_shape(prepared_photo(object.photo.value()), outline.rings,
                                             outline.fill_rule, photo_object_settings(object))) {
      stitches.section_ends.push_back(stitches.groups.size());
      stitches.groups.push_back({one_way_piece(std::move(run))});
    }
  } catch (const Error& error) {
    spend(0);  // what the whole run has used up is not this photo's fault
    stitches.notes.push_back("This photo isn't sewn: " + error.message() + ".");
  }
  return stitches;
}

}  // namespace purnel

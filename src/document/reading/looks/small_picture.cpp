#include "document/reading/looks/small_picture.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <utility>

#include "base/budget.h"
#include "base/error.h"
#include "base/hash.h"
#include "base/memo.h"
#include "base/text/unicode.h"
#include "document/markup/svg_values.h"
#include "image/load_image.h"
#include "image/shrink.h"

namespace purnel {

namespace {

constexpr std::uint64_t most_from_afar = 1024, most_near_by = 256 * 256;
constexpr double steps_per_pixel = 2;

struct KnownPicture {
  std::shared_ptr<const SmallPicture> picture;
  double steps = 0;
};

/// Of any kind of file: some programs don't say which it is.
std::optional<std::string_view> payload_of(std::string_view address) {
  address = trim(address);
  std::size_t comma = address.find(',');
  if (comma == address.npos) return std::nullopt;
  std::string_view header = address.substr(0, comma);
  bool is_file = header.starts_with("data:") && header.ends_with(";base64");
  return is_file ? std::optional(address.substr(comma + 1)) : std::nullopt;
}

KnownPicture read_picture(std::string_view payload) {
  KnownPicture known;
  try {
    Bytes file = picture_file(payload);
    known.steps = steps_per_pixel * static_cast<double>(stored_pixels(file));
    RgbaImage near_by = downscale_box_average(load_image(file), most_near_by);
    RgbaImage from_afar = downscale_box_average(near_by, most_from_afar);
    known.picture = std::make_shared<const SmallPicture>(std::move(from_afar), std::move(near_by));
  } catch (const Error&) {
  }
  return known;
}

}  // namespace

std::shared_ptr<const SmallPicture> small_picture(std::string_view address) {
  std::optional<std::string_view> payload = payload_of(address);
  if (!payload) return nullptr;
  // A design is read several times in a run.
  static Memo<std::pair<std::uint64_t, std::size_t>, KnownPicture> all;
  std::uint64_t hash = fnv1a(*payload);
  KnownPicture known = all.get({hash, payload->size()}, [&] { return read_picture(*payload); });
  Budget::spend_once(hash, known.steps);
  return known.picture;
}

}  // namespace purnel

#include "document/reading/looks/colours/small_picture.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <utility>

#include "base/budget.h"
#include "base/error.h"
#include "base/hash.h"
#include "base/memo.h"
#include "base/recent_cache.h"
#include "base/text/unicode.h"
#include "document/markup/svg_values.h"
#include "image/load_image.h"
#include "image/shrink.h"

namespace purnel {

namespace {

constexpr std::uint64_t most_from_afar = 1024, most_near_by = 256 * 256;
constexpr double steps_per_pixel = 2;

using PictureKey = std::pair<std::uint64_t, std::size_t>;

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

std::shared_ptr<const SmallPicture> shrunk(RgbaImage pixels, ImageSize true_size, std::uint64_t most_pixels) {
  return std::make_shared<const SmallPicture>(
      SmallPicture{downscale_box_average(std::move(pixels), most_pixels), true_size});
}

PictureKey key_of(std::string_view payload) {
  return {fnv1a(payload), payload.size()};
}

/// Only the latest are kept: a small file may hold thousands.
std::shared_ptr<const SmallPicture> near_by(const PictureKey& key, std::string_view payload) {
  constexpr std::size_t most_kept = 256;
  static RecentCache<PictureKey, std::shared_ptr<const SmallPicture>> latest(most_kept);
  return latest.get(key, [&] {
    RgbaImage picture = load_image(picture_file(payload));
    ImageSize size{picture.width, picture.height};
    return shrunk(std::move(picture), size, most_near_by);
  });
}

KnownPicture read_picture(const PictureKey& key, std::string_view payload) {
  KnownPicture known;
  try {
    known.steps = steps_per_pixel * static_cast<double>(stored_pixels(picture_file(payload)));
    std::shared_ptr<const SmallPicture> picture = near_by(key, payload);
    known.picture = shrunk(picture->pixels, picture->true_size, most_from_afar);
  } catch (const Error&) {
  }
  return known;
}

}  // namespace

std::shared_ptr<const SmallPicture> small_picture(std::string_view address) {
  std::optional<std::string_view> payload = payload_of(address);
  if (!payload) return nullptr;
  // A design is read several times in a run.
  static Memo<PictureKey, KnownPicture> all;
  PictureKey key = key_of(*payload);
  KnownPicture known = all.get(key, [&] { return read_picture(key, *payload); });
  Budget::spend_once(key.first, known.steps);
  return known.picture;
}

std::shared_ptr<const SmallPicture> picture_near_by(std::string_view address) {
  if (!small_picture(address)) return nullptr;
  std::string_view payload = *payload_of(address);
  return near_by(key_of(payload), payload);
}

}  // namespace purnel

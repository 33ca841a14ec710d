#include "design/objects/kinds/photo_pictures.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <mutex>
#include <string>

#include "base/budget.h"
#include "base/error.h"
#include "base/hash.h"
#include "base/recent_cache.h"
#include "document/markup/svg_values.h"
#include "image/load_image.h"

namespace purnel {

namespace {

constexpr double steps_per_pixel = 2;
constexpr double steps_per_kept_pixel = 8;

/// Larger pictures are decoded one at a time, so that the memory for it doesn't add up.
constexpr std::uint64_t most_pixels_side_by_side = 1 << 23;

/// At first only the header is read, which tells what the pixels will cost.
class KeptPicture {
 public:
  explicit KeptPicture(std::string_view href) {
    const std::optional<std::string_view> payload = image_data_url_payload(href);
    if (!payload) {
      failure_ = "its picture isn't embedded in the drawing";
      return;
    }
    read([&] {
      file_ = picture_file(*payload);
      pixels_ = stored_pixels(file_);
    });
  }

  double steps() const {
    return steps_per_pixel * static_cast<double>(pixels_) +
           steps_per_kept_pixel * static_cast<double>(std::min(pixels_, most_prepared_pixels));
  }

  const PreparedPhoto& photo() {
    std::lock_guard lock(decoding_);
    if (!photo_ && failure_.empty()) read([&] { decode(); });
    if (!photo_) throw Error(failure_);
    return *photo_;
  }

 private:
  template <class Step>
  void read(const Step& step) {
    try {
      step();
    } catch (const Error& error) {
      failure_ = "its picture can't be read (" + error.message() + ")";
    }
  }

  void decode() {
    static std::mutex large_pictures;
    std::unique_lock turn(large_pictures, std::defer_lock);
    if (pixels_ > most_pixels_side_by_side) turn.lock();
    photo_ = prepare_photo(PictureStrips(file_));
  }

  Bytes file_;
  std::uint64_t pixels_ = 0;
  std::mutex decoding_;
  std::shared_ptr<const PreparedPhoto> photo_;
  std::string failure_;
};

}  // namespace

const PreparedPhoto& prepared_photo(const PhotoPicture& picture) {
  static RecentCache<std::string, std::shared_ptr<KeptPicture>> all(std::numeric_limits<std::size_t>::max());
  auto kept = all.get(picture.name, [&] { return std::make_shared<KeptPicture>(*picture.href); });
  Budget::spend_once(fnv1a(picture.name), kept->steps());
  return kept->photo();
}

}  // namespace purnel

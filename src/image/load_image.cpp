#include "image/load_image.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/parallel.h"
#include "image/readers/readers.h"
#include "image/shrink.h"

namespace purnel {

namespace {

constexpr std::uint64_t mega = 1 << 20;
constexpr std::uint64_t working_pixels = 64 * mega;  // a larger picture is shrunk to this
constexpr std::uint64_t most_megapixels = 192;       // a larger one is refused
constexpr std::uint64_t ordinary_memory = 512 * mega;
constexpr std::uint64_t large_memory = 768 * mega;  // for a picture that is going to be shrunk

void refuse_too_large(ImageSize size) {
  if (size.pixel_count() > most_megapixels * mega) {
    throw ImageError::too_large(size.width, size.height, most_megapixels);
  }
}

std::unique_ptr<PictureReader> open_picture(ByteView bytes) {
  using namespace std::string_view_literals;
  const std::string_view text = as_text(bytes);
  if (text.starts_with("\x89PNG\r\n\x1a\n")) return open_png(bytes);
  if (text.starts_with("\xff\xd8\xff")) return open_jpeg(bytes);
  if (text.starts_with("RIFF") && text.size() >= 12 && text.substr(8, 4) == "WEBP") return open_webp(bytes);
  if (text.starts_with("GIF87a") || text.starts_with("GIF89a")) return open_gif(bytes);
  if (text.starts_with("BM")) return open_bmp(bytes);
  for (std::string_view mark : {"II*\0"sv, "MM\0*"sv, "II+\0"sv, "MM\0+"sv}) {
    if (text.starts_with(mark)) return open_tiff(bytes);
  }
  throw ImageError::decode("The image format could not be determined");
}

/// Of the upright picture's rows, or of its columns.
struct Stretch {
  std::size_t start = 0;
  std::size_t length = 0;
};

/// The strips between the cuts, or between every few of them, in the order in which the file has them.
std::vector<Stretch> stored_order(std::span<const std::size_t> cuts, Orientation orientation) {
  constexpr std::size_t most_strips = 64;  // of a camera's photo one then fits in the cache
  const std::size_t last = cuts.size() - 1, step = last / most_strips + 1;
  std::vector<Stretch> stretches;
  for (std::size_t cut = 0; cut < last; cut += step) {
    stretches.push_back({cuts[cut], cuts[std::min(cut + step, last)] - cuts[cut]});
  }
  if (has_last_row_first(orientation)) std::ranges::reverse(stretches);
  return stretches;
}

}  // namespace

/// A file whose header has been read and found within the limits.
class OpenPicture {
 public:
  explicit OpenPicture(ByteView bytes) {
    const ImageSize gif_frame = first_gif_frame(bytes).value_or(ImageSize{});
    refuse_too_large(gif_frame);
    reader_ = open_picture(bytes);
    header = reader_->read_header();
    if (header.size.pixel_count() == 0) throw ImageError::empty();
    refuse_too_large(header.size);
    pixels = std::max(header.size.pixel_count(), gif_frame.pixel_count());
    is_large_ = pixels > working_pixels;
  }

  RgbaImage read_whole() {
    RgbaImage image = reader_->read_pixels(allowance());
    reader_.reset();
    // Turning makes a copy, so it comes when the picture is small.
    image = downscale_box_average(std::move(image), working_pixels);
    image = turned_upright(std::move(image), header.orientation);
    image.lossy = header.lossy;
    return image;
  }

  /// False for a picture that can only be read whole.
  bool begin_rows() {
    if (!is_large_) read_row_ = reader_->read_row_by_row(allowance());
    return read_row_ != nullptr;
  }

  RgbaImage read_rows(std::size_t count) {
    RgbaImage rows = RgbaImage::blank(header.size.width, static_cast<std::uint32_t>(count));
    for (std::size_t y = 0; y < count; ++y) read_row_(rows.at(0, y));
    return rows;
  }

  PictureHeader header;
  std::uint64_t pixels = 0;

 private:
  /// What the reader may use beside the picture itself.
  MemoryAllowance allowance() const {
    const std::uint64_t limit = is_large_ ? large_memory : ordinary_memory;
    const std::uint64_t picture = header.size.pixel_count() * header.bytes_per_pixel;
    if (picture > limit) throw MemoryAllowance::exceeded();
    return MemoryAllowance(is_large_ ? limit - picture : limit);
  }

  std::unique_ptr<PictureReader> reader_;
  RowReader read_row_;
  bool is_large_ = false;
};

RgbaImage load_image(ByteView bytes) {
  return OpenPicture(bytes).read_whole();
}

std::uint64_t stored_pixels(ByteView bytes) {
  return OpenPicture(bytes).pixels;
}

PictureStrips::PictureStrips(ByteView file) : file_(std::make_unique<OpenPicture>(file)) {
  if (file_->begin_rows()) {
    size_ = file_->header.size;
    if (lies_on_its_side(file_->header.orientation)) std::swap(size_.width, size_.height);
  } else {
    whole_ = std::exchange(file_, nullptr)->read_whole();
    size_ = {whole_.width, whole_.height};
  }
}

PictureStrips::PictureStrips(RgbaImage picture)
    : size_{picture.width, picture.height}, whole_(std::move(picture)) {}

PictureStrips::PictureStrips(PictureStrips&&) noexcept = default;

PictureStrips::~PictureStrips() = default;

void PictureStrips::read(std::span<const std::size_t> columns, std::span<const std::size_t> rows,
                         const Visit& visit) {
  if (!file_) return visit(whole_, 0, 0);
  const Orientation orientation = file_->header.orientation;
  const bool on_its_side = lies_on_its_side(orientation);
  const std::vector<Stretch> stretches = stored_order(on_its_side ? columns : rows, orientation);

  // One strip is visited while the next is decoded.
  RgbaImage decoded, next;
  for (std::size_t i = 0; i <= stretches.size(); ++i, std::swap(decoded, next)) {
    parallel_for(2, [&](std::size_t job) {
      if (job == 0 && i < stretches.size()) next = file_->read_rows(stretches[i].length);
      if (job == 1 && i > 0) {
        const std::size_t start = stretches[i - 1].start;
        visit(turned_upright(std::move(decoded), orientation), on_its_side ? start : 0,
              on_its_side ? 0 : start);
      }
    });
  }
}

}  // namespace purnel

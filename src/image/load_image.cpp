#include "image/load_image.h"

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

/// What the reader may use beside the picture itself.
MemoryAllowance allowance_for(const PictureHeader& header, bool large) {
  const std::uint64_t limit = large ? large_memory : ordinary_memory;
  const std::uint64_t picture = header.size.pixel_count() * header.bytes_per_pixel;
  if (picture > limit) throw MemoryAllowance::exceeded();
  return MemoryAllowance(large ? limit - picture : limit);
}

}  // namespace

RgbaImage load_image(ByteView bytes) {
  const ImageSize gif_frame = first_gif_frame(bytes).value_or(ImageSize{});
  refuse_too_large(gif_frame);

  std::unique_ptr<PictureReader> reader = open_picture(bytes);
  const PictureHeader header = reader->read_header();
  if (header.size.pixel_count() == 0) throw ImageError::empty();
  refuse_too_large(header.size);

  const bool large = header.size.pixel_count() > working_pixels || gif_frame.pixel_count() > working_pixels;
  RgbaImage image = reader->read_pixels(allowance_for(header, large));
  reader.reset();
  // Turning makes a copy, so it comes when the picture is small.
  image = downscale_box_average(std::move(image), working_pixels);
  return turned_upright(std::move(image), header.orientation);
}

}  // namespace purnel

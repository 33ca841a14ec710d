#include <new>

#include "image/libpng.h"
#include "image/readers/growing_image.h"
#include "image/readers/readers.h"

namespace purnel {

namespace {

[[noreturn]] void fail(png_structp, png_const_charp message) {
  throw ImageError::decode(message);
}

void ignore_warning(png_structp, png_const_charp) {}

void read_bytes(png_structp png, png_bytep into, png_size_t count) {
  ByteView bytes = static_cast<ByteReader*>(png_get_io_ptr(png))->bytes(count);
  if (bytes.size() < count) throw cut_short();
  std::ranges::copy(bytes, into);
}

/// Goes the long way through libpng: its simple reader would apply gamma.
class PngReader : public PictureReader {
 public:
  explicit PngReader(ByteView file) : file_(file) {}
  ~PngReader() override {
    if (png_) png_destroy_read_struct(&png_, &info_, nullptr);
  }

  PictureHeader read_header() override {
    png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, fail, ignore_warning);
    info_ = png_create_info_struct(png_);
    if (!info_) throw std::bad_alloc();
    png_set_read_fn(png_, &file_, read_bytes);
    png_set_user_limits(png_, PNG_UINT_31_MAX, PNG_UINT_31_MAX);
    // Texts and profiles are of no use here, and may unpack to any size.
    png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    png_read_info(png_, info_);

    size_ = {png_get_image_width(png_, info_), png_get_image_height(png_, info_)};
    std::uint32_t channels =
        png_get_color_type(png_, info_) == PNG_COLOR_TYPE_PALETTE ? 3 : png_get_channels(png_, info_);
    if (png_get_valid(png_, info_, PNG_INFO_tRNS)) ++channels;
    return {size_, channels * bytes_per_sample()};
  }

  RgbaImage read_pixels(MemoryAllowance allowance) override {
    // The library keeps this row and the one before it.
    allowance.require(std::uint64_t{size_.width} * 2 * 4 * bytes_per_sample());
    png_set_expand(png_);
    png_set_scale_16(png_);
    png_set_gray_to_rgb(png_);
    png_set_add_alpha(png_, 255, PNG_FILLER_AFTER);
    const int passes = png_set_interlace_handling(png_);
    png_read_update_info(png_, info_);

    GrowingImage image(size_);
    for (int pass = 0; pass < passes; ++pass) {
      for (std::size_t y = 0; y < size_.height; ++y) png_read_row(png_, image.row(y), nullptr);
    }
    return std::move(image).finish();
  }

 private:
  std::uint32_t bytes_per_sample() const { return png_get_bit_depth(png_, info_) == 16 ? 2 : 1; }

  ByteReader file_;
  png_structp png_ = nullptr;
  png_infop info_ = nullptr;
  ImageSize size_;
};

}  // namespace

std::unique_ptr<PictureReader> open_png(ByteView file) {
  return std::make_unique<PngReader>(file);
}

}  // namespace purnel

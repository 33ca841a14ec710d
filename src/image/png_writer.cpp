#include "image/png_writer.h"

#include <new>

#include "base/error.h"
#include "image/libpng.h"

namespace purnel {

namespace {

void append(png_structp png, png_bytep data, png_size_t size) {
  auto& file = *static_cast<Bytes*>(png_get_io_ptr(png));
  file.insert(file.end(), data, data + size);
}

[[noreturn]] void fail(png_structp, png_const_charp message) {
  throw Error("encoding PNG", Error(message));
}

class PngWriter {
 public:
  PngWriter() : png_(png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, fail, nullptr)) {
    info_ = png_create_info_struct(png_);
    if (info_ != nullptr) return;
    png_destroy_write_struct(&png_, nullptr);
    throw std::bad_alloc();
  }
  PngWriter(const PngWriter&) = delete;
  PngWriter& operator=(const PngWriter&) = delete;
  ~PngWriter() { png_destroy_write_struct(&png_, &info_); }

  Bytes write(std::size_t width, std::size_t height,
              const std::function<void(std::size_t, std::uint8_t*)>& fill_row) {
    Bytes file;
    png_set_write_fn(png_, &file, append, nullptr);
    png_set_compression_level(png_, 1);
    png_set_filter(png_, PNG_FILTER_TYPE_BASE, PNG_FILTER_NONE);
    png_set_IHDR(png_, info_, static_cast<png_uint_32>(width), static_cast<png_uint_32>(height), 8,
                 PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png_, info_);
    Bytes row(width * 4);
    for (std::size_t y = 0; y < height; ++y) {
      fill_row(y, row.data());
      png_write_row(png_, row.data());
    }
    png_write_end(png_, nullptr);
    return file;
  }

 private:
  png_structp png_;
  png_infop info_ = nullptr;
};

}  // namespace

Bytes png_bytes(std::size_t width, std::size_t height,
                const std::function<void(std::size_t, std::uint8_t*)>& fill_row) {
  return PngWriter().write(width, height, fill_row);
}

}  // namespace purnel

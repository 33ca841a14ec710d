#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "base/bytes.h"
#include "image/image_error.h"
#include "image/image_size.h"
#include "image/orientation.h"
#include "image/rgba_image.h"

namespace purnel {

// What does `load_image` ask of a format? One reader for each, and only that reader knows the format's
// library.

struct PictureHeader {
  ImageSize size;                     // as stored, before it is turned upright
  std::uint32_t bytes_per_pixel = 4;  // with the file's own channels at their own depth
  Orientation orientation = Orientation::TopLeft;
  bool lossy = false;
};

/// How much memory a reader may take for its work, beside the picture that it makes.
class MemoryAllowance {
 public:
  explicit MemoryAllowance(std::uint64_t bytes) : bytes_(std::max(bytes, least_bytes)) {}

  std::uint64_t bytes() const { return bytes_; }
  void require(std::uint64_t bytes) const {
    if (bytes > bytes_) throw exceeded();
  }
  static ImageError exceeded() { return ImageError::decode("Memory limit exceeded"); }

 private:
  /// Even the largest picture leaves room for some rows of it.
  static constexpr std::uint64_t least_bytes = 16 << 20;

  std::uint64_t bytes_;
};

/// Each call writes the next stored row of a picture, as RGBA.
using RowReader = std::function<void(std::uint8_t* row)>;

/// One file being read: first its header, which costs nothing whatever size it claims, then its pixels. Every
/// failure is an `ImageError`, and nothing is printed. The file's bytes outlive the reader.
class PictureReader {
 public:
  PictureReader() = default;
  PictureReader(const PictureReader&) = delete;
  PictureReader& operator=(const PictureReader&) = delete;
  virtual ~PictureReader() = default;

  virtual PictureHeader read_header() = 0;

  /// The first frame, of the header's size, which the caller has found to be neither empty nor too large.
  virtual RgbaImage read_pixels(MemoryAllowance allowance) = 0;

  /// In place of `read_pixels`, for JPEG alone: the photos of cameras are large. The others have read nothing
  /// and give an empty function.
  virtual RowReader read_row_by_row(MemoryAllowance) { return {}; }
};

std::unique_ptr<PictureReader> open_png(ByteView file);
std::unique_ptr<PictureReader> open_jpeg(ByteView file);
std::unique_ptr<PictureReader> open_webp(ByteView file);
std::unique_ptr<PictureReader> open_gif(ByteView file);
std::unique_ptr<PictureReader> open_bmp(ByteView file);
std::unique_ptr<PictureReader> open_tiff(ByteView file);

/// A GIF's first frame has a size of its own, which may be far larger than the screen in its header. None for
/// other files, and where the file ends or goes wrong before that frame.
std::optional<ImageSize> first_gif_frame(ByteView file);

inline ImageError cut_short() {
  return ImageError::decode("the file ends before its picture does");
}

}  // namespace purnel

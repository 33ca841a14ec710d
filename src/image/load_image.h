#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "base/bytes.h"
#include "image/image_error.h"
#include "image/image_size.h"
#include "image/rgba_image.h"

namespace purnel {

/// Which pixels does this PNG, JPEG, WebP, GIF, BMP or TIFF file hold?
///
/// The leading bytes tell the format. The answer is the first frame, upright, as the file has it: no gamma or
/// colour profile is applied. It never has a zero side nor more than 64 megapixels (of 2^20 pixels): a
/// picture of up to 192 is shrunk to that, a larger one is refused from its header. Throws `ImageError`.
RgbaImage load_image(ByteView bytes);

/// How many pixels would have to be decoded, by the file's header alone. Throws `ImageError`.
std::uint64_t stored_pixels(ByteView bytes);

class OpenPicture;

/// The same pixels in strips, for a caller that keeps only a summary of them. A camera's photo is then never
/// held whole: fetching the memory for it takes longer than decoding it.
class PictureStrips {
 public:
  /// `strip` is upright, and its first pixel lies at (left, top) in the picture.
  using Visit = std::function<void(const RgbaImage& strip, std::size_t left, std::size_t top)>;

  /// The file outlives this. Throws `ImageError`, as does `read`.
  explicit PictureStrips(ByteView file);
  /// A picture that is whole already is its own only strip.
  PictureStrips(RgbaImage picture);
  PictureStrips(PictureStrips&&) noexcept;
  ~PictureStrips();

  ImageSize size() const { return size_; }

  /// To be called once. Strips are cut only before these columns and rows, which rise from 0 to the width and
  /// the height. One is visited at a time, on any thread.
  void read(std::span<const std::size_t> columns, std::span<const std::size_t> rows, const Visit& visit);

 private:
  ImageSize size_;
  std::unique_ptr<OpenPicture> file_;  // none when the picture is whole
  RgbaImage whole_;
};

}  // namespace purnel

// A BMP file, all numbers with their low byte first:
//
//    0  "BM", the file's length, 4 unused bytes, the place of the pixels (4 bytes)
//   14  the length of this header: 12 in the oldest files, else 40 or more
//   18  width and height (2 bytes each in the oldest files, else 4), planes (2), bits a pixel (2)
//   30  compression, 12 bytes that don't matter, the number of palette colours (0: all), 4 more
//   54  with bit fields: the masks of red, green, blue and perhaps alpha, inside the header or behind it
//       behind the header, up to 8 bits a pixel: the palette as blue, green, red and (not in the oldest) a
//       spare
//
// Rows go from the bottom up unless the height is negative, and are filled up to a multiple of 4 bytes.

#include <array>
#include <bit>
#include <cstdlib>

#include "image/readers/readers.h"
#include "image/readers/samples.h"

namespace purnel {

namespace {

constexpr std::size_t header_start = 14, masks_start = 54;
constexpr std::uint32_t oldest_header = 12, usual_header = 40, header_with_alpha_mask = 56;

enum class Compression : std::uint32_t { None = 0, Runs8 = 1, Runs4 = 2, BitFields = 3, AlphaBitFields = 6 };

ImageError unsupported() {
  return ImageError::decode("this kind of BMP isn't supported");
}

/// A channel without bits is `missing` everywhere.
std::uint8_t masked_channel(std::uint32_t pixel, std::uint32_t mask, std::uint8_t missing) {
  if (mask == 0) return missing;
  const int shift = std::countr_zero(mask);
  return scaled_to_byte((pixel & mask) >> shift, mask >> shift);
}

class BmpReader : public PictureReader {
 public:
  explicit BmpReader(ByteView file) : file_(file) {}

  PictureHeader read_header() override {
    file_.seek(10);
    pixels_start_ = file_.u32_le();
    header_length_ = file_.u32_le();
    const bool oldest = header_length_ == oldest_header;
    const std::int64_t width = oldest ? file_.u16_le() : file_.i32_le();
    const std::int64_t height = oldest ? file_.u16_le() : file_.i32_le();
    file_.skip(2);
    bits_ = file_.u16_le();
    if (!oldest) {
      compression_ = static_cast<Compression>(file_.u32_le());
      file_.skip(12);
      colour_count_ = file_.u32_le();
    }
    if (file_.ran_out()) throw cut_short();
    if (width < 0 || (!oldest && header_length_ < usual_header) || !is_known_kind()) throw unsupported();
    top_down_ = height < 0;
    size_ = {static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(std::abs(height))};
    return {size_, has_alpha_mask() ? 4U : 3U};
  }

  RgbaImage read_pixels(MemoryAllowance) override {
    bits_ <= 8 ? read_palette() : read_masks();
    file_.seek(pixels_start_);
    if (file_.ran_out()) throw cut_short();
    return compression_ == Compression::Runs8 || compression_ == Compression::Runs4 ? read_runs()
                                                                                    : read_rows();
  }

 private:
  bool is_known_kind() const {
    switch (compression_) {
      case Compression::None:
        return bits_ == 24 || (std::has_single_bit(bits_) && bits_ <= 32);
      case Compression::Runs8:
        return bits_ == 8;
      case Compression::Runs4:
        return bits_ == 4;
      case Compression::BitFields:
      case Compression::AlphaBitFields:
        return bits_ == 16 || bits_ == 32;
    }
    return false;
  }

  bool has_alpha_mask() const {
    return compression_ == Compression::AlphaBitFields ||
           (compression_ == Compression::BitFields && header_length_ >= header_with_alpha_mask);
  }

  void read_palette() {
    palette_.fill({0, 0, 0, 255});
    const std::size_t all = std::size_t{1} << bits_, start = header_start + header_length_;
    const std::size_t entry = header_length_ == oldest_header ? 3 : 4;
    const std::size_t count = colour_count_ == 0 ? all : std::min<std::size_t>(colour_count_, all);
    for (std::size_t i = 0; i < count && start + (i + 1) * entry <= pixels_start_; ++i) {
      file_.seek(start + i * entry);
      for (std::size_t channel : {2, 1, 0}) palette_[i][channel] = file_.u8();
    }
  }

  void read_masks() {
    if (compression_ == Compression::None) {
      masks_ = bits_ == 16 ? Masks{0x7c00, 0x3e0, 0x1f, 0} : Masks{0xff0000, 0xff00, 0xff, 0};
      return;
    }
    file_.seek(masks_start);
    masks_ = {file_.u32_le(), file_.u32_le(), file_.u32_le(), has_alpha_mask() ? file_.u32_le() : 0};
  }

  std::size_t row_from_top(std::size_t stored_row) const {
    return top_down_ ? stored_row : size_.height - 1 - stored_row;
  }

  RgbaImage read_rows() {
    const std::size_t used = (std::size_t{size_.width} * bits_ + 7) / 8, stride = (used + 3) / 4 * 4;
    const ByteView rows = file_.bytes(stride * (size_.height - 1) + used);
    if (file_.ran_out()) throw cut_short();
    RgbaImage image = RgbaImage::blank(size_.width, size_.height);
    for (std::size_t y = 0; y < size_.height; ++y) {
      for (std::size_t x = 0; x < size_.width; ++x) {
        std::ranges::copy(pixel_of(&rows[y * stride], x), image.at(x, row_from_top(y)));
      }
    }
    return image;
  }

  std::array<std::uint8_t, 4> pixel_of(const std::uint8_t* row, std::size_t x) const {
    if (bits_ <= 8) return palette_[packed_sample(row, x, bits_)];
    const std::size_t length = bits_ / 8;
    std::uint32_t pixel = 0;
    for (std::size_t i = 0; i < length; ++i) pixel |= std::uint32_t{row[x * length + i]} << (8 * i);
    return {masked_channel(pixel, masks_[0], 0), masked_channel(pixel, masks_[1], 0),
            masked_channel(pixel, masks_[2], 0), masked_channel(pixel, masks_[3], 255)};
  }

  /// Pairs of a count and the byte to repeat. After a count of 0 comes an order, or from 3 on the number of
  /// pixels that follow as they are. Pixels that are passed over stay transparent.
  RgbaImage read_runs() {
    constexpr std::uint8_t end_of_row = 0, end_of_picture = 1, move = 2;
    RgbaImage image = RgbaImage::blank(size_.width, size_.height);
    std::size_t x = 0, y = 0;
    auto put = [&](std::uint32_t colour) {
      if (x < size_.width) std::ranges::copy(palette_[colour], image.at(x, row_from_top(y)));
      ++x;
    };
    while (y < size_.height) {
      const std::uint8_t count = file_.u8(), value = file_.u8();
      if (file_.ran_out()) throw cut_short();
      if (count > 0) {
        for (std::size_t i = 0; i < count; ++i) put(packed_sample(&value, i % (8 / bits_), bits_));
      } else if (value == end_of_row) {
        x = 0;
        ++y;
      } else if (value == end_of_picture) {
        break;
      } else if (value == move) {
        x += file_.u8();
        y += file_.u8();
      } else {
        const ByteView pixels = file_.bytes((value * bits_ + 15) / 16 * 2);
        if (file_.ran_out()) throw cut_short();
        for (std::size_t i = 0; i < value; ++i) put(packed_sample(pixels.data(), i, bits_));
      }
    }
    return image;
  }

  using Masks = std::array<std::uint32_t, 4>;

  ByteReader file_;
  ImageSize size_;
  bool top_down_ = false;
  std::uint32_t pixels_start_ = 0, header_length_ = 0, bits_ = 0, colour_count_ = 0;
  Compression compression_ = Compression::None;
  std::array<std::array<std::uint8_t, 4>, 256> palette_{};
  Masks masks_{};
};

}  // namespace

std::unique_ptr<PictureReader> open_bmp(ByteView file) {
  return std::make_unique<BmpReader>(file);
}

}  // namespace purnel

#include <tiffio.h>

#include <bit>
#include <cstdarg>
#include <cstdio>
#include <new>
#include <string>

#include "base/late_library.h"
#include "image/readers/growing_image.h"
#include "image/readers/readers.h"
#include "image/readers/samples.h"
#include "image/readers/tiff_pixels.h"

namespace purnel {

namespace {

PURNEL_LOAD_LATE(tiff, TIFFClientOpenExt);
PURNEL_LOAD_LATE(tiff, TIFFClose);
PURNEL_LOAD_LATE(tiff, TIFFComputeStrip);
PURNEL_LOAD_LATE(tiff, TIFFComputeTile);
PURNEL_LOAD_LATE(tiff, TIFFGetField);
PURNEL_LOAD_LATE(tiff, TIFFGetFieldDefaulted);
PURNEL_LOAD_LATE(tiff, TIFFIsTiled);
PURNEL_LOAD_LATE(tiff, TIFFOpenOptionsAlloc);
PURNEL_LOAD_LATE(tiff, TIFFOpenOptionsFree);
PURNEL_LOAD_LATE(tiff, TIFFOpenOptionsSetErrorHandlerExtR);
PURNEL_LOAD_LATE(tiff, TIFFOpenOptionsSetMaxSingleMemAlloc);
PURNEL_LOAD_LATE(tiff, TIFFOpenOptionsSetWarningHandlerExtR);
PURNEL_LOAD_LATE(tiff, TIFFReadEncodedStrip);
PURNEL_LOAD_LATE(tiff, TIFFReadEncodedTile);
PURNEL_LOAD_LATE(tiff, TIFFReadRGBAImageOriented);
PURNEL_LOAD_LATE(tiff, TIFFReadScanline);
PURNEL_LOAD_LATE(tiff, TIFFScanlineSize64);
PURNEL_LOAD_LATE(tiff, TIFFSetErrorHandler);
PURNEL_LOAD_LATE(tiff, TIFFSetWarningHandler);
PURNEL_LOAD_LATE(tiff, TIFFStripSize64);
PURNEL_LOAD_LATE(tiff, TIFFTileSize64);

/// Before the picture's size is known, no table of the file may claim more memory than this.
constexpr tmsize_t largest_allocation = tmsize_t{512} << 20;

/// The file as the library wants to see it, and what the library last complained of.
struct Source {
  ByteView bytes;
  std::uint64_t position = 0;
  std::string complaint = "the TIFF data is damaged";
  bool pixels_are_lost = false;

  static Source& of(void* handle) { return *static_cast<Source*>(handle); }

  static tmsize_t read(thandle_t handle, void* into, tmsize_t count) {
    Source& source = of(handle);
    ByteReader reader(source.bytes);
    reader.seek(source.position);
    const ByteView bytes = reader.bytes(static_cast<std::size_t>(count));
    std::ranges::copy(bytes, static_cast<std::uint8_t*>(into));
    source.position += bytes.size();
    return static_cast<tmsize_t>(bytes.size());
  }
  static toff_t seek(thandle_t handle, toff_t offset, int from) {
    Source& source = of(handle);
    return source.position = offset + (from == SEEK_CUR   ? source.position
                                       : from == SEEK_END ? size(handle)
                                                          : 0);
  }
  static toff_t size(thandle_t handle) { return of(handle).bytes.size(); }
  /// Saves the library a copy of each strip. It only reads them.
  static int map(thandle_t handle, void** start, toff_t* length) {
    *start = const_cast<std::uint8_t*>(of(handle).bytes.data());
    *length = size(handle);
    return 1;
  }
  static void unmap(thandle_t, void*, toff_t) {}
  static tmsize_t write(thandle_t, void*, tmsize_t) { return -1; }
  static int close(thandle_t) { return 0; }

  // Answering 1 keeps the library from printing.
  static int note_error(TIFF*, void* handle, const char*, const char* format, va_list values) {
    of(handle).complaint = message_of(format, values);
    return 1;
  }
  /// Most are about tags that nobody needs. But without its palette, or the end of its JPEG data, the library
  /// goes on with made-up pixels.
  static int note_warning(TIFF*, void* handle, const char*, const char* format, va_list values) {
    const std::string message = message_of(format, values);
    for (const char* sign : {"reading of \"ColorMap\"", "Premature end", "premature end"}) {
      if (message.find(sign) != std::string::npos) of(handle).pixels_are_lost = true;
    }
    return 1;
  }
  static std::string message_of(const char* format, va_list values) {
    char message[200];
    std::vsnprintf(message, sizeof message, format, values);
    return message;
  }
};

class TiffReader : public PictureReader {
 public:
  explicit TiffReader(ByteView file) : source_{file} {}
  ~TiffReader() override {
    if (tiff_) TIFFClose(tiff_);
  }

  PictureHeader read_header() override {
    open();
    size_ = {field<std::uint32_t>(TIFFTAG_IMAGEWIDTH), field<std::uint32_t>(TIFFTAG_IMAGELENGTH)};
    const std::uint32_t bytes_per_sample = (field<std::uint16_t>(TIFFTAG_BITSPERSAMPLE) + 7U) / 8;
    return {size_, field<std::uint16_t>(TIFFTAG_SAMPLESPERPIXEL) * bytes_per_sample,
            orientation_of_number(field<std::uint16_t>(TIFFTAG_ORIENTATION))};
  }

  RgbaImage read_pixels(MemoryAllowance allowance) override {
    const std::optional<TiffPixels> format = pixel_format();
    if (!format) return read_through_library(allowance);
    if (!format->is_readable()) throw ImageError::decode("this kind of TIFF isn't supported");
    return TIFFIsTiled(tiff_) || format->in_planes ? read_blocks(*format, allowance)
                                                   : read_rows(*format, allowance);
  }

 private:
  void open() {
    // A few of the library's complaints don't go by the file's own handlers.
    [[maybe_unused]] static const bool silenced =
        (TIFFSetErrorHandler(nullptr), TIFFSetWarningHandler(nullptr));
    TIFFOpenOptions* options = TIFFOpenOptionsAlloc();
    if (!options) throw std::bad_alloc();
    TIFFOpenOptionsSetMaxSingleMemAlloc(options, largest_allocation);
    TIFFOpenOptionsSetErrorHandlerExtR(options, Source::note_error, &source_);
    TIFFOpenOptionsSetWarningHandlerExtR(options, Source::note_warning, &source_);
    tiff_ = TIFFClientOpenExt("TIFF", "r", &source_, Source::read, Source::write, Source::seek, Source::close,
                              Source::size, Source::map, Source::unmap, options);
    TIFFOpenOptionsFree(options);
    check(tiff_ != nullptr);
  }

  void check(bool worked) const {
    if (!worked) throw ImageError::decode(source_.complaint);
    if (source_.pixels_are_lost) throw cut_short();
  }

  template <class Number>
  Number field(ttag_t tag, Number missing = 0) const {
    TIFFGetFieldDefaulted(tiff_, tag, &missing);
    return missing;
  }

  /// None for colours that take the library's knowledge: YCbCr, L*a*b* and the like.
  std::optional<TiffPixels> pixel_format() const {
    using enum TiffPixels::Colours;
    TiffPixels format;
    format.bits = field<std::uint16_t>(TIFFTAG_BITSPERSAMPLE);
    format.samples = field<std::uint16_t>(TIFFTAG_SAMPLESPERPIXEL);
    format.in_planes =
        format.samples > 1 && field<std::uint16_t>(TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
    switch (field<std::uint16_t>(TIFFTAG_PHOTOMETRIC,
                                 format.samples < 3 ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_RGB)) {
      case PHOTOMETRIC_MINISBLACK:
        format.colours = Grey;
        break;
      case PHOTOMETRIC_MINISWHITE:
        format.colours = InvertedGrey;
        break;
      case PHOTOMETRIC_PALETTE:
        format.colours = Palette;
        format.palette = palette(format.bits);
        break;
      case PHOTOMETRIC_RGB:
        format.colours = Rgb;
        break;
      case PHOTOMETRIC_SEPARATED:
        format.colours = Cmyk;
        break;
      default:
        return std::nullopt;
    }
    const auto numbers = field<std::uint16_t>(TIFFTAG_SAMPLEFORMAT);
    if (numbers == SAMPLEFORMAT_INT) format.numbers = TiffPixels::Numbers::Signed;
    if (numbers == SAMPLEFORMAT_IEEEFP) format.numbers = TiffPixels::Numbers::Floating;
    if (format.samples > format.colour_samples()) format.alpha = alpha_of_extra_sample(format);
    return format;
  }

  TiffPixels::Alpha alpha_of_extra_sample(const TiffPixels& format) const {
    using enum TiffPixels::Alpha;
    std::uint16_t count = 0;
    const std::uint16_t* kinds = nullptr;
    TIFFGetField(tiff_, TIFFTAG_EXTRASAMPLES, &count, &kinds);
    if (count > 0 && kinds[0] == EXTRASAMPLE_ASSOCALPHA) return Premultiplied;
    if (count > 0 && kinds[0] == EXTRASAMPLE_UNASSALPHA) return Straight;
    // Many programs write RGBA without saying what the fourth sample is.
    return format.colours == TiffPixels::Colours::Rgb && format.samples == 4 ? Straight : None;
  }

  std::vector<std::array<std::uint8_t, 3>> palette(unsigned bits) const {
    std::array<const std::uint16_t*, 3> channels{};
    if (bits > 16 || !TIFFGetField(tiff_, TIFFTAG_COLORMAP, &channels[0], &channels[1], &channels[2]))
      return {};
    std::vector<std::array<std::uint8_t, 3>> colours(std::size_t{1} << bits);
    // Old programs wrote 8-bit colours into the 16-bit table.
    auto is_wide = [&](const std::uint16_t* values) {
      return *std::max_element(values, values + colours.size()) > 255;
    };
    const std::uint32_t full = std::ranges::any_of(channels, is_wide) ? 65535 : 255;
    for (std::size_t i = 0; i < colours.size(); ++i) {
      for (std::size_t c = 0; c < 3; ++c) colours[i][c] = scaled_to_byte(channels[c][i], full);
    }
    return colours;
  }

  /// Row by row, since one strip may hold the whole picture.
  RgbaImage read_rows(const TiffPixels& format, MemoryAllowance allowance) {
    const std::uint64_t length = TIFFScanlineSize64(tiff_);
    check(length * 8 >= size_.width * format.samples * format.bits);
    allowance.require(length);
    Bytes row(length);
    GrowingImage image(size_);
    for (std::uint32_t y = 0; y < size_.height; ++y) {
      check(TIFFReadScanline(tiff_, row.data(), y, std::uint16_t{0}) > 0);
      format.to_rgba(std::array<const std::uint8_t*, 1>{row.data()}, size_.width, image.row(y));
    }
    return std::move(image).finish();
  }

  /// A tile, or a strip.
  ImageSize block_size() const {
    if (!TIFFIsTiled(tiff_))
      return {size_.width, std::min(field<std::uint32_t>(TIFFTAG_ROWSPERSTRIP), size_.height)};
    return {field<std::uint32_t>(TIFFTAG_TILEWIDTH), field<std::uint32_t>(TIFFTAG_TILELENGTH)};
  }

  std::uint64_t block_length() const {
    return TIFFIsTiled(tiff_) ? TIFFTileSize64(tiff_) : TIFFStripSize64(tiff_);
  }

  void read_block(std::uint32_t left, std::uint32_t top, std::uint16_t plane, Bytes& into) {
    const auto room = static_cast<tmsize_t>(into.size());
    check((TIFFIsTiled(tiff_)
               ? TIFFReadEncodedTile(tiff_, TIFFComputeTile(tiff_, left, top, 0, plane), into.data(), room)
               : TIFFReadEncodedStrip(tiff_, TIFFComputeStrip(tiff_, top, plane), into.data(), room)) > 0);
  }

  RgbaImage read_blocks(const TiffPixels& format, MemoryAllowance allowance) {
    const ImageSize block = block_size();
    const std::size_t plane_count = format.in_planes ? format.used_samples() : 1;
    const std::size_t stride = (block.width * (format.in_planes ? 1 : format.samples) * format.bits + 7) / 8;
    check(block.pixel_count() > 0);
    allowance.require(stride);
    allowance.require(stride * block.height * plane_count);
    std::vector<Bytes> planes(plane_count);
    for (Bytes& plane : planes) plane.resize(stride * block.height);
    std::vector<const std::uint8_t*> rows(plane_count);

    GrowingImage image(size_);
    for (std::uint32_t top = 0; top < size_.height; top += block.height) {
      for (std::uint32_t left = 0; left < size_.width; left += std::min(block.width, size_.width)) {
        for (std::uint16_t plane = 0; plane < plane_count; ++plane)
          read_block(left, top, plane, planes[plane]);
        for (std::size_t y = 0; y < std::min(block.height, size_.height - top); ++y) {
          for (std::size_t plane = 0; plane < plane_count; ++plane) rows[plane] = &planes[plane][y * stride];
          format.to_rgba(rows, std::min(block.width, size_.width - left),
                         image.row(top + y) + std::size_t{left} * 4);
        }
      }
    }
    return std::move(image).finish();
  }

  RgbaImage read_through_library(MemoryAllowance allowance) {
    static_assert(std::endian::native == std::endian::little, "the library has red in a word's lowest byte");
    allowance.require(block_length());
    RgbaImage image = RgbaImage::blank(size_.width, size_.height);
    // Asking for the file's own orientation leaves the rows as they are stored.
    check(TIFFReadRGBAImageOriented(tiff_, size_.width, size_.height,
                                    reinterpret_cast<std::uint32_t*>(image.pixels.data()),
                                    field<std::uint16_t>(TIFFTAG_ORIENTATION), /*stop_on_error=*/1));
    return image;
  }

  Source source_;
  TIFF* tiff_ = nullptr;
  ImageSize size_;
};

}  // namespace

std::unique_ptr<PictureReader> open_tiff(ByteView file) {
  return std::make_unique<TiffReader>(file);
}

}  // namespace purnel

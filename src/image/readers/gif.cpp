#include <gif_lib.h>

#include <array>
#include <vector>

#include "base/late_library.h"
#include "image/readers/growing_image.h"
#include "image/readers/readers.h"

namespace purnel {

namespace {

PURNEL_LOAD_LATE(gif, DGifCloseFile);
PURNEL_LOAD_LATE(gif, DGifExtensionToGCB);
PURNEL_LOAD_LATE(gif, DGifGetExtension);
PURNEL_LOAD_LATE(gif, DGifGetExtensionNext);
PURNEL_LOAD_LATE(gif, DGifGetImageDesc);
PURNEL_LOAD_LATE(gif, DGifGetLine);
PURNEL_LOAD_LATE(gif, DGifGetRecordType);
PURNEL_LOAD_LATE(gif, DGifOpen);
PURNEL_LOAD_LATE(gif, GifErrorString);

using Palette = std::array<std::array<std::uint8_t, 4>, 256>;

ImageError failure(int code) {
  if (code == D_GIF_ERR_READ_FAILED) return cut_short();
  const char* message = GifErrorString(code);
  return ImageError::decode(message ? message : "the GIF data is damaged");
}

int read_bytes(GifFileType* gif, GifByteType* into, int count) {
  ByteView bytes = static_cast<ByteReader*>(gif->UserData)->bytes(static_cast<std::size_t>(count));
  std::ranges::copy(bytes, into);
  return static_cast<int>(bytes.size());
}

/// A frame's rows in the order in which the file has them.
std::vector<std::size_t> row_order(std::size_t height, bool interlaced) {
  std::vector<std::size_t> rows;
  auto add_pass = [&](std::size_t first, std::size_t step) {
    for (std::size_t y = first; y < height; y += step) rows.push_back(y);
  };
  if (interlaced) {
    add_pass(0, 8);
    for (std::size_t step : {8, 4, 2}) add_pass(step / 2, step);
  } else {
    add_pass(0, 1);
  }
  return rows;
}

/// The picture is the screen, transparent where the first frame isn't.
class GifReader : public PictureReader {
 public:
  explicit GifReader(ByteView file) : file_(file) {}
  ~GifReader() override {
    if (gif_) DGifCloseFile(gif_, nullptr);
  }

  PictureHeader read_header() override {
    int code = 0;
    gif_ = DGifOpen(&file_, read_bytes, &code);
    if (!gif_) throw failure(code);
    screen_ = {static_cast<std::uint32_t>(gif_->SWidth), static_cast<std::uint32_t>(gif_->SHeight)};
    return {screen_};
  }

  RgbaImage read_pixels(MemoryAllowance) override {
    go_to_first_frame();
    const GifImageDesc& frame = gif_->Image;
    if (frame.Width <= 0 || frame.Height <= 0) throw ImageError::empty();
    const Palette colours = palette();
    const auto left = static_cast<std::size_t>(frame.Left), top = static_cast<std::size_t>(frame.Top);

    GrowingImage image(screen_);
    Bytes line(static_cast<std::size_t>(frame.Width));
    const std::size_t right = std::min<std::size_t>(left + line.size(), screen_.width);
    for (std::size_t y : row_order(static_cast<std::size_t>(frame.Height), frame.Interlace)) {
      check(DGifGetLine(gif_, line.data(), frame.Width));
      if (top + y >= screen_.height) continue;
      std::uint8_t* row = image.row(top + y);
      for (std::size_t x = left; x < right; ++x) std::ranges::copy(colours[line[x - left]], row + 4 * x);
    }
    return std::move(image).finish();
  }

 private:
  void check(int result) const {
    if (result != GIF_OK) throw failure(gif_->Error);
  }

  void go_to_first_frame() {
    for (;;) {
      GifRecordType record;
      check(DGifGetRecordType(gif_, &record));
      if (record == IMAGE_DESC_RECORD_TYPE) return check(DGifGetImageDesc(gif_));
      if (record != EXTENSION_RECORD_TYPE) throw ImageError::decode("the GIF holds no picture");
      read_extension();
    }
  }

  void read_extension() {
    int label = 0;
    GifByteType* block = nullptr;  // its length, then its bytes
    check(DGifGetExtension(gif_, &label, &block));
    GraphicsControlBlock control;
    if (label == GRAPHICS_EXT_FUNC_CODE && block &&
        DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK) {
      transparent_ = control.TransparentColor;
    }
    while (block) check(DGifGetExtensionNext(gif_, &block));
  }

  /// A number that the file gives no colour for is transparent.
  Palette palette() const {
    const ColorMapObject* map = gif_->Image.ColorMap ? gif_->Image.ColorMap : gif_->SColorMap;
    if (!map) throw failure(D_GIF_ERR_NO_COLOR_MAP);
    Palette colours{};
    for (int i = 0; i < map->ColorCount; ++i) {
      const GifColorType& colour = map->Colors[i];
      const std::uint8_t alpha = i == transparent_ ? 0 : 255;
      colours.at(static_cast<std::size_t>(i)) = {colour.Red, colour.Green, colour.Blue, alpha};
    }
    return colours;
  }

  ByteReader file_;
  GifFileType* gif_ = nullptr;
  ImageSize screen_;
  int transparent_ = NO_TRANSPARENT_COLOR;
};

}  // namespace

std::unique_ptr<PictureReader> open_gif(ByteView file) {
  return std::make_unique<GifReader>(file);
}

std::optional<ImageSize> first_gif_frame(ByteView file) {
  ByteReader reader(file);
  if (reader.text(4) != "GIF8") return std::nullopt;
  reader.seek(10);
  const std::uint8_t flags = reader.u8();
  reader.seek(13);
  if (flags & 0x80) reader.skip(std::size_t{3} << (1 + (flags & 7)));  // the screen's colours

  std::uint8_t record = reader.u8();
  for (; record == '!'; record = reader.u8()) {
    reader.skip(1);  // what kind of extension it is
    while (const std::uint8_t length = reader.u8()) reader.skip(length);
  }
  reader.skip(4);  // where the frame lies
  const ImageSize size{reader.u16_le(), reader.u16_le()};
  if (record != ',' || reader.ran_out()) return std::nullopt;
  return size;
}

}  // namespace purnel

/*
 * Loads small pictures of many formats and compares them with the pattern they were drawn from,
 * and builds JPEG, GIF and BMP files in memory for the cases that need exact headers. load_image
 * returns upright RGBA pixels with straight alpha or throws an ImageError, whose text failure_of
 * hands to the tests. PictureStrips must deliver the same picture in pieces. The last tests check
 * the arithmetic of shrinking, which load_image applies to very large pictures.
 */
#include "image/load_image.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "base/files/files.h"
#include "image/shrink.h"

namespace purnel {
namespace {

using Pixel = std::array<int, 4>;

Bytes picture_file(const std::string& name) {
  return read_file(PURNEL_SOURCE_DIR "/tests/image/pictures/" + name);
}

// The channels are widened to int, so that differences between them can be negative.
Pixel pixel(const RgbaImage& image, std::size_t x, std::size_t y) {
  const std::uint8_t* at = image.at(x, y);
  return {at[0], at[1], at[2], at[3]};
}

// An empty string means that the file was loaded. Exceptions other than ImageError pass through
// and fail the test.
std::string failure_of(ByteView file) {
  try {
    load_image(file);
  } catch (const ImageError& error) {
    return error.message();
  }
  return "";
}

struct Sample {
  std::string name;
  int loss;  // the most that a channel may be off
};

// See pictures/make.sh.
const Sample samples[] = {{"clear_interlaced.png", 0},
                          {"deep_with_gamma.png", 0},
                          {"baseline.jpg", 6},
                          {"progressive.jpg", 6},
                          {"inks.jpg", 8},
                          {"clear.webp", 0},
                          {"animated.webp", 0},
                          {"interlaced.gif", 10},
                          {"plain.bmp", 0},
                          {"clear_bit_fields.bmp", 0},
                          {"sixteen_bits.bmp", 8},
                          {"clear_tiles.tif", 0},
                          {"clear_planes.tif", 0},
                          {"clear_floating.tif", 0},
                          {"clear_premultiplied.tif", 0},
                          {"palette.tif", 10},
                          {"inks.tif", 1},
                          {"turned_ycbcr.tif", 8}};

TEST(LoadImage, EveryKindOfFileGivesItsPixelsWithStraightAlpha) {
  for (const auto& [name, loss] : samples) {
    const RgbaImage image = load_image(picture_file(name));
    ASSERT_EQ((ImageSize{image.width, image.height}), (ImageSize{18, 17})) << name;
    int worst = 0;
    for (int y = 0; y < 17; ++y) {
      for (int x = 0; x < 18; ++x) {
        // Red grows by 14 per column and green by 15 per row, so a shifted, mirrored or turned
        // picture cannot match. In files named "clear" alpha falls by 8 per column: the pixel at
        // (3, 2) is 42, 30, 60, 231.
        const Pixel drawn{14 * x, 15 * y, 60, name.starts_with("clear") ? 255 - 8 * x : 255};
        for (int c = 0; c < 4; ++c) worst = std::max(worst, std::abs(pixel(image, x, y)[c] - drawn[c]));
      }
    }
    EXPECT_LE(worst, loss) << name;
    EXPECT_EQ(image.lossy, name.ends_with(".jpg")) << name;
  }
}

TEST(LoadImage, ACutFileIsAnErrorOrStillHasAllItsPixelsAndNothingIsPrinted) {
  // Decoding libraries may write their warnings to stderr by themselves, so it is captured around
  // all the cut files.
  testing::internal::CaptureStderr();
  for (const auto& [name, loss] : samples) {
    const Bytes file = picture_file(name);
    const RgbaImage whole = load_image(file);
    for (std::size_t length = 0; length < file.size(); ++length) {
      const ByteView cut(file.data(), length);
      // A cut that still loads must give exactly the whole picture; half a picture without an
      // error is not accepted.
      EXPECT_TRUE(!failure_of(cut).empty() || load_image(cut) == whole) << name << " cut at " << length;
    }
  }
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  EXPECT_EQ(failure_of(as_bytes("<svg/>")),
            "could not decode image: The image format could not be determined");
}

Bytes jpeg_with_orientation(int orientation, bool big_endian) {
  ByteWriter exif;
  // The fields inside the Exif block follow the byte order that it declares, while the JPEG marker
  // and length around it are big-endian in either case.
  auto u16 = [&](int value) { big_endian ? exif.u16_be(value) : exif.u16_le(value); };
  auto u32 = [&](int value) { big_endian ? exif.u32_be(value) : exif.u32_le(value); };
  exif.u16_be(0xffe1);
  // The length counts itself: 2 bytes, 8 for the text and 32 for the header and two entries. It
  // must change with whatever is written below.
  exif.u16_be(42);
  // The length is given because the text contains zero bytes, at which a plain literal would end.
  exif.text(std::string_view(big_endian ? "Exif\0\0MM" : "Exif\0\0II", 8));
  u16(42), u32(8), u16(2);
  u16(0x100), u16(4), u32(1), u32(18);
  // The orientation takes two of the four bytes of its value field, and the zero after it fills
  // the rest.
  u16(0x112), u16(3), u32(1), u16(orientation), u16(0);
  Bytes file = picture_file("baseline.jpg");
  // The block goes right behind the two bytes that start a JPEG file.
  file.insert(file.begin() + 2, exif.bytes().begin(), exif.bytes().end());
  return file;
}

TEST(LoadImage, APhonesPhotoStandsUpright) {
  const RgbaImage stored = load_image(picture_file("baseline.jpg"));
  // Which stored pixels come to lie at the top left and at the top right.
  struct Case {
    int orientation, width, left_x, left_y, right_x, right_y;
  };
  // Orientations 5 to 8 swap the sides, so the width becomes 17. With 6, the stored bottom left
  // comes to the top left and the stored top left to the top right, a quarter turn clockwise. 9 is
  // no valid orientation and is treated like 1.
  for (Case c : {Case{1, 18, 0, 0, 17, 0},
                 {2, 18, 17, 0, 0, 0},
                 {3, 18, 17, 16, 0, 16},
                 {4, 18, 0, 16, 17, 16},
                 {5, 17, 0, 0, 0, 16},
                 {6, 17, 0, 16, 0, 0},
                 {7, 17, 17, 16, 17, 0},
                 {8, 17, 17, 0, 17, 16},
                 {9, 18, 0, 0, 17, 0}}) {
    // Even orientations are written big-endian and odd ones little-endian, so both orders are
    // covered.
    const RgbaImage image = load_image(jpeg_with_orientation(c.orientation, c.orientation % 2 == 0));
    ASSERT_EQ(image.width, c.width) << c.orientation;
    EXPECT_EQ(pixel(image, 0, 0), pixel(stored, c.left_x, c.left_y)) << c.orientation;
    EXPECT_EQ(pixel(image, c.width - 1, 0), pixel(stored, c.right_x, c.right_y)) << c.orientation;
  }
}

TEST(PictureStrips, AreTheUprightPictureCutWhereItIsAllowed) {
  for (int orientation = 1; orientation <= 8; ++orientation) {
    const Bytes file = jpeg_with_orientation(orientation, false);
    PictureStrips strips(file);
    RgbaImage joined = RgbaImage::blank(strips.size().width, strips.size().height);
    // The places where cuts are allowed, with both borders. They must be in ascending order, since
    // the callback looks them up by binary search.
    const std::vector<std::size_t> columns = {0, 1, 7, joined.width}, rows = {0, 4, 15, joined.height};
    int count = 0;
    strips.read(columns, rows, [&](const RgbaImage& strip, std::size_t left, std::size_t top) {
      ++count;
      EXPECT_TRUE(std::ranges::binary_search(columns, left) && std::ranges::binary_search(rows, top));
      for (std::size_t y = 0; y < strip.height; ++y)
        std::copy_n(strip.at(0, y), 4 * strip.width, joined.at(left, top + y));
    });
    // Columns and rows both allow three parts, so the count is the same whether a turned picture
    // comes in upright or in level strips.
    EXPECT_EQ(count, 3) << orientation;
    EXPECT_TRUE(joined.pixels == load_image(file).pixels) << orientation;
  }
}

/// Its data is one pixel of colour 1, red; colour 0 is transparent.
Bytes gif(ImageSize screen, ImageSize frame, int left, int top) {
  // The pixel data stays the same whatever sizes are passed, so a header can claim a huge picture
  // while the file remains tiny.
  ByteWriter file;
  file.text("GIF89a");
  file.u16_le(screen.width), file.u16_le(screen.height);
  file.bytes(Bytes{0x80, 0, 0, 9, 9, 9, 255, 0, 0, '!', 0xf9, 4, 1, 0, 0, 0, 0, ','});
  file.u16_le(left), file.u16_le(top), file.u16_le(frame.width), file.u16_le(frame.height);
  file.bytes(Bytes{0, 2, 2, 0x4c, 1, 0, ';'});
  return file.take();
}

TEST(LoadImage, AGifIsItsScreenWithTheFrameInItsPlace) {
  RgbaImage expected = RgbaImage::blank(3, 4);
  // The frame starts at column 7 of a screen 3 wide, so none of it shows and the picture stays
  // blank.
  EXPECT_EQ(load_image(gif({3, 4}, {1, 1}, 7, 1)), expected);
  expected.at(2, 1)[0] = expected.at(2, 1)[3] = 255;
  EXPECT_EQ(load_image(gif({3, 4}, {1, 1}, 2, 1)), expected);
}

/// With a palette of black, red and blue.
Bytes bmp(int width, int height, int bits, int compression, const Bytes& pixels) {
  ByteWriter file;
  file.text("BM");
  // Two letters and sixteen words of four bytes make 66, the place where the pixels start. The
  // word bits << 16 | 1 packs two 16-bit fields, and the last three words are the palette.
  for (int word :
       {0, 0, 66, 40, width, height, bits << 16 | 1, compression, 0, 0, 0, 3, 0, 0, 0xff0000, 0xff}) {
    // A negative height, for rows stored from the top down, keeps its two's complement bits.
    file.u32_le(static_cast<std::uint32_t>(word));
  }
  file.bytes(pixels);
  return file.take();
}

TEST(LoadImage, BmpPalettesAndRuns) {
  auto letters = [](const Bytes& file) {
    const RgbaImage image = load_image(file);
    std::string text;
    for (std::size_t i = 0; i < image.pixel_count(); ++i) {
      // Row 0 is read past its end on purpose: the pixels lie row after row without gaps, so i
      // runs through the whole picture.
      const Pixel colour = pixel(image, i, 0);
      text += colour[3] == 0 ? '.' : colour[0] ? 'r' : colour[2] ? 'b' : 'k';
    }
    return text;
  };
  // Rows are stored from the bottom up and filled to four bytes. 0x01 0x20 holds the colours 0, 1,
  // 2, the lower row "krb", and 0x22 0x10 the upper row "bbr".
  EXPECT_EQ(letters(bmp(3, 2, 4, 0, {0x01, 0x20, 0, 0, 0x22, 0x10, 0, 0})), "bbrkrb");
  EXPECT_EQ(letters(bmp(3, -2, 1, 0, {0x40, 0, 0, 0, 0xc0, 0, 0, 0})), "krkrrk");
  // Three single pixels and a run of nine, cut off at the edge, make the bottom row "rbkr". After
  // the end of the row, a jump by 2 across and 1 up leads to the single blue pixel; what was
  // jumped over stays transparent.
  EXPECT_EQ(letters(bmp(4, 3, 8, 1, {0, 3, 1, 2, 0, 0, 9, 1, 0, 0, 0, 2, 2, 1, 1, 2, 0, 1})), "..b.....rbkr");
  EXPECT_EQ(letters(bmp(8, 1, 4, 2, {3, 0x12, 0, 5, 0x00, 0x21, 0x20, 0, 0, 1})), "rbrkkbrb");
}

TEST(LoadImage, SizesAreJudgedFromTheHeader) {
  EXPECT_EQ(failure_of(bmp(0, 5, 24, 0, {})), "image is empty");
  // 16384 · 12288 is exactly 192 · 2²⁰ pixels and passes the size check, so the lack of data is
  // what fails. One more row is refused for its size.
  EXPECT_EQ(failure_of(bmp(16384, 12288, 24, 0, {})),
            "could not decode image: the file ends before its picture does");
  EXPECT_EQ(failure_of(bmp(16384, 12289, 24, 0, {})),
            "the image is 16384 × 12289 pixels, more than Purnel takes (192 megapixels)");
  EXPECT_TRUE(failure_of(gif({10, 10}, {20000, 20000}, 0, 0)).starts_with("the image is 20000 × 20000"));

  // A progressive JPEG of 13,000 × 13,000 pixels would need its size once more while it is decoded.
  Bytes progressive = picture_file("progressive.jpg");
  // Behind the marker come two bytes of length and one of precision, then height and width with
  // the high byte first. 13000 is written as 50 and 200.
  const std::size_t size_at = as_text(progressive).find("\xff\xc2") + 5;
  for (std::size_t at : {size_at, size_at + 2})
    progressive[at] = 13000 / 256, progressive[at + 1] = 13000 % 256;
  EXPECT_EQ(failure_of(progressive), "could not decode image: Memory limit exceeded");
}

TEST(LoadImage, APictureOfMoreThan64MegapixelsIsShrunk) {
  // 8193 · 8192 is just above 2²⁶ pixels, the smallest excess with this height.
  const RgbaImage image = load_image(gif({8193, 8192}, {1, 1}, 0, 0));
  EXPECT_EQ((ImageSize{image.width, image.height}), (ImageSize{8192, 8191}));
  EXPECT_EQ(pixel(image, 0, 0), (Pixel{255, 0, 0, 255}));
}

TEST(Shrink, SizesKeepTheirProportions) {
  // Both sides are scaled by the same root and rounded down: 20000 × 10000 times 0.579 gives 11585
  // × 5792. In the last case the short side cannot go below 1, so the long one gets the whole 2²⁶.
  const std::pair<ImageSize, ImageSize> cases[] = {{{8192, 8192}, {8192, 8192}},
                                                   {{10000, 10000}, {8192, 8192}},
                                                   {{20000, 10000}, {11585, 5792}},
                                                   {{1000000, 100}, {819200, 81}},
                                                   {{1, 100'000'000}, {1, 1 << 26}}};
  for (auto [size, small] : cases) EXPECT_EQ(size_within(size, 1 << 26), small);
}

TEST(Shrink, WhatIsInvisibleDoesNotTint) {
  RgbaImage block{{255, 0, 0, 255, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0}, 2, 2};
  // Colours are weighted by alpha, so the single opaque red pixel sets the colour and the three
  // invisible blue ones just lower alpha to 255 / 4, rounded to 64.
  EXPECT_EQ(downscale_box_average(block, 1).pixels, (Bytes{255, 0, 0, 64}));
  block.pixels[3] = 0;
  // With alpha 0 throughout there are no weights to divide by, and the plain average is taken: 255
  // / 4 for red and 3 · 255 / 4 for blue.
  EXPECT_EQ(downscale_box_average(block, 1).pixels, (Bytes{64, 0, 191, 0}));
}

}  // namespace
}  // namespace purnel

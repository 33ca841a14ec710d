/*
 * Checks how a picture becomes a grid of colours and then a map of darkness, with or without its
 * background. Small pictures are drawn in code, passed through prepare_photo and
 * photo_darkness_map, and read back with darkness_at and is_kept. In most tests map_of ties these
 * steps together, so points in millimetres are also pixel positions.
 */
#include <gtest/gtest.h>

#include "base/files/files.h"
#include "stitch/photo/tones/prepared_photo.h"
#include "support/pictures.h"

namespace purnel {
namespace {

/// A cell of 1 mm for each pixel.
DarknessMap map_of(const RgbaImage& picture, bool remove_background = false, double tolerance = 0.3) {
  return *photo_darkness_map(*prepare_photo(picture), picture.width, picture.height, 1, remove_background,
                             tolerance);
}

// 1025 by 1024 is just over 1024 * 1024 pixels, so both sides shrink, to 1024 by 1023. The level
// 51 is 51 / 255 = 0.2, which averaging an even picture must not disturb.
TEST(PreparedPhoto, HasAMegapixelAtMostAndLiesOnWhite) {
  ColourGrid colours = prepare_photo(even_picture(1025, 1024, 51))->colours;
  EXPECT_EQ(std::pair(colours.width, colours.height), std::pair(1024UL, 1023UL));
  EXPECT_EQ(colours.rgb.back()[1], 0.2F);

  // Three black pixels with alpha 0, 51 and 255 go into two cells. The first two share a cell with
  // equal weight: alpha (0 + 0.2) / 2 = 0.1, and black over white gives 0.9. The opaque third
  // fills the other cell and stays 0.
  const RgbaImage picture{{0, 0, 0, 0, 0, 0, 0, 51, 0, 0, 0, 255}, 3, 1};
  colours = colours_over_white(picture, 2, 1);
  EXPECT_FLOAT_EQ(colours.rgb[0][0], 0.9F);
  EXPECT_FLOAT_EQ(colours.alpha[0], 0.1F);
  EXPECT_EQ(colours.rgb[1][0], 0);
}

TEST(PreparedPhoto, IsTheSameFromStripsAsFromTheWholePicture) {
  using namespace std::string_view_literals;
  Bytes file = read_file(PURNEL_SOURCE_DIR "/tests/image/pictures/baseline.jpg");
  // Takes the file by reference, so the second call compares the bytes with the insertion in them.
  auto expect_the_same = [&] {
    EXPECT_EQ(colours_over_white(PictureStrips(file), 7, 5).rgb,
              colours_over_white(load_image(file), 7, 5).rgb);
  };
  expect_the_same();
  // The literal is in two parts because the E of Exif would otherwise be read as one more hex
  // digit of \x1e. The sv suffix keeps the zero bytes, the first of which would end a plain C
  // string.
  const ByteView on_its_side = as_bytes(
      "\xff\xe1\0\x1e"
      "Exif\0\0MM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0\6\0\0"sv);
  // A JPEG opens with a marker of two bytes, and the segment has to come after it.
  file.insert(file.begin() + 2, on_its_side.begin(), on_its_side.end());
  ASSERT_EQ(load_image(file).width, 17U);
  expect_the_same();
}

TEST(DarknessMap, IsMadeOnceAndIsNeverFinerThanThePicture) {
  auto photo = prepare_photo(grey_picture(1, 4, [](int, int y) { return y < 2 ? 255 : 0; }));
  auto map = photo_darkness_map(*photo, 10, 40, 0.8, false, 0.3);
  // Tolerance matters only when the background is removed, so 0.9 gives the same map as 0.3 here.
  EXPECT_EQ(map, photo_darkness_map(*photo, 10, 40, 0.8, false, 0.9));
  EXPECT_NE(map, photo_darkness_map(*photo, 10, 40, 0.8, true, 0.3));
  // Cells of 0.8 mm were asked for, but a pixel is 10 mm high, so there are just four rows, of two
  // cells each.
  EXPECT_EQ(map->darkness, (std::vector<float>{0, 0, 0, 0, 1, 1, 1, 1}));
  // Values are blended between the middles of cells: 17.5 lies a quarter of the way from 15, which
  // is white, to 25, which is black. Past the last middle, as at 40, the edge value holds.
  EXPECT_DOUBLE_EQ(darkness_at(*map, {0, 17.5}), 0.25);
  EXPECT_EQ(darkness_at(*map, {10, 40}), 1);
}

TEST(DarknessMap, StretchesItsLevelsUnlessThePhotoIsOfOneTone) {
  // One black and one white pixel in 300 don't count.
  auto level = [](int x, int y) { return y == 0 && x < 2 ? 255 * x : std::array{204, 128, 51}[x / 10]; };
  // With the two stray pixels ignored, 204 becomes 0 and 51 becomes 1, so 128 comes to 76 / 153,
  // or about 0.497.
  const DarknessMap map = map_of(grey_picture(30, 10, level));
  EXPECT_EQ(darkness_at(map, {5, 5}), 0);
  EXPECT_NEAR(darkness_at(map, {15, 5}), 0.5, 0.005);
  EXPECT_EQ(darkness_at(map, {25, 5}), 1);
  // Levels 171 to 178 are too close together to stretch, so 178 keeps its own darkness of 77 /
  // 255, about 0.302.
  EXPECT_NEAR(darkness_at(map_of(grey_picture(8, 8, [](int x, int) { return 178 - x; })), {0, 0}), 0.3,
              0.005);
}

TEST(Background, IsThePlainSurroundWithItsSpecks) {
  // Before a wall that darkens downwards: a bust with a wall-coloured face, and a small blot.
  const RgbaImage portrait = grey_picture(60, 60, [](int x, int y) {
    if (x >= 25 && x < 35 && y >= 25 && y < 35) return 230;
    if ((x >= 15 && x < 45 && y >= 15) || y >= 52) return 40;
    return x >= 4 && x < 10 && y >= 4 && y < 10 ? 0 : 230 - y / 2;
  });
  const DarknessMap map = map_of(portrait, true);
  // The face has the wall's level but is shut in by the bust, so it stays.
  for (Point subject : {Point{30, 30}, {16, 40}, {0, 59}}) EXPECT_TRUE(is_kept(map, subject));
  for (Point wall : {Point{30, 5}, {7, 7}, {14, 48}, {55, 50}}) EXPECT_FALSE(is_kept(map, wall));
  // At y = 45 the wall is 208 against 230 at the top. With no tolerance that is enough to count as
  // subject.
  EXPECT_TRUE(is_kept(map_of(portrait, true, 0), {55, 45}));

  // The bust begins at pixel 15, so pixel 12 is the third one out and pixel 11 is wall again.
  EXPECT_EQ(darkness_at(map, {12.5, 30.5}), 1) << "the subject's darkness reaches three cells out";
  EXPECT_LT(darkness_at(map, {11.5, 30.5}), 0.2);
}

TEST(Background, OfACutOutIsWhatIsSeeThrough) {
  // The picture has one level throughout, so only the alpha can tell the five columns on the left
  // from the rest.
  RgbaImage picture = even_picture(20, 20, 255);
  for (int y = 0; y < 20; ++y) {
    for (int x = 0; x < 5; ++x) picture.at(x, y)[3] = 127;
  }
  const DarknessMap map = map_of(picture, true);
  EXPECT_FALSE(is_kept(map, {4.9, 10}));
  EXPECT_TRUE(is_kept(map, {5.1, 10}));
}

}  // namespace
}  // namespace purnel

/*
 * Runs the cleaning steps on small made-up pictures whose right answers can be worked out by hand:
 * finding a block grid, smoothing its seams, flattening grain, and judging whether a picture is
 * grainy or has its colours along a curve. The grid and deblocking tests share `blocky_photo`, a
 * chessboard whose seams lie at known columns and rows. The tests also hand over input that has to
 * be left alone or turned down.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/pictures.h"
#include "tracer/cleaning/block_grid.h"
#include "tracer/cleaning/colour_curve.h"
#include "tracer/cleaning/deblock.h"
#include "tracer/cleaning/denoise.h"
#include "tracer/cleaning/needs_denoising.h"
#include "tracer/label_sketch.h"

namespace purnel {
namespace {

using namespace inks;

constexpr Deblocking usual = {8, 13, 0.5};

/// Blocks that begin at column 3 and row 5, eight levels apart like the squares of a chessboard.
RgbaImage blocks(int width, int height) {
  // x + 5 reaches 8 at column 3 and y + 3 at row 5, so the first block is cut down to 3 × 5
  // pixels. It has level 100, its neighbours 108.
  return grey_picture(width, height,
                      [](int x, int y) { return 100 + 8 * (((x + 5) / 8 + (y + 3) / 8) % 2); });
}

/// The same with one stray pixel, as no drawing of blocks has it.
RgbaImage blocky_photo(int width, int height) {
  RgbaImage picture = blocks(width, height);
  set_pixel(picture, 0, 0, {101, 101, 101});
  return picture;
}

TEST(BlockGrid, IsFoundAtAnyPhaseButNotInDrawnBlocksOrSmallPictures) {
  const std::optional<BlockGrid> grid = find_block_grid(blocky_photo(40, 32));
  ASSERT_TRUE(grid);
  EXPECT_EQ(grid->column_phase, 3);
  EXPECT_EQ(grid->row_phase, 5);
  EXPECT_NEAR(grid->excess, 8, 0.01);
  EXPECT_FALSE(find_block_grid(blocks(40, 32)));
  // One row fewer than in the picture above, and no grid is found.
  EXPECT_FALSE(find_block_grid(blocky_photo(40, 31)));
  // A slope has the same step everywhere, so no column or row stands out as a seam.
  EXPECT_FALSE(find_block_grid(grey_picture(40, 40, [](int x, int y) { return x + y; })));
}

TEST(Deblock, TurnsStepsIntoRampsAlikeInEveryBand) {
  const RgbaImage smooth = deblock_picture(blocky_photo(48, 200), usual).value();
  for (std::size_t y = 9; y < 190; ++y) {
    for (std::size_t x = 7; x < 39; ++x) {
      ASSERT_LE(std::abs(*smooth.at(x, y) - *smooth.at(x + 1, y)), 1) << x << ", " << y;
      ASSERT_LE(std::abs(*smooth.at(x, y) - *smooth.at(x, y + 1)), 1) << x << ", " << y;
      // The pattern repeats every two blocks, so row 25 must equal row 9. Work done in bands would
      // show here if rows near a band's border came out differently.
      ASSERT_EQ(*smooth.at(x, y), *smooth.at(x, 9 + (y - 9) % 16)) << x << ", " << y;
    }
  }
}

TEST(Deblock, LeavesRealEdgesDetailAndTransparencyAlone) {
  // The first row meets vertical seams only.
  auto jump_at_seam = [](const std::function<void(RgbaImage&)>& change) {
    RgbaImage picture = blocky_photo(48, 48);
    change(picture);
    const RgbaImage smooth = deblock_picture(picture, usual).value();
    // Seams lie at columns 3, 11 and 19, so this is the step across the third one, 100 to 108
    // before smoothing.
    return std::abs(*smooth.at(19, 0) - *smooth.at(18, 0));
  };
  EXPECT_EQ(jump_at_seam([](RgbaImage&) {}), 1);
  // The block right of the seam goes from 108 to 116; the step of 16 is too high for a seam and
  // stays whole.
  EXPECT_EQ(jump_at_seam([](RgbaImage& picture) { fill_box(picture, {19, 0, 27, 5}, {116, 116, 116}); }), 16);
  // A single pixel that stands out in one channel, or that is slightly transparent as in the next
  // case, keeps the seam at its full 8, even though it lies some rows below the one measured.
  EXPECT_EQ(jump_at_seam([](RgbaImage& picture) { picture.at(22, 3)[2] += 13; }), 8);
  EXPECT_EQ(jump_at_seam([](RgbaImage& picture) { picture.at(15, 4)[3] = 254; }), 8);
}

TEST(Denoise, FlattensGrainKeepsEdgesAndIgnoresTheSheet) {
  RgbaImage picture =
      grey_picture(12, 12, [](int x, int y) { return (x < 6 ? 20 : 220) + 6 * ((x + y) % 2); });
  set_pixel(picture, 2, 2, {30, 30, 30}, 127);
  const RgbaImage smooth = denoise_picture(picture);
  // Grain of 20 and 26 has the mean 23, that of 220 and 226 the mean 223. Both must hold right up
  // to the edge between columns 5 and 6, without mixing across it.
  for (std::size_t x = 0; x < 12; ++x) EXPECT_NEAR(*smooth.at(x, 7), x < 6 ? 23 : 223, 1) << x;
  // The pixel with alpha 127 keeps its colour and alpha, and its 30 must not pull up its neighbour
  // at (3, 2).
  EXPECT_EQ(colour_at(smooth, 2 * 12 + 2), (Rgb{30, 30, 30}));
  EXPECT_EQ(smooth.at(2, 2)[3], 127);
  EXPECT_NEAR(*smooth.at(3, 2), 23, 1);
}

TEST(NeedsDenoising, SaysYesToGrainAndNoToFlatColours) {
  std::mt19937 random(1);
  const std::array flat = {white, black, red, blue, yellow};
  EXPECT_FALSE(needs_denoising(pixel_picture(50, 50, [&](int x, int) { return flat[x / 10]; })));
  EXPECT_FALSE(needs_denoising(RgbaImage::blank(5, 5)));
  EXPECT_TRUE(needs_denoising(pixel_picture(50, 50, [&](int, int) { return rgb_from_number(random()); })));
}

TEST(ColoursOnACurve, HoldsForGreysAndBentRampsButNotForAPlane) {
  auto picture = [](auto colour_at) {
    // Taking x and y as doubles keeps formulas such as x * x / 200 from being cut to whole
    // numbers; rounding comes last.
    return pixel_picture(200, 50, [&](double x, double y) { return rounded_rgb(colour_at(x, y)); });
  };
  // In the first three pictures the colour depends on x alone and so follows a line or a bend. In
  // the last, red and green vary independently and fill a plane.
  EXPECT_TRUE(colours_on_a_curve(picture([](double x, double) { return RealRgb{x, x + 8, x}; })));
  EXPECT_TRUE(colours_on_a_curve(picture([](double x, double) { return RealRgb{x, 255 - x, 40}; })));
  EXPECT_TRUE(colours_on_a_curve(picture([](double x, double) { return RealRgb{x, x * x / 200, 40}; })));
  EXPECT_FALSE(colours_on_a_curve(picture([](double x, double y) { return RealRgb{x, 2 * y, 40}; })));
}

}  // namespace
}  // namespace purnel

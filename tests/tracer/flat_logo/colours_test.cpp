/*
 * Checks how the colours of a logo are found: pictures are averaged into cells, a palette is drawn
 * from the cells, shades that run into each other are merged, and colours that the palette fails
 * to explain are added. The pictures are painted from functions of a point. With one sample per
 * pixel their edges stay hard, while more samples give blended edge pixels, which must not become
 * colours themselves.
 */
#include <gtest/gtest.h>

#include "geom/box.h"
#include "support/painted_picture.h"
#include "tracer/flat_logo/colours/blended_colours.h"
#include "tracer/flat_logo/colours/logo_palette.h"
#include "tracer/flat_logo/colours/missed_colours.h"

namespace purnel {
namespace {

using Palette = std::vector<Rgb>;
constexpr Rgb black = {0, 0, 0}, red = {220, 30, 30}, blue = {30, 60, 220};

LogoPicture cells_of(const std::function<Paint(Point)>& paint_at, int samples = 1) {
  return build_logo_picture(painted_picture(60, 40, paint_at, samples), 1);
}

TEST(LogoPicture, HasAtMost1024CellsASideWhoseLastMayBeNarrow) {
  const LogoPicture cells =
      build_logo_picture(painted_picture(
                             2101, 4, [](Point p) { return p.x < 1 ? Paint() : red; }, 1),
                         1);
  // Cells of 2 pixels would give 1051 across, more than 1024, so they get 3. The divisions 2101 /
  // 3 and 4 / 3 round up to 701 and 2.
  EXPECT_EQ(std::tuple(cells.cell, cells.grid.width, cells.grid.height), std::tuple(3U, 701U, 2U));
  // One of the first cell's three columns is transparent, and taking the alpha out again gives the
  // full red. The last cell covers a single pixel and is averaged over that one, not over nine, so
  // it stays opaque.
  EXPECT_FLOAT_EQ(cells.pixels.front().a, 2.0F / 3);
  EXPECT_EQ(rounded_rgb(straight_colour(cells.pixels.front())), red);
  EXPECT_EQ(cells.pixels.back().a, 1);
}

TEST(LogoPalette, HasTheSolidColoursByAreaButNoBlendAndNoWhite) {
  auto discs = [](Point p) {
    return distance(p, {20, 20}) < 8 ? red : distance(p, {35, 20}) < 16 ? blue : paper_white;
  };
  // Blue comes first because its disc, even with the red one over part of it, shows the larger
  // area.
  EXPECT_EQ(find_logo_palette(cells_of(discs, 8), 8), (Palette{blue, red}));
  EXPECT_EQ(find_logo_palette(cells_of([](Point) { return Paint(); }), 8), Palette());
}

TEST(LogoPalette, MakesOneOfTwoCloseColours) {
  auto halves = [](Point p) { return p.x < 30 ? Rgb{100, 0, 0} : Rgb{118, 0, 0}; };
  // Both halves are equally large, so the common colour is the plain mean of 100 and 118.
  EXPECT_EQ(find_logo_palette(cells_of(halves), 8), (Palette{{109, 0, 0}}));
}

TEST(LogoPalette, FindsTheInkOfLinesWithoutSolidAreas) {
  auto lines = [](Point p) {
    return p.y > 10 && p.y < 11 ? black : p.y > 20 && p.y < 21 ? Rgb{128, 128, 128} : paper_white;
  };
  EXPECT_EQ(find_logo_palette(cells_of(lines), 8), Palette{black});
  // The dash covers 23 of 2400 cells, whereas each line above covers 60, or 2.5%.
  auto dash = [](Point p) { return holds({{10, 10}, {33, 11}}, p) ? black : paper_white; };  // under 1%
  EXPECT_EQ(find_logo_palette(cells_of(dash), 8), Palette());
}

TEST(LogoPalette, IsNeitherNoiseOnWhiteNorWashedOut) {
  auto noisy = [](Point p) {
    const int place = static_cast<int>(p.x) + static_cast<int>(p.y);
    // The blue of the paper runs through 229, 242 and 255, a faint yellow pattern that must still
    // pass for white.
    return p.y > 10 && p.y < 11 ? black : Rgb{255, 255, static_cast<std::uint8_t>(229 + 13 * (place % 3))};
  };
  EXPECT_EQ(find_logo_palette(cells_of(noisy), 8), Palette{black});

  // Slanted stripes 2.5 pixels wide leave many cells mixed, so the colours need only come within 8
  // of the painted ones.
  auto stripes = [](Point p) { return std::fmod(p.x + p.y / 3, 5) < 2.5 ? red : blue; };
  const Palette found = find_logo_palette(cells_of(stripes, 8), 2);
  for (Rgb stripe : {red, blue}) {
    EXPECT_TRUE(std::ranges::any_of(found, [&](Rgb colour) { return channel_distance(colour, stripe) < 8; }));
  }
}

TEST(BlendedColours, MergeOverARampButNotAcrossAnEdge) {
  const Palette shades = {{100, 0, 0}, blue, {159, 0, 0}};
  auto ramp = [](Point p) { return Rgb{static_cast<std::uint8_t>(100 + p.x), 0, 0}; };
  // The ramp's red runs from 100 to 159, whose mean 129.5 rounds to 130. The merged colour takes
  // the place of the first shade and blue keeps its order.
  EXPECT_EQ(merge_blended_colours(cells_of(ramp), shades), (Palette{{130, 0, 0}, blue}));
  // The edge runs through the middle of column 30, so one column is mixed, which is too little to
  // be a ramp.
  EXPECT_EQ(merge_blended_colours(cells_of([&](Point p) { return shades[p.x < 30.5 ? 0 : 2]; }, 8), shades),
            shades);
  const Palette pale = {{255, 235, 235}, {235, 235, 255}};  // white lies halfway between them
  auto sheet = [&](Point p) { return p.x < 10 ? pale[0] : p.x < 20 ? pale[1] : paper_white; };
  EXPECT_EQ(merge_blended_colours(cells_of(sheet), pale), pale);
}

TEST(MissedColours, AreUnexplainedSpotsAndStripesTwoCellsWide) {
  struct Case {
    const char* what;
    Box patch;
    Rgb colour;
    float residual;
    bool is_found;
  };
  // A cell is flat when its neighbours are like it, so a patch of 5 × 3 has three flat cells and
  // one of 4 × 3 has two. The residuals 0.0064 and 0.0063 enclose the limit from which a spot
  // counts as unexplained.
  for (const Case& c : {Case{"three flat cells", {{10, 10}, {15, 13}}, red, 0.0064F, true},
                        Case{"two flat cells", {{10, 10}, {14, 13}}, red, 0.0064F, false},
                        Case{"a spot that is explained", {{10, 10}, {20, 20}}, red, 0.0063F, false},
                        Case{"a level stripe", {{10, 10}, {20, 12}}, red, 1, true},
                        Case{"an upright stripe", {{10, 10}, {12, 20}}, red, 1, true},
                        Case{"one cell wide", {{10, 10}, {20, 11}}, red, 1, false},
                        Case{"a faint black line", {{10, 10}, {20, 12}}, {128, 128, 128}, 0, false},
                        Case{"too pale for that", {{10, 10}, {20, 12}}, {200, 200, 200}, 0, true}}) {
    const LogoPicture cells = cells_of([&](Point p) { return holds(c.patch, p) ? c.colour : paper_white; });
    // All cells get the same residual, the white paper included, so the patch alone decides and
    // white must never be reported.
    EXPECT_EQ(find_missed_colours(cells, CellPlane(cells.pixels.size(), c.residual), Palette{black}),
              c.is_found ? Palette{c.colour} : Palette())
        << c.what;
  }
}

}  // namespace
}  // namespace purnel

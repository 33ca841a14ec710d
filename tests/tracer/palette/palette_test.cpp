/*
 * Checks how a palette is chosen, from counted colours to labelled pixels. The early cases feed
 * hand-made colour bins to the box splitting and to the test for flat pictures. The later ones
 * paint small pictures and look at merged neighbours, at rare colours and finally at
 * quantise_colours, which picks between these ways by the method in its options. Many expectations
 * come in pairs just on either side of a threshold, so a changed constant shows up here first.
 */
#include <gtest/gtest.h>

#include "tracer/label_sketch.h"
#include "tracer/palette/colour_boxes.h"
#include "tracer/palette/flat_palette.h"
#include "tracer/palette/quantise.h"
#include "tracer/palette/rare_colours.h"
#include "tracer/palette/touching_colours.h"

namespace purnel {
namespace {

using namespace inks;

std::vector<ColourBin> bins_of(const std::vector<RealRgb>& colours) {
  std::vector<ColourBin> bins;
  // Equal weights make the mean of a box the plain average of its colours, so expected values can
  // be worked out by hand. The first field is the bin's place in the list.
  for (RealRgb colour : colours) bins.push_back({bins.size(), colour, 100});
  return bins;
}

TEST(BinKeyScale, FollowsTheRangeOfTheOpaquePixels) {
  const BinKeyScale scale = bin_key_scale(LabelSketch({"01."}, {{10, 100, 7}, {41, 132, 135}}).picture);
  EXPECT_EQ(scale.offset, (std::array<std::uint8_t, 3>{10, 100, 7}));
  // The channels span 31, 32 and 128 levels. The shifts are the smallest that bring each span
  // below 32: 31 stays, 32 >> 1 is 16 and 128 >> 3 is 16.
  EXPECT_EQ(scale.shift, (std::array<std::uint8_t, 3>{0, 1, 3}));
}

TEST(ColourBoxes, CutRedFirstAndTheLatestBoxAmongEquals) {
  const auto square = bins_of({{0, 0, 0}, {0, 100, 0}, {100, 0, 0}, {100, 100, 0}});
  // Red and green spread equally, and red is cut first. The halves then tie as well, and the later
  // one, with red at 100, is cut by green; the earlier stays whole with the mean {0, 50, 0}.
  EXPECT_EQ(mean_colours(split_colour_boxes(square, {.most_boxes = 3})),
            (std::vector<RealRgb>{{0, 50, 0}, {100, 0, 0}, {100, 100, 0}}));
  // Four bins cannot fill nine boxes. A threshold of 100 stops the cutting at once, but
  // least_boxes overrides it until three boxes exist.
  EXPECT_EQ(split_colour_boxes(square, {.most_boxes = 9}).size(), 4);
  EXPECT_EQ(split_colour_boxes(square, {.most_boxes = 9, .threshold = 100}).size(), 1);
  EXPECT_EQ(split_colour_boxes(square, {.most_boxes = 9, .threshold = 100, .least_boxes = 3}).size(), 3);
}

TEST(ColourBoxes, SpendNoColourOnDarkGreysThatLookAlike) {
  // One cut parts dark from light, so the third box goes to one of the two pairs. The darks differ
  // by 5 and the lights by 4: undivided, the darks win the cut, while a divisor of 3 leaves them
  // together with the mean 32.5.
  const auto bins = bins_of({{30, 30, 30}, {35, 35, 35}, {200, 200, 200}, {204, 204, 204}});
  auto keeps_darks_together = [&](double divisor) {
    const auto colours =
        mean_colours(split_colour_boxes(bins, {.most_boxes = 3, .dark_grey_divisor = divisor}));
    return std::ranges::count(colours, RealRgb{32.5, 32.5, 32.5}) == 1;
  };
  EXPECT_FALSE(keeps_darks_together(0));
  EXPECT_TRUE(keeps_darks_together(3));
}

TEST(FlatPalette, IsExactForFewClearColoursAndNoneForMany) {
  EXPECT_TRUE(analyse_flat_palette(bins_of({{0, 0, 0}, {12, 0, 0}, {200, 0, 0}}), 0.85).value().exact);
  // The two darks are 11 apart in every channel and count as one colour, although their straight
  // distance of 19 exceeds the 12 that passed above. What matters is the largest difference in a
  // channel.
  const FlatVerdict close =
      analyse_flat_palette(bins_of({{0, 0, 0}, {11, 11, 11}, {200, 0, 0}}), 0.85).value();
  EXPECT_FALSE(close.exact);
  EXPECT_EQ(close.colour_count, 2);
  std::vector<RealRgb> ramp;
  for (double level = 0; level < 90; ++level) ramp.push_back({2 * level, 0, 0});
  EXPECT_FALSE(analyse_flat_palette(bins_of(ramp), 0.85));
  std::vector<ColourBin> on_white = bins_of(ramp);
  // White now holds 20 of 21 parts of the weight, about 95%. Even so, the ramp must not pass for a
  // flat picture.
  on_white.push_back({.mean = real_rgb(paper_white), .weight = 20 * total_weight(on_white)});
  EXPECT_FALSE(analyse_flat_palette(on_white, 0.85));
}

TEST(TouchingColours, MergeByLikenessAndBorderUnlessProtected) {
  auto colours_left = [](const std::string& labels, std::uint8_t apart, std::vector<Rgb> kept = {}) {
    LabelSketch row({labels}, {grey, {100, 100, static_cast<std::uint8_t>(100 + apart)}});
    merge_touching_colours(row.quantised, grid_of(row.picture), kept, Likeness::ByRgb);
    return row.quantised.palette;
  };
  // Six pixels at 100 and four at 111 average 104.4 in blue, which rounds to 104: a merged colour
  // is weighted by pixels.
  EXPECT_EQ(colours_left("0000001111", 11), (std::vector<Rgb>{{100, 100, 104}}));
  EXPECT_EQ(colours_left("0000001111", 12).size(), 2);
  // The colours are as alike as in the first row and touch once as well, but the runs are longer,
  // so the contact is small for their size. In the next row five contacts among six pixels merge
  // even colours 29 apart.
  EXPECT_EQ(colours_left("00000001111111", 11).size(), 2);
  EXPECT_EQ(colours_left("010101", 29).size(), 1);
  EXPECT_EQ(colours_left("010101", 1, {grey}).size(), 2);
}

RgbaImage blue_and_yellow() {
  return pixel_picture(90, 90, [](int, int y) { return y < 45 ? blue : yellow; });
}

RareColours rare_colours_of(const RgbaImage& picture) {
  return find_rare_colours(picture, ColourCensus(picture), std::vector{real_rgb(blue), real_rgb(yellow)});
}

TEST(RareColours, NeedOneFairPieceOrThreeSmallOnes) {
  auto is_found = [](const std::vector<std::size_t>& lengths, Rgb colour) {
    RgbaImage picture = blue_and_yellow();
    // Each length becomes a bar one pixel high. Bars start three rows apart, so they stay separate
    // pieces.
    for (std::size_t i = 0; i < lengths.size(); ++i)
      fill_box(picture, {5, 5 + 3 * i, 5 + lengths[i], 6 + 3 * i}, colour);
    return rare_colours_of(picture).colours == std::vector{real_rgb(colour)};
  };
  EXPECT_TRUE(is_found({8}, red));
  EXPECT_TRUE(is_found({4, 4, 4}, red));
  // The 17 pixels are more than the 12 that sufficed above, but no bar reaches 8 and only two
  // reach 4.
  EXPECT_FALSE(is_found({7, 7, 3}, red));
  EXPECT_FALSE(is_found({30}, {135, 150, 115})) << "a thin mix of the palette's colours";
}

TEST(RareColours, AreToldFromTheirSoftBorders) {
  RgbaImage picture = blue_and_yellow();
  const Rgb border = {146, 36, 92};
  fill_box(picture, {10, 12, 24, 14}, red);
  fill_box(picture, {10, 14, 20, 16}, border);
  EXPECT_EQ(rare_colours_of(picture).colours.size(), 2);

  // Only at a fringe against the sheet is a thin spot under suspicion.
  set_pixel(picture, 9, 15, {117, 29, 74}, 200);
  set_pixel(picture, 8, 15, black, 0);
  const RareColours rare = rare_colours_of(picture);
  EXPECT_EQ(rare.colours, std::vector{real_rgb(red)});
  ASSERT_EQ(rare.blends.size(), 1);
  // Parents are numbered through the given palette and then the rare colours: blue is 0, yellow 1
  // and red 2.
  EXPECT_EQ(rare.blends[0].main_parent, 2);
  const TraceOptions automatic = {.palette_method = PaletteMethod::Automatic};
  const QuantisedPicture quantised = quantise_colours(picture, ColourCensus(picture), automatic).picture;
  // Pixel (15, 15) lies in the border box, so it shows that a blend is painted in its parent's
  // colour.
  EXPECT_EQ(quantised.palette.at(quantised.labels[15 * 90 + 15]), red);
}

TEST(QuantiseColours, FollowsTheMethod) {
  RgbaImage picture = blue_and_yellow();
  fill_box(picture, {5, 5, 10, 10}, red);
  const ColourCensus census(picture);
  auto palette = [&](PaletteMethod method, std::vector<Rgb> presets = {}) {
    const TraceOptions options = {.palette_colours = presets, .colour_count = 2, .palette_method = method};
    return quantise_colours(picture, census, options).picture.palette;
  };
  EXPECT_EQ(palette(PaletteMethod::Counted).size(), 2);
  EXPECT_EQ(palette(PaletteMethod::Detailed).size(), 3);
  EXPECT_EQ(palette(PaletteMethod::Automatic), (std::vector{blue, yellow, red}));
  // Without presets the method falls back to counting. With them, the repeated navy is used once,
  // colour_count still limits the result to two, and the order is not the one given.
  EXPECT_EQ(palette(PaletteMethod::Preset), palette(PaletteMethod::Counted));
  const Rgb navy = {0, 0, 160}, gold = {255, 215, 0};
  EXPECT_EQ(palette(PaletteMethod::Preset, {red, navy, navy, gold}), (std::vector{gold, navy}));
}

}  // namespace
}  // namespace purnel

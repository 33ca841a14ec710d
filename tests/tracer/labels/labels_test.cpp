/*
 * Checks how label maps are cleaned of small regions and how grey pictures are split into labels.
 * The speck tests draw a map in digits, merge regions below a least area in place and compare the
 * drawing that results, so each rule shows as a changed digit. The noise test feeds a cleaned map
 * into a second sketch and measures what is left by flooding.
 */
#include <gtest/gtest.h>

#include <random>

#include "image/flood.h"
#include "support/pictures.h"
#include "tracer/label_sketch.h"
#include "tracer/labels/grey_labels.h"
#include "tracer/labels/specks.h"

namespace purnel {
namespace {

using namespace inks;
using Rows = LabelSketch::Rows;

Rows without_specks(const Rows& rows, std::uint32_t least_area, std::vector<Rgb> protected_colours = {}) {
  // Digits 0 to 4 stand for these colours in order: white, black, two dark greys at 2 and 4, and a
  // near white at 3.
  LabelSketch sketch(rows, {white, black, {40, 40, 40}, {245, 245, 245}, {80, 80, 80}});
  merge_specks(sketch.quantised, least_area, protected_colours, {sketch.picture, Seen::InColour, {}});
  return sketch.rows(sketch.quantised.labels);
}

TEST(Specks, GoToTheNeighbourByBorderAndColour) {
  // The area is a lower limit that still passes: one pixel is enough when the least area is 1.
  EXPECT_EQ(without_specks({"0010"}, 1), Rows{"0010"});
  // Between unlabelled pixels a speck has no neighbour to join and stays.
  EXPECT_EQ(without_specks({"000.1."}, 3), Rows{"000.1."});
  // The speck joins two regions that are specks themselves.
  EXPECT_EQ(without_specks({"111.00100.111"}, 3), Rows{"111.00000.111"});
  // A tie of a single pixel goes to the lower label, of more pixels to the nearer colour.
  EXPECT_EQ(without_specks({"1112000"}, 3), Rows{"1110000"});
  // The speck's 40 is 40 levels from black but 215 from white.
  EXPECT_EQ(without_specks({"11122000"}, 3), Rows{"11111000"});
  // A clearly different speck leaves the longer border for the nearer colour.
  EXPECT_EQ(without_specks({"0000", "0220", "1111"}, 3), (Rows{"0000", "0110", "1111"}));
  // The speck has four pixel sides against black and two against label 4, and its 40 differs from
  // both by 40 levels; the shorter border is expected to win.
  EXPECT_EQ(without_specks({"1111", "1221", "4444"}, 3), (Rows{"1111", "1441", "4444"}));
}

TEST(Specks, StayWithTheLongestBorderWhenTheirColourIsCloseToIt) {
  // The speck at 120 is 20 levels from the grey above and 5 from the one below. It has four sides
  // against the first and two against the second, and so small a gain in colour must not outweigh
  // the border.
  LabelSketch sketch({"0000", "0110", "2222"}, {grey, {120, 120, 120}, {125, 125, 125}});
  merge_specks(sketch.quantised, 3, {}, {sketch.picture, Seen::InColour, {}});
  EXPECT_EQ(sketch.rows(sketch.quantised.labels), (Rows{"0000", "0000", "2222"}));
}

TEST(Specks, OfAProtectedColourSurviveFromFourPixels) {
  // The run of three goes and the run of four stays, though both are below the least area of 5.
  EXPECT_EQ(without_specks({"00000111000001111"}, 5, {black}), Rows{"00000000000001111"});
}

TEST(Specks, StayBesideLettersOnPaper) {
  // The letter has 3 × 4 = 12 pixels and just reaches the least area, while the point has 4 and
  // survives only through its neighbour. Alone on white, or beside the letter on dark grey, the
  // same point is merged.
  const Rows letter_and_point = {"000000000", "011100000", "011100000",
                                 "011101100", "011101100", "000000000"};
  EXPECT_EQ(without_specks(letter_and_point, 12), letter_and_point);
  EXPECT_EQ(without_specks({"0000", "0110", "0110", "0000"}, 12), (Rows{"0000", "0000", "0000", "0000"}));
  Rows on_black = letter_and_point;
  for (std::string& row : on_black) std::ranges::replace(row, '0', '4');
  EXPECT_EQ(without_specks(on_black, 12).at(3), "411144444");
}

TEST(Specks, GoWhereThousandsLieBesideLetters) {
  // Each tile holds one 4 × 4 block, large enough to stay, and twelve 2 × 2 dots. A hundred tiles
  // give 1200 dots, too many to be points of letters.
  const Rows tile = {"111100110110", "111100110110", "111100000000", "111100110110",
                     "000000110110", "000000000000", "110110110110", "110110110110",
                     "000000000000", "110110110110", "110110110110", "000000000000"};
  Rows rows;
  for (int y = 0; y < 120; ++y) {
    std::string& row = rows.emplace_back();
    for (int x = 0; x < 10; ++x) row += tile[y % 12];
  }
  const Rows cleaned = without_specks(rows, 12);
  EXPECT_EQ(cleaned[0].substr(0, 24), "111100000000111100000000");
  EXPECT_EQ(std::ranges::count(cleaned[6], '1'), 0);
}

TEST(Specks, AreAllGoneFromNoise) {
  std::mt19937 random(3);
  Rows rows(40);
  for (std::string& row : rows)
    std::generate_n(std::back_inserter(row), 50, [&] { return '0' + random() % 5; });
  // Only the digits matter from here on, so five default colours do for the palette.
  LabelSketch sketch(without_specks(rows, 12), std::vector<Rgb>(5));
  LabelMap& labels = sketch.quantised.labels;
  int regions = 0;
  for (std::size_t seed = 0; seed < labels.size(); ++seed) {
    // The label is copied because the flood overwrites the seed pixel too; clearing visited pixels
    // also ensures that a region is counted once.
    const Label label = labels[seed];
    if (label == no_label) continue;
    int size = 0;
    auto is_open = [&](std::size_t pixel) { return labels[pixel] == label; };
    flood(grid_of(sketch.picture), seed, is_open,
          [&](std::size_t pixel) { labels[pixel] = no_label, ++size; });
    EXPECT_GE(size, 12);
    ++regions;
  }
  // Guards against a merge that passes the size check by leaving one huge region.
  EXPECT_GT(regions, 10);
}

TEST(TwoLevelLabels, SplitBelowTheThresholdAndKeepBothColours) {
  const LabelSketch row({"01."}, {{127, 127, 127}, {128, 128, 128}});
  EXPECT_EQ(two_level_labels(row.picture, 128).labels, (LabelMap{1, 0, no_label}));
  // A blank picture still gets both palette entries, so labels 0 and 1 keep their meaning.
  EXPECT_EQ(two_level_labels(RgbaImage::blank(2, 2), 128).palette, (std::vector{white, black}));
}

TEST(GreyLevelLabels, FindTheTrueGreysAndNoneForTheEdgesBetweenThem) {
  const RgbaImage picture = grey_picture(61, 10, [](int x, int) {
    // Three greys fill 20 columns each, and column 20 alone is 140, a blend on the edge from 20 to
    // 240.
    return x < 20 ? 20 : x == 20 ? 140 : x < 41 ? 240 : 110;
  });
  const QuantisedPicture three = grey_level_labels(picture, {.colour_count = 3});
  EXPECT_EQ(three.palette, (std::vector<Rgb>{{20, 20, 20}, {110, 110, 110}, {240, 240, 240}}));
  // 140 is nearer to 110, yet the edge pixel must go to 240, a grey that it touches.
  EXPECT_EQ(three.labels[20], 2);
  EXPECT_EQ(grey_level_labels(picture, {.colour_count = 20}).palette, three.palette);
  // Even a count of 0 leaves two greys: 20 and 110 cover equal areas and become their mean, 65.
  EXPECT_EQ(grey_level_labels(picture, {.colour_count = 0}).palette,
            (std::vector<Rgb>{{65, 65, 65}, {240, 240, 240}}));
}

}  // namespace
}  // namespace purnel

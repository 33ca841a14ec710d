#include "import/tracing/pen_lines.h"

#include <gtest/gtest.h>

#include "import/tracing/items.h"

namespace purnel {
namespace {

/// A square with a tail of 0.3 × 30 mm.
TracedItem kite(double side) {
  return region({{{0, 0},
                  {side, 0},
                  {side, 20},
                  {side + 300, 20},
                  {side + 300, 23},
                  {side, 23},
                  {side, side},
                  {0, side}}},
                red);
}

TEST(PenLines, AreCutOffAndRunIntoWhatTheyHangOn) {
  std::vector items = {kite(40)};
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 2U);
  EXPECT_NEAR(items[0].measures.area_mm2, 16, 0.1);
  EXPECT_FALSE(items[1].is_region());
  EXPECT_EQ(items[1].colour, red);
  const Box line = items[1].bounds;
  EXPECT_LT(line.min.x, 40);
  EXPECT_NEAR(line.max.x, 340, 3);
  EXPECT_NEAR(line.min.y, 21.5, 1);
  EXPECT_NEAR(line.max.y, 21.5, 1);
}

TEST(PenLines, StayOnAColourThatHasFew) {
  std::vector items = {kite(80)};
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 1U);
  EXPECT_NEAR(items[0].measures.area_mm2, 73, 0.1);
}

TEST(PenLines, AreNotMadeOfLetters) {
  const TracedItem letter = region({rectangle(0, 100, 80, 80), rectangle(3, 103, 74, 74)}, red);
  std::vector items = {kite(30), letter};
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 3U);
  EXPECT_EQ(items[1].rings, letter.rings);
  EXPECT_FALSE(items[2].is_region());
}

TEST(PenLines, AreWhiskersBesideEyes) {
  std::vector items = {region(
      {rectangle(0, 0, 80, 80), rectangle(0, 300, 90, 3), rectangle(0, 320, 90, 3), rectangle(0, 340, 90, 3),
       rectangle(0, 360, 90, 3), rectangle(0, 380, 90, 3), rectangle(0, 400, 90, 3), rectangle(0, 420, 90, 3),
       rectangle(0, 440, 90, 3), rectangle(0, 460, 90, 3)},
      black)};
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 2U);
  EXPECT_NEAR(items[0].measures.area_mm2, 64, 0.1);
  EXPECT_FALSE(items[1].is_region());
}

TEST(PenLines, AreAlikeWhenTheyAreNearlyAsWide) {
  for (auto [other, left] : {std::pair(4.8, 1U), std::pair(3.0, 2U)}) {
    std::vector items = {region({rectangle(0, 0, 300, 5.2)}, red),
                         region({rectangle(0, 50, 300, other)}, red)};
    draw_pen_lines(items, 1);
    EXPECT_EQ(items.size(), left) << other;
  }
}

TEST(PenLines, ThatMeetAreOneWay) {
  Shape window = {rectangle(0, 0, 213, 213)};
  for (double x : {3, 108}) {
    for (double y : {3, 108}) window.push_back(rectangle(x, y, 102, 102));
  }
  std::vector items = {region(window, black)};
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 1U);
  EXPECT_FALSE(items[0].is_region());
  EXPECT_EQ(std::ranges::count(items[0].path, GeomElement::Kind::Move, &GeomElement::kind), 1);
}

}  // namespace
}  // namespace purnel

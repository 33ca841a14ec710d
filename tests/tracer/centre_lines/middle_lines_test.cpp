/*
 * Checks that the middle lines of small shapes keep the size and place of what was drawn. Shapes
 * are put together from overlapping rings and united under the nonzero rule before their lines are
 * asked for, and `bounds_of` reduces the lines to one box that can be held against the drawn one.
 */
#include "tracer/centre_lines/middle_lines.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/polyline.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

std::vector<Polyline> lines_in(const Shape& rings) {
  return middle_lines(normalize_shape(rings, FillRule::NonZero));
}

Box bounds_of(const std::vector<Polyline>& lines) {
  Box bounds = empty_box;
  for (const Polyline& line : lines) bounds = box_around(bounds, box_around(line));
  return bounds;
}

TEST(MiddleLines, KeepEveryDotAccentAndHyphen) {
  for (double width = 1.5; width <= 8; width += 0.5) {
    for (double length = width; length <= 3 * width; length += 0.5) {
      // Half a turn covers every direction, as a rectangle looks the same after it.
      for (double angle = 0; angle < std::numbers::pi; angle += 0.3) {
        const Point along = Point{std::cos(angle), std::sin(angle)} * (length / 2);
        const Point aside = Point{-std::sin(angle), std::cos(angle)} * (width / 2);
        // The corners go round in order: length 4 and width 2 at angle 0 give (2, 1), (−2, 1),
        // (−2, −1) and (2, −1).
        const Shape speck = {{along + aside, aside - along, -1 * along - aside, along - aside}};
        const std::vector<Polyline> lines = lines_in(speck);
        ASSERT_EQ(lines.size(), 1U) << width << " " << length << " " << angle;
        EXPECT_GE(polyline_length(lines[0]), length - 2) << width << " " << length << " " << angle;
        EXPECT_LE(polyline_length(lines[0]), length + width + 5) << width << " " << length << " " << angle;
      }
    }
  }
}

TEST(MiddleLines, KeepTheBarsAndHooksOfLetters) {
  // A "t" and a "j" 4 mm high, as sans-serif fonts have them.
  const Shape t = {rectangle(4, 0, 5, 38), rectangle(0, 8, 13, 4), rectangle(8, 34, 6, 4)};
  const Shape j = {rectangle(10, 0, 5, 38), rectangle(0, 35, 14, 4)};
  for (const Shape& letter : {t, j}) {
    const Box drawn = box_around(letter), sewn = bounds_of(lines_in(letter));
    // A lost hook of the "j" would show here: its stem alone has its middle at x = 12.5, far from
    // the drawn left edge at 0.
    EXPECT_LT(distance(sewn.min, drawn.min), 4);
    EXPECT_LT(distance(sewn.max, drawn.max), 4);
  }
}

TEST(MiddleLines, KeepTheBarOfASmallLetterAndLeaveRoomForTheNext) {
  constexpr double thread = 4;
  // A "t" 2.5 mm high, whose bar reaches 0.25 mm beyond its stem.
  const Shape t = {rectangle(2.5, 0, 3.2, 25), rectangle(0, 5.5, 10, 2.8), rectangle(5, 22.2, 5, 2.8)};
  const Box drawn = box_around(t);
  // Half a thread, 2, is added on each side, so the covered area is compared and not the bare
  // lines. That is why the limit can be 1 here and not 4 as above.
  const Box sewn = grown(bounds_of(letter_lines(normalize_shape(t, FillRule::NonZero))), thread / 2);
  EXPECT_LT(distance(sewn.min, drawn.min), 1);
  EXPECT_LT(distance(sewn.max, drawn.max), 1);
}

TEST(MiddleLines, LeaveTheTeethOfACombWhereTheyAre) {
  // Beside its wide spot, one tooth after another would be drawn to the same place.
  Shape comb = {rectangle(-30, 0, 120, 3), rectangle(0, -30, 3, 30), rectangle(-4.5, -4.5, 12, 12)};
  for (double x = 6; x < 90; x += 6) comb.push_back(rectangle(x, 0, 3, 30));
  // Teeth are 30 long and stand 6 apart, so a line of 40 or more would have been pulled out of its
  // place.
  for (const Polyline& line : lines_in(comb)) EXPECT_LT(polyline_length(line), 40);
}

}  // namespace
}  // namespace purnel

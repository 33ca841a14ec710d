/*
 * Lays out a line of large U shapes above a line of small ones, each with a dot over its last
 * letter, and checks the flag returned for each shape. Flags follow the order of the input, so
 * only the two dots, at indices 3 and 8, may be set.
 */
#include "tracer/letter_dots.h"

#include <gtest/gtest.h>

#include "support/rectangle.h"

namespace purnel {
namespace {

// The ring runs along the outline of a U open towards y = 0. The width must exceed twice the pen,
// or the inner sides cross.
Ring letter_u(Point corner, double width, double height, double pen) {
  Ring ring{{0, 0},           {pen, 0},   {pen, height - pen}, {width - pen, height - pen},
            {width - pen, 0}, {width, 0}, {width, height},     {0, height}};
  for (Point& point : ring) point += corner;
  return ring;
}

TEST(LetterDots, AreNoLettersOfASmallerLine) {
  const std::vector<Shape> areas = {
      {letter_u({0, 0}, 80, 100, 14)},   {letter_u({95, 0}, 90, 100, 14)}, {letter_u({200, 0}, 80, 100, 14)},
      {rectangle(230, -30, 14, 14)},  // the last letter's dot
      {letter_u({20, 130}, 30, 40, 6)},  {letter_u({56, 130}, 36, 40, 6)}, {letter_u({98, 130}, 30, 40, 6)},
      {letter_u({134, 130}, 34, 40, 6)}, {rectangle(148, 115, 6, 6)}};
  EXPECT_EQ(find_letter_dots(areas), (std::vector<char>{0, 0, 0, 1, 0, 0, 0, 0, 1}));
}

}  // namespace
}  // namespace purnel

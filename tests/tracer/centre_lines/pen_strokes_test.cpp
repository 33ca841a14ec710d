#include "tracer/centre_lines/pen_strokes.h"

#include <gtest/gtest.h>

#include "support/rectangle.h"

namespace purnel {
namespace {

TEST(PenStrokes, MayHaveKnotsButNoBody) {
  auto line_with = [](double knot) {
    return normalize_shape(Shape{rectangle(0, 8, 100, 4), rectangle(50, 10 - knot / 2, knot, knot)},
                           FillRule::NonZero);
  };
  EXPECT_TRUE(is_pen_stroke(line_with(10)));
  EXPECT_FALSE(is_pen_stroke(line_with(14)));
}

TEST(PenStrokes, MayHaveSpotsButNoBlots) {
  auto line_with = [](double length, double width) {
    return normalize_shape(Shape{rectangle(0, 8, 4000, 4), rectangle(50, 10 - width / 2, length, width)},
                           FillRule::NonZero);
  };
  // Width and length count together: 12 wide passes over a length of 40, while 10 already fails
  // over 500, an eighth of the line.
  EXPECT_TRUE(is_pen_stroke(line_with(40, 12)));
  EXPECT_FALSE(is_pen_stroke(line_with(40, 16)));   // the pupil of an eye
  EXPECT_FALSE(is_pen_stroke(line_with(500, 10)));  // a line that is wide on the whole way
}

}  // namespace
}  // namespace purnel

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

}  // namespace
}  // namespace purnel

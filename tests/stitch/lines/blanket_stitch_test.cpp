#include "stitch/lines/blanket_stitch.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "support/rectangle.h"

namespace purnel {
namespace {

TEST(BlanketStitch, AnOpenLineHasAProngAtBothEnds) {
  EXPECT_EQ(blanket_stitches(Polyline{{0, 0}, {0, 0}, {50, 0}}, false, 25, -10),
            (Polyline{{0, 0}, {0, -10}, {0, 0}, {25, 0}, {25, -10}, {25, 0}, {50, 0}, {50, -10}, {50, 0}}));
  EXPECT_TRUE(blanket_stitches(Polyline{{3, 3}, {3, 3}}, true, 25, 10).empty());
}

TEST(BlanketStitch, EveryCornerHasOneProngThatHalvesIt) {
  Polyline stitches = blanket_stitches(rectangle(0, 0, 100, 100), true, 25, 10 * std::sqrt(2.0));
  ASSERT_EQ(stitches.size(), 16U * 3 + 1);
  const Polyline tips = {{10, 10}, {90, 10}, {90, 90}, {10, 90}};
  for (std::size_t i = 0; i < 4; ++i) EXPECT_LT(distance(stitches[12 * i + 1], tips[i]), 1e-9) << i;
  EXPECT_EQ(stitches.back(), stitches.front());
}

TEST(BlanketStitch, TheInsideIsFoundAtSharpCornersAndInHoles) {
  Ring triangle = {{100, 300}, {200, 100}, {300, 300}};
  EXPECT_EQ(inside_side(WindingIndex({{triangle}}, FillRule::NonZero), triangle), 1);
  EXPECT_EQ(inside_side(WindingIndex({{rectangle(0, 0, 400, 400), triangle}}, FillRule::EvenOdd), triangle),
            -1);
  std::reverse(triangle.begin(), triangle.end());
  EXPECT_EQ(inside_side(WindingIndex({{triangle}}, FillRule::NonZero), triangle), -1);
}

}  // namespace
}  // namespace purnel

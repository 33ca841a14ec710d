/*
 * Compares the needle points that stitch_along_polyline puts on a line with points worked out by
 * hand, for a longest stitch (second argument) and a tolerance (third).
 */
#include "geom/needle_points.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "support/arcs.h"

namespace purnel {
namespace {

// A wrong count ends just this helper, before expected could be read past its end; the calling
// test runs on.
void expect_near(const Polyline& line, const Polyline& expected, double tolerance = 1e-5) {
  ASSERT_EQ(line.size(), expected.size());
  for (std::size_t i = 0; i < line.size(); ++i) {
    EXPECT_NEAR(distance(line[i], expected[i]), 0, tolerance) << "needle " << i;
  }
}

TEST(NeedlePoints, AStraightLineIsSharedEvenly) {
  expect_near(stitch_along_polyline({{{0, 0}, {10, 0}}}, 3, 1),
              {{0, 0}, {2.5, 0}, {5, 0}, {7.5, 0}, {10, 0}});
  expect_near(stitch_along_polyline({{{0, 0}, {7, 0}}}, 3, 1), {{0, 0}, {7.0 / 3, 0}, {14.0 / 3, 0}, {7, 0}});
  // Points on the way change nothing.
  expect_near(stitch_along_polyline({{{0, 0}, {1, 0}, {4, 0}, {4, 0}, {10, 0}}}, 3, 1),
              {{0, 0}, {2.5, 0}, {5, 0}, {7.5, 0}, {10, 0}});
}

TEST(NeedlePoints, SharpCornersGetANeedleUnlessTheyComeTooEarly) {
  expect_near(stitch_along_polyline({{{0, 0}, {10, 0}, {10, 10}}}, 3, 1),
              {{0, 0}, {2.5, 0}, {5, 0}, {7.5, 0}, {10, 0}, {10, 2.5}, {10, 5}, {10, 7.5}, {10, 10}});
  // The corner comes after 1, too early for a needle. The path is 11 long, which takes four
  // stitches, and the first cuts across to x = 1 with a straight length of 11/4.
  Polyline early = stitch_along_polyline({{{0, 0}, {1, 0}, {1, 10}}}, 3, 1);
  EXPECT_NEAR(early[1].x, 1, 1e-9);
  EXPECT_NEAR(distance(early[0], early[1]), 11.0 / 4, 1e-5);
}

TEST(NeedlePoints, ACurveIsCutAsFarAsTheToleranceAllows) {
  Polyline half_circle = arc_line(10, 0, std::numbers::pi, 16);
  // On radius 10 a stitch of 8.69 lies 10 - √(100 - 4.35²) = 0.99 inside the arc, so the tolerance
  // of 1 limits it long before the length of 25 does.
  expect_near(stitch_along_polyline(half_circle, 25, 1),
              {{10, 0}, {6.176065, 7.805577}, {-2.184981, 9.736846}, {-7.770472, 6.218842}, {-10, 0}}, 2e-6);
}

TEST(NeedlePoints, NothingToSewAlong) {
  EXPECT_EQ(stitch_along_polyline({}, 3, 1), Polyline{});
  EXPECT_EQ(stitch_along_polyline({{{2, 2}, {2, 2 + 1e-10}}}, 3, 1), (Polyline{{2, 2}}));
  EXPECT_EQ(stitch_along_polyline({{{0, 0}, {0, 0}, {9, 0}}}, 0, 1), (Polyline{{0, 0}, {9, 0}}));
  double nan = std::numeric_limits<double>::quiet_NaN();
  EXPECT_FALSE(stitch_along_polyline({{{0, 0}, {nan, 0}, {9, 0}, {9, 9}}}, 3, 1).empty());
}

}  // namespace
}  // namespace purnel

/*
 * Checks the point-in-shape test in its two forms, shape_contains, which takes the rings directly,
 * and WindingIndex, which is built once and asked many times. The two must agree even for points
 * on edges and corners, so the tests fix which edges belong to the inside. segment_inside_shape is
 * checked for how much it leaves out at the ends.
 */
#include "geom/winding.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace purnel {
namespace {

const Ring square = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};

TEST(Winding, ALowerEdgeIsInsideAndAnUpperOneIsNot) {
  // The direction of a ring must not change which of its edges count as inside.
  Ring reversed(square.rbegin(), square.rend());
  for (const Ring& ring : {square, reversed}) {
    for (FillRule rule : {FillRule::NonZero, FillRule::EvenOdd}) {
      WindingIndex index({{ring}}, rule);
      // A point at y = 0 is inside and one at y = 10 is not, so squares stacked on each other
      // would share no point. A NaN is outside.
      const std::pair<Point, bool> cases[] = {{{5, 5}, true},   {{5, 0}, true},   {{5, 10}, false},
                                              {{5, -1}, false}, {{11, 5}, false}, {{NAN, 5}, false}};
      for (auto [point, inside] : cases) {
        EXPECT_EQ(shape_contains({{ring}}, rule, point), inside) << point.x << " " << point.y;
        EXPECT_EQ(index.contains(point), inside) << point.x << " " << point.y;
      }
    }
  }
}

TEST(Winding, TheRuleDecidesAboutAreasCoveredTwice) {
  // Both squares run the same way, so (5, 5) has the winding number 2, which is not zero but even.
  Shape twice = {square, {{2, 2}, {8, 2}, {8, 8}, {2, 8}}};
  EXPECT_TRUE(WindingIndex(twice, FillRule::NonZero).contains({5, 5}));
  EXPECT_FALSE(WindingIndex(twice, FillRule::EvenOdd).contains({5, 5}));
}

TEST(Winding, NothingIsInsideAShapeWithoutArea) {
  EXPECT_FALSE(WindingIndex().contains({0, 0}));
  EXPECT_FALSE(WindingIndex({}, FillRule::NonZero).contains({0, 0}));
  EXPECT_FALSE(WindingIndex({{{{0, 0}, {9, 9}}}}, FillRule::NonZero).contains({0, 0}));
}

TEST(Winding, TheIndexAgreesWithLookingAtEveryEdge) {
  std::mt19937 random(7);
  // Whole coordinates put many of the points exactly on edges and corners.
  auto coordinate = [&](unsigned size) { return static_cast<double>(random() % size); };
  for (unsigned size : {20U, 1000U}) {
    Shape shape(3);
    for (Ring& ring : shape) {
      for (int i = 0; i < 150; ++i) ring.push_back({coordinate(size), coordinate(size)});
    }
    for (FillRule rule : {FillRule::NonZero, FillRule::EvenOdd}) {
      WindingIndex index(shape, rule);
      for (int i = 0; i < 3000; ++i) {
        // Corners go up to size - 1 and points up to size, so some points lie just beyond the
        // shape.
        Point point{coordinate(size + 1), coordinate(size + 1)};
        ASSERT_EQ(index.contains(point), shape_contains(shape, rule, point)) << point.x << " " << point.y;
      }
    }
  }
}

TEST(Winding, OnlyTheInsideOfASegmentIsTested) {
  Shape shape = {square};
  // The segment is 12 long and sticks out by 1 at both ends. Leaving out 6 at each end takes away
  // the parts outside, while 0.5 does not.
  EXPECT_TRUE(segment_inside_shape(shape, FillRule::NonZero, {-1, 5}, {11, 5}, 6));
  EXPECT_FALSE(segment_inside_shape(shape, FillRule::NonZero, {-1, 5}, {11, 5}, 0.5));
  // Leaving out 2 at each end of a segment of length 1 leaves nothing to test, so the answer is
  // true even far from the square.
  EXPECT_TRUE(segment_inside_shape(shape, FillRule::NonZero, {20, 20}, {21, 20}, 2));
}

}  // namespace
}  // namespace purnel

/*
 * Checks the single column that follows a band from end to end, with rungs that turn as the band
 * bends. Straight bars, arcs and full rings must give one whose rungs stand square to the band and
 * whose outline fills it. Shapes that are not one band must give none.
 */
#include "stitch/satin/turning/turning_column.h"

#include <gtest/gtest.h>

#include "geom/ring.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

TEST(TurningColumn, ABarIsCutStraightAcrossFromEndToEnd) {
  Column column = turning_column({rectangle(0, 0, 400, 100)}).value();
  // 135 rungs have 134 gaps, so they stand 400 / 134 ≈ 3 apart.
  ASSERT_EQ(column.rail_a.size(), 135U);
  for (std::size_t i = 0; i < 135; ++i) EXPECT_NEAR(column.rail_a[i].x, column.rail_b[i].x, 1) << i;
  // The column may start at either end of the bar, so only the distance counts.
  EXPECT_NEAR(std::abs(column.rail_a.back().x - column.rail_a.front().x), 400, 1);
}

TEST(TurningColumn, RungsTurnWithTheShape) {
  for (const Shape& rings : {Shape{arc_band(200, 120, 3)}, Shape{circle_ring(320), circle_ring(200)},
                             Shape{arc_band(4000, 300, 4)}}) {
    Column column = turning_column(rings).value();
    EXPECT_EQ(column.closed, rings.size() == 2);
    for (std::size_t i = 0; i < column.rail_a.size(); ++i) {
      Point a = column.rail_a[i], b = column.rail_b[i];
      // The arcs lie round (0, 0), so a + b points from there through the middle of the rung. A
      // square rung has the same direction and a cross product near 0; 0.1 allows about 6 degrees.
      EXPECT_LT(std::abs(cross(unit(b - a), unit(a + b))), 0.1) << i;
    }
  }
}

// The band of 6.276 radians is only about 0.007 short of a full turn, so its two ends nearly
// touch. Areas within 0.2 % show that the slanted end is filled to its corner.
TEST(TurningColumn, ReachesIntoTheCornerOfASlantedEndAndNotAcrossASlit) {
  Ring slanted{{50, 100}, {800, 100}, {950, 300}, {50, 300}}, nearly_closed = arc_band(200, 120, 6.276);
  for (const Shape& rings : {Shape{slanted}, Shape{nearly_closed}}) {
    Column column = turning_column(rings).value();
    EXPECT_NEAR(area_without_holes(column_outline(column)) / area_without_holes(rings), 1, 0.002);
  }
}

// Among those refused are a rectangle only 1.5 times as long as wide, a disc, a fork, an empty
// shape, a ring of two points and a plate with two holes. The printed area tells which one failed.
TEST(TurningColumn, OnlyBandsHaveOne) {
  Ring tee = letter_t();
  for (Point& point : tee) point = 5 * point;
  for (const Shape& rings :
       {Shape{rectangle(0, 0, 150, 100)}, Shape{circle_ring(100)}, Shape{tee}, Shape{arc_band(20, 150, 5.5)},
        Shape{}, Shape{{{0, 0}, {1, 1}}},
        Shape{rectangle(0, 0, 900, 300), rectangle(100, 100, 99, 99), rectangle(500, 100, 99, 99)}})
    EXPECT_FALSE(turning_column(rings)) << area_without_holes(rings);
}

}  // namespace
}  // namespace purnel

/*
 * Covers the way from loose rings to a refined column. Rings are grouped into outlines with their
 * holes, a shape with at most one hole is split into two rails, and refining then squares the
 * rungs between them. The checks look at where rails start and end and at sampled rung lengths.
 * Shapes that give no column must return a reason instead.
 */
#include "stitch/satin/rails/single_column.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/rails/ring_groups.h"
#include "stitch/satin/rails/ring_rails.h"
#include "stitch/satin/refining/refine_columns.h"
#include "support/arcs.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

Ring circle(double radius, int direction = 1, double start = 0) {
  return circle_ring(radius, 72, start, direction);
}

ColumnRefusal refusal(const Shape& shape) {
  return std::get<ColumnRefusal>(single_column(shape));
}

TEST(SingleColumn, ABarIsSplitInTheMiddleOfItsShortSides) {
  Column column = std::get<Column>(single_column({rectangle(0, 0, 400, 40)}));
  EXPECT_EQ(column.rail_a.front(), column.rail_b.front());
  EXPECT_EQ(column.rail_a.back(), column.rail_b.back());
  for (Point end : {column.rail_a.front(), column.rail_a.back()}) {
    EXPECT_TRUE(end.x == 0 || end.x == 400);
    EXPECT_NEAR(end.y, 20, 2);
  }
}

TEST(SingleColumn, ARingRunsRoundItsHoleWhicheverWayThatRuns) {
  for (int direction : {1, -1}) {
    // The hole also gets another start value than the outline, so the rails cannot rely on
    // matching first points.
    Column column = std::get<Column>(single_column({circle(150), circle(110, direction, 2)}));
    EXPECT_TRUE(column.closed);
    EXPECT_EQ(column.rail_a.front(), column.rail_a.back());
    EXPECT_EQ(column.rail_b.front(), column.rail_b.back());
    // The gap is 150 - 110 = 40; the tolerance of 1 leaves room for the flat sides of the 72-sided
    // circles.
    for (const Rung& rung : sample_rungs(column, 10)) EXPECT_NEAR(distance(rung.a, rung.b), 40, 1);
  }
}

TEST(SingleColumn, SaysWhyAShapeIsNone) {
  using enum ColumnRefusal;
  Ring outline = rectangle(0, 0, 400, 40);
  EXPECT_EQ(refusal({outline, rectangle(5, 5, 9, 9), rectangle(50, 5, 9, 9)}), SeveralHoles);
  EXPECT_EQ(refusal({}), NoColumn);
  EXPECT_EQ(refusal({{}}), NoColumn);
  EXPECT_EQ(refusal({{{0, 0}, {0, 0}, {0, 0}}}), NoColumn);
  EXPECT_EQ(refusal({{{0, 0}, {400, 0}, {400, INFINITY}}}), NoColumn);
  // One unit past 100,000 is already refused, while the bar of 400 by 40 above is accepted.
  EXPECT_EQ(refusal({rectangle(0, 0, 100'001, 40)}), NoColumn);
  EXPECT_EQ(refusal({rectangle(0, 0, 400, 120)}), TooWide);
}

TEST(RingRails, OnlyAConvexOutlineIsSplitByItsStrip) {
  Ring el = {{0, 0}, {40, 0}, {40, 160}, {200, 160}, {200, 200}, {0, 200}};
  Column column = split_ring_into_rails(el, true).value();
  Column same = split_ring_into_rails(el, false).value();
  // The flag must make no difference here, because the inner corner at (40, 160) makes this
  // outline concave.
  EXPECT_EQ(column.rail_a, same.rail_a);
  EXPECT_EQ(column.rail_a.front(), column.rail_b.front());
  double longest = 0;
  for (const Rung& rung : sample_rungs(column, 5)) longest = std::max(longest, distance(rung.a, rung.b));
  // The arms are 40 wide and the corner's diagonal is 40 * sqrt(2), about 56.6, so a rung of 60 or
  // more would be cutting across the wrong way.
  EXPECT_LT(longest, 60);
  EXPECT_TRUE(split_ring_into_rails({{0, 0}, {8, 0}, {4, 7}}, true));
}

TEST(RingGroups, IslandsInHolesAreShapesOfTheirOwn) {
  Ring a = rectangle(0, 0, 100, 100), b = rectangle(10, 10, 80, 80), c = rectangle(20, 20, 60, 60),
       d = rectangle(30, 30, 40, 40), apart = rectangle(200, 0, 10, 10);
  // Nesting depth decides: a and c lie at even depth and are outlines, b and d at odd depth are
  // the holes of the ring just around them.
  EXPECT_EQ(group_rings_into_shapes({a, b, c, d}), (std::vector<Shape>{{a, b}, {c, d}}));
  // The two-point ring is dropped, and d becomes a hole of a although it is listed first.
  EXPECT_EQ(group_rings_into_shapes({apart, d, {{1, 1}, {2, 2}}, a}), (std::vector<Shape>{{apart}, {a, d}}));
  EXPECT_TRUE(group_rings_into_shapes({}).empty());
}

TEST(RingGroups, ATracedPictureIsDoneInAMoment) {
  Shape rings;
  // Squares of 12 on a grid of 20 leave gaps of 8, so none contains another.
  for (int i = 0; i < 20'000; ++i) rings.push_back(rectangle(i % 141 * 20, i / 141 * 20, 12, 12));
  auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(group_rings_into_shapes(rings).size(), rings.size());
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST(RefineColumns, RungsOfABarEndUpSquare) {
  Shape bar = {rectangle(0, 0, 400, 40)};
  // Split so that the rails are out of step: without sync pairs every rung leans.
  Ring points = subdivide_ring(bar[0], 5);
  // The outline has 880 / 5 = 176 steps; these two points part it into 85 and 91.
  Column skewed = rails_between(points, 3, 88);
  Column refined = refine_columns(skewed, bar, true);
  EXPECT_GT(mean_rung_slant({&skewed, 1}), 10);
  EXPECT_LT(mean_rung_slant({&refined, 1}), 3);
  EXPECT_EQ(count_rungs_outside(bar, refined), 0U);
}

}  // namespace
}  // namespace purnel

/*
 * Checks the measures by which a column is accepted or refused. Some tests set a column against
 * its shape, by rungs outside, crossing, width and fit. Others count faults over rungs or sets of
 * columns, such as crowding, slant, narrow ends and cells left bare. Many of the cases sit just
 * either side of a limit, so they fix where it lies and whether it is included.
 */
#include "stitch/satin/judging/column_quality.h"

#include <gtest/gtest.h>

#include "geom/winding.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/width_rules.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/judging/interior_grid.h"
#include "stitch/satin/judging/rung_counts.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

// The lean moves the second rail along by that much, so the rungs stand at atan(lean / width) from
// square.
Column strip(double x, double y, double length, double width, double lean = 0) {
  return {{{x, y}, {x + length, y}}, {{x + lean, y + width}, {x + length + lean, y + width}}};
}

TEST(ColumnQuality, AColumnThatFillsItsShapeSuitsIt) {
  Shape shape = {rectangle(0, 0, 200, 10)};
  Column column = strip(0, 0, 200, 10);
  EXPECT_EQ(count_rungs_outside(shape, column), 0U);
  EXPECT_FALSE(rungs_cross(column));
  EXPECT_TRUE(column_acceptable(shape, column));
  EXPECT_TRUE(column_at_least_as_good(shape, column, column));
}

TEST(ColumnQuality, AHairOutsideIsForgiven) {
  Shape shape = {rectangle(0, 0, 200, 40)};
  // A quarter across is 0.4 or 0.6 above the shape.
  EXPECT_EQ(count_rungs_outside(shape, strip(0, -10.4, 200, 40)), 0U);
  // Rungs are tested a quarter of the way in from each rail. Here that is -10.6 + 10 = -0.6, too
  // far out, where -0.4 still passed.
  EXPECT_EQ(count_rungs_outside(shape, strip(0, -10.6, 200, 40)), 49U);  // 51 rungs, the ends left out
  // No rung counts as outside here, yet the column is refused, so acceptance asks for more than
  // that count.
  EXPECT_FALSE(column_acceptable(shape, strip(0, -10.4, 200, 40)));
}

TEST(ColumnQuality, RefusesWhatIsNotOfAPiece) {
  Shape wide = {rectangle(0, 0, 200, 100)};
  // Both strips lie within the shape, so only their width differs: 80 is accepted and 81 is not.
  EXPECT_TRUE(column_acceptable(wide, strip(0, 10, 200, 80)));
  EXPECT_FALSE(column_acceptable(wide, strip(0, 10, 200, 81)));
  // Rail b runs against rail a, so the rungs cross in the middle. In the fan below they start
  // almost at one point but spread apart, and that is no crossing.
  Column twisted = {{{0, 0}, {200, 0}}, {{200, 40}, {0, 40}}};
  EXPECT_TRUE(rungs_cross(twisted));
  Column fan = {{{0, 0}, {0, 0.001}}, {{40, -30}, {40, 30}}};
  EXPECT_FALSE(rungs_cross(fan));
  // Rungs over a notch that comes close to their middle.
  Shape notched = {{{0, 0}, {200, 0}, {200, 40}, {150, 40}, {150, 22}, {50, 22}, {50, 40}, {0, 40}}};
  EXPECT_FALSE(column_fits_shape(strip(0, 0, 200, 40), notched, ShapeProbe(notched).edges(), 0, 12));
}

TEST(RungCounts, ThreeNeighboursMakeACrowd) {
  // Each corner of the unit square has the other three within reach. With one point fewer nobody
  // has three neighbours, and nothing is counted.
  EXPECT_EQ(count_crowded_points(Polyline{{0, 0}, {1, 0}, {0, 1}, {1, 1}}), 4U);
  EXPECT_EQ(count_crowded_points(Polyline{{0, 0}, {1, 0}, {0, 1}}), 0U);
  // Only the first point has three neighbours, all at exactly 2.5, so that distance is included.
  // At 2.5001 one of them drops out.
  EXPECT_EQ(count_crowded_points(Polyline{{0, 0}, {2.5, 0}, {0, -2.5}, {0, 2.5}}), 1U);
  EXPECT_EQ(count_crowded_points(Polyline{{0, 0}, {2.5001, 0}, {0, -2.5}, {0, 2.5}}), 0U);
}

TEST(RungCounts, OnlyNearlyParallelColumnsRunIntoEachOther) {
  Shape shape = {rectangle(0, 0, 200, 60)};
  auto crossing = [&](const Column& other) {
    std::vector<Column> columns = {strip(0, 0, 200, 40), other};
    return count_crossing_rungs(shape, FillRule::EvenOdd, columns);
  };
  // The columns run the same way and overlap between y = 20 and y = 40. Rungs that meet there at
  // 45° are counted, and at 22° they are not.
  EXPECT_GT(crossing(strip(0, 20, 200, 40, 40)), 50U);  // rungs at 45°
  EXPECT_EQ(crossing(strip(0, 20, 200, 40, 16)), 0U);   // at 22°
  // This column runs across the first one, and its rungs meet the others at right angles, which
  // doesn't count either.
  Column upright = {{{80, 0}, {80, 60}}, {{120, 0}, {120, 60}}};
  EXPECT_EQ(crossing(upright), 0U);
  Column alone = strip(0, 0, 200, 40);
  EXPECT_EQ(count_crossing_rungs(shape, FillRule::EvenOdd, {&alone, 1}), 0U);
}

TEST(RungCounts, LeaningRungsCountAwayFromTheOutline) {
  std::vector<Rung> rungs = sample_rungs(strip(0, 0, 200, 40, 40), 3);
  // The first and last rung are never counted as slanted.
  std::size_t inner = rungs.size() - 2;
  EXPECT_EQ(count_slanted_rungs(Shape{}, false, rungs), inner);
  // An end on the outline allows for one and a half of its width.
  Shape shape = {{{0, 0}, {200, 0}, {240, 40}, {40, 40}}};
  // A rung is 40 * sqrt(2) = 56.57 long, so about 85 at each end is excused. That leaves some 30
  // of the 200, or 15% of the rungs. Passing true takes the allowance away.
  EXPECT_NEAR(static_cast<double>(count_slanted_rungs(shape, false, rungs)),
              static_cast<double>(inner) * (200 - 2 * 1.5 * 56.57) / 200, 2);
  EXPECT_EQ(count_slanted_rungs(shape, true, rungs), inner);
  EXPECT_EQ(count_slanted_rungs(shape, false, sample_rungs(strip(0, 0, 200, 40), 3)), 0U);
}

TEST(ColumnMeasures, PointedEndsAndBareCellsAreCounted) {
  Column pointed = {{{0, 20}, {50, 0}, {200, 0}}, {{0, 20}, {50, 40}, {200, 40}}};
  EXPECT_EQ(count_narrow_ends({&pointed, 1}), 1U);

  InteriorGrid grid(Shape{rectangle(0, 0, 100, 50)});
  // Cells within 3 of the edge are not inner cells, which leaves 100 - 6 by 50 - 6. A strip only 5
  // high has none.
  EXPECT_EQ(grid.inner_cells(), 94U * 44U);
  EXPECT_EQ(grid.count_uncovered_cells({}), grid.inner_cells());
  Column full = strip(0, 0, 100, 50), half = strip(0, 0, 50, 50);
  EXPECT_EQ(grid.count_uncovered_cells({&full, 1}), 0U);
  EXPECT_EQ(grid.count_uncovered_cells_sewn({&full, 1}), 0U);
  // Past x = 50 there are 47 columns of 44 inner cells, 2068 in all. The bounds of 1880 to 2080
  // admit that and a few columns fewer.
  EXPECT_NEAR(static_cast<double>(grid.count_uncovered_cells({&half, 1})), 45 * 44, 100);
  EXPECT_EQ(InteriorGrid(Shape{rectangle(0, 0, 100, 5)}).inner_cells(), 0U);
}

TEST(ColumnMeasures, DeepCellsAreThoseThatTheInsideTestFinds) {
  Shape shape = {{{0, 0}, {70, 9.5}, {93, 60}, {40.25, 41}, {3, 77}}, {{20, 15}, {50, 20}, {33, 35.5}}};
  std::size_t deep = 0;
  // Walks the middles of unit cells over the whole extent of the shape. A cell is deep if its
  // middle and the points 3 away on all four sides are inside, a slow count that the grid must
  // match exactly.
  for (double y = 0.5; y < 78; ++y) {
    for (double x = 0.5; x < 94; ++x) {
      bool is_deep = true;
      for (Point shift : {Point{0, 0}, Point{3, 0}, Point{-3, 0}, Point{0, 3}, Point{0, -3}})
        is_deep &= shape_contains(shape, FillRule::EvenOdd, Point{x, y} + shift);
      deep += is_deep;
    }
  }
  EXPECT_EQ(InteriorGrid(shape).inner_cells(), deep);
}

TEST(WidthRules, LimitsAreMetWithinAHair) {
  struct Case {
    double width;
    double factor;
    SatinUnderlayFlags underlay;
  };
  // A width a hair off a limit is taken as on it. So 1.49999999 and 2.49999999 already belong to
  // the next range up, while 4.00000001 and 5.00000001 still belong to the range below.
  for (Case c : {Case{1.4, 1.25, 0}, Case{1.49999999, 1.1, 1}, Case{2, 1.1, 1}, Case{2.49999999, 1, 1},
                 Case{4.00000001, 1, 1}, Case{4.1, 1, 6}, Case{5.00000001, 1, 6}, Case{6, 0.92, 6}}) {
    EXPECT_EQ(spacing_factor(c.width), c.factor) << c.width;
    EXPECT_EQ(underlay_for_width(c.width, 1.5), c.underlay) << c.width;
  }
}

}  // namespace
}  // namespace purnel

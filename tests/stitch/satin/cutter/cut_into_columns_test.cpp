/*
 * Checks the way from an outline to a set of satin columns, and the steps that tidy such a set. A
 * shape is cut into columns, and rework_column_ends then treats their ends before the result is
 * judged by count, slant, rungs outside and bare cells. The later tests take single steps on
 * columns built by hand: squaring an end where two columns join, pulling a slanted end to a point,
 * and merging two columns into one. Steps that find nothing to do, or no answer, return an empty
 * result.
 */
#include "stitch/satin/cutter/cut_into_columns.h"

#include <gtest/gtest.h>

#include <limits>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/split_column.h"
#include "stitch/satin/cutter/column_set_score.h"
#include "stitch/satin/cutter/merge_columns.h"
#include "stitch/satin/cutter/rework_ends.h"
#include "stitch/satin/cutter/square_joins.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/interior_grid.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

// A bar 30 high with teeth 20 wide and 90 long, one every 40. The outline goes along the bar's far
// side and comes back from the last tooth to the first, so comb(12) has twelve teeth and a bar: 13
// strokes.
Ring comb(int teeth) {
  Ring ring{{0, 0}, {40.0 * teeth + 20, 0}, {40.0 * teeth + 20, 30}};
  for (double x = 40.0 * teeth; x > 0; x -= 40)
    ring.insert(ring.end(), {{x, 30}, {x, 120}, {x - 20, 120}, {x - 20, 30}});
  ring.push_back({0, 30});
  return ring;
}

TEST(CutIntoColumns, FindsTheStrokesAndCoversThem) {
  struct Case {
    const char* name;
    Shape rings;
    std::size_t strokes;
    // Zero makes the two bounds below an exact count. The frame with two holes has two sides and
    // three crossbars, and may come out as 5 to 7 columns.
    std::size_t more = 0;  // strokes that may be sewn in two halves
  };
  Ring h{{0, 0},     {20, 0},   {20, 70}, {90, 70}, {90, 0},   {110, 0},
         {110, 160}, {90, 160}, {90, 90}, {20, 90}, {20, 160}, {0, 160}};
  const Case cases[] = {{"T", {letter_t()}, 2},
                        {"F", {letter_f()}, 3},
                        {"H", {h}, 3},
                        {"more teeth than cuts go deep", {comb(12)}, 13},
                        {"two holes",
                         {rectangle(0, 0, 120, 220), rectangle(20, 20, 80, 80), rectangle(20, 120, 80, 80)},
                         5,
                         2}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    // The columns are judged after their ends are reworked, so a failure here may come from either
    // step. A shape without an answer makes value() throw.
    std::vector<Column> columns =
        rework_column_ends(test.rings, cut_into_columns(test.rings).value().primary);
    EXPECT_GE(columns.size(), test.strokes);
    EXPECT_LE(columns.size(), test.strokes + test.more);
    EXPECT_LT(mean_rung_slant(columns), 2);
    EXPECT_EQ(count_rungs_outside(test.rings, columns), 0u);
    // Rungs inside the shape aren't enough, as a column left out would also pass that check. This
    // one finds the cells that no column sews.
    EXPECT_EQ(InteriorGrid(test.rings).count_uncovered_cells_sewn(columns), 0u);
  }
}

TEST(CutIntoColumns, TakesNoSliceOffAStrokesSideWhereOtherCutsDo) {
  // The hole's side along the stem wanders between x = -39 and -37.8, so the stem has no single
  // clean edge there. No narrow slice may be split off along it.
  const Shape four{{{0, 0},
                    {-14, 0},
                    {-14, 25},
                    {-39, 25},
                    {-39, 0},
                    {-90, 0},
                    {-90, -17},
                    {-37, -95},
                    {-14, -95},
                    {-14, -20},
                    {0, -20}},
                   {{-39, -20},
                    {-38.8, -47},
                    {-38.5, -55},
                    {-37.8, -66},
                    {-38.5, -66},
                    {-42, -59},
                    {-46, -53},
                    {-68, -20}}};
  const std::vector<Column> columns = rework_column_ends(four, cut_into_columns(four).value().primary);
  EXPECT_EQ(count_slices(columns), 0u);
  EXPECT_LT(mean_rung_slant(columns), 3);
}

TEST(CutIntoColumns, HasNoAnswerForWhatIsWideOrNoShape) {
  // Four inputs that must give an empty result and not a throw: no rings, a ring of two points, a
  // T fifty times too large, and a T with a coordinate that is not a number.
  Ring wide = letter_t(), broken = letter_t();
  for (Point& point : wide) point = point * 50;
  broken[3].x = std::numeric_limits<double>::quiet_NaN();
  for (const Shape& rings : {Shape{}, Shape{{{0, 0}, {9, 9}}}, Shape{wide}, Shape{broken}})
    EXPECT_FALSE(cut_into_columns(rings));
}

TEST(SquareJoinEnds, CarriesASquareRungIntoTheNeighbour) {
  // An arm that leaves a stem 30° off square.
  Shape rings{{{0, 0}, {30, 0}, {30, 80}, {130, 20}, {140, 37}, {30, 103}, {30, 200}, {0, 200}}};
  // The arm starts flat against the stem's edge at x = 30, between y = 80 and y = 103.
  Column stem{{{30, 0}, {30, 80}, {30, 103}, {30, 200}}, {{0, 0}, {0, 200}}};
  Column arm{{{30, 80}, {130, 20}}, {{30, 103}, {140, 37}}, {{8, 19.8}}};
  std::vector<Column> squared = square_join_ends(rings, rings, {stem, arm}).value();
  EXPECT_EQ(squared[0].rail_a, stem.rail_a);
  Rung start{squared[1].rail_a.front(), squared[1].rail_b.front()};
  // Before squaring, that start makes a product of about 0.51 with the arm's direction, so an arm
  // left as it was would fail. Below 0.3 means within about 17° of square.
  EXPECT_LT(std::abs(dot(unit(start.b - start.a), unit({100, -60}))), 0.3);
  // The new start has its middle 8.5 inside the stem, which is how the rung can be square without
  // leaving a gap at the join. The stem's rail a and the arm's far end stay put.
  EXPECT_NEAR(middle(start).x, 21.5, 0.5);
  EXPECT_EQ(squared[1].rail_a.back(), arm.rail_a.back());

  // A second pass over its own result has nothing left to change, and an arm alone has no
  // neighbour to reach into. Both give an empty result.
  EXPECT_FALSE(square_join_ends(rings, rings, squared));
  EXPECT_FALSE(square_join_ends(rings, rings, {arm}));
}

TEST(ReworkColumnEnds, PullsOnlyASlantedEndInsideTheShapeToAPoint) {
  Shape rings{rectangle(0, 0, 300, 20)};
  // The slanted column ends at 150 on one rail and 190 on the other, in the middle of the bar. Its
  // start lies on the bar's own end and is square.
  Column square{{{0, 0}, {150, 0}}, {{0, 20}, {150, 20}}}, slanted{{{0, 0}, {150, 0}}, {{0, 20}, {190, 20}}};
  std::vector<Column> columns =
      rework_column_ends(rings, std::vector{square, slanted, reverse_column(slanted)});
  EXPECT_EQ(columns[0].rail_a, square.rail_a);
  EXPECT_EQ(columns[0].rail_b, square.rail_b);
  // Both rails now meet in one point. The reversed column has its slanted end in front, so there
  // it is the first points that meet.
  EXPECT_EQ(columns[1].rail_a.back(), columns[1].rail_b.back());
  EXPECT_EQ(columns[2].rail_a.front(), columns[2].rail_b.front());

  // The square column covers only half of the bar and still has an empty score, so bare area
  // doesn't count in it.
  EXPECT_EQ(column_set_score(rings, {&square, 1}), ColumnSetScore{});
  ColumnSetScore before = column_set_score(rings, {&slanted, 1}),
                 after = column_set_score(rings, {&columns[1], 1});
  // The point trades rungs that run along the edges for one narrow end, so the two scores differ
  // in kind and not just in size.
  EXPECT_LT(after.rungs_along_edges, before.rungs_along_edges);
  EXPECT_EQ(after.narrow_ends, 1u);
  EXPECT_FALSE(is_about_as_good(before, after));
}

TEST(MergeIntoOneColumn, TakesASmoothBendButNoCornerAndNoBar) {
  // Each outline has as many points on one side as on the other, and is cut into two slanted columns.
  auto merged = [](const Ring& ring) {
    // The first half of the ring is one rail and the second half, read backwards, the other, so
    // both run the same way. The L gives (0, 0), (150, 0), (150, 150) and (0, 20), (130, 20),
    // (130, 150).
    auto half = ring.begin() + std::ssize(ring) / 2;
    Column whole{{ring.begin(), half}, {ring.rbegin(), std::make_reverse_iterator(half)}};
    ColumnParam param = column_param(whole).value();
    // Tying 55% of one rail to 45% of the other slants the cut. For the L that is 165 of 300
    // against 117 of 260. The lengths must be measured before the pair is set.
    whole.syncs = {{0.55 * param.table_a.total(), 0.45 * param.table_b.total()}};
    auto [first, second] = split_column_at(whole, whole.rail_a[whole.rail_a.size() / 2], 1).value();
    return merge_into_one_column({ring}, std::vector{first, second});
  };
  EXPECT_TRUE(merged(arc_band(60, 20, 3.1)));
  EXPECT_FALSE(merged(arc_band(200, 20, 1)));
  // An L with arms 20 wide, whose right angle must remain a join between two columns.
  EXPECT_FALSE(merged({{0, 0}, {150, 0}, {150, 150}, {130, 150}, {130, 20}, {0, 20}}));
}

}  // namespace
}  // namespace purnel

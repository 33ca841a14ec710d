#include "stitch/fill/row_fill.h"

#include <gtest/gtest.h>

#include <numbers>

#include "support/plain_rows.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

std::vector<Polyline> runs(const Shape& shape, const FillSettings& settings) {
  return fill_rows(shape, FillRule::EvenOdd, settings).runs;
}

/// The rows that a run comes to, one after the other.
std::vector<double> rows_of(const Polyline& run) {
  std::vector<double> rows;
  for (Point point : run) {
    if (rows.empty() || rows.back() != point.y) rows.push_back(point.y);
  }
  return rows;
}

TEST(RowFill, ARectangleInTheStandardFabric) {
  Shape shape = {rectangle(-101, -26, 202, 52)};
  FillSettings underlay;
  underlay.angle = std::numbers::pi / 2;
  underlay.spacing = 15;
  underlay.len = 30;
  underlay.inset = 4;
  underlay.min_stitch = 2.999999;
  underlay.origin = {-201, -126};
  ASSERT_EQ(runs(shape, underlay).size(), 1U);
  EXPECT_EQ(runs(shape, underlay)[0].size(), 39U);

  FillSettings top = underlay;
  top.angle = 0;
  top.spacing = 2.5;
  top.inset = 0;
  top.pull = 2;
  top.stagger = 4;
  ASSERT_EQ(runs(shape, top).size(), 1U);
  EXPECT_EQ(runs(shape, top)[0].size(), 184U);
}

TEST(RowFill, NeedlePointsLieOnAGridThatMovesOnFromRowToRow) {
  // The last stitch of the second row would be 37.5 long and is cut in two.
  EXPECT_EQ(runs({rectangle(0, 0, 100, 8)}, plain_rows()), (std::vector<Polyline>{{{0, 2},
                                                                                   {30, 2},
                                                                                   {60, 2},
                                                                                   {90, 2},
                                                                                   {100, 2},
                                                                                   {100, 6},
                                                                                   {83.75, 6},
                                                                                   {67.5, 6},
                                                                                   {37.5, 6},
                                                                                   {7.5, 6},
                                                                                   {0, 6}}}));
  FillSettings lined_up = plain_rows();
  lined_up.stagger = 0;
  lined_up.origin = {10, 1};
  EXPECT_EQ(runs({rectangle(0, 0, 50, 8)}, lined_up),
            (std::vector<Polyline>{{{0, 3}, {10, 3}, {40, 3}, {50, 3}, {50, 7}, {40, 7}, {10, 7}, {0, 7}}}));
}

TEST(RowFill, AStitchOfExactlyTheFullLengthStaysWhole) {
  FillSettings settings = plain_rows();
  settings.len = 23.4;
  settings.stagger = 1;
  std::vector<Polyline> sewn = runs({rectangle(0, 0, 1000, 4)}, settings);
  EXPECT_EQ(sewn.at(0).size(), 44U);  // 42 points on the grid and both ends
}

TEST(RowFill, BlocksEndWhereTheShapeForksAndJoins) {
  Shape frame = {rectangle(0, 0, 100, 100), rectangle(40, 40, 20, 20)};
  std::vector<Polyline> sewn = runs(frame, plain_rows());
  ASSERT_EQ(sewn.size(), 4U);
  const std::pair<double, double> rows[] = {{2, 38}, {42, 58}, {42, 58}, {62, 98}};
  for (std::size_t i = 0; i < 4; ++i) {
    EXPECT_EQ(sewn[i].front().y, rows[i].first);
    EXPECT_EQ(sewn[i].back().y, rows[i].second);
  }
  FillSettings from_below = plain_rows();
  from_below.reverse = true;
  EXPECT_EQ(runs(frame, from_below).at(0).front().y, 98);
}

TEST(RowFill, AreasWithACommonEdgeAreFilledInOneGo) {
  Shape squares;
  for (int i = 0; i < 9; ++i) squares.push_back(rectangle(30 * (i % 3), 30 * (i / 3), 30, 30));
  FillSettings slanted = plain_rows();
  slanted.angle = 0.35;
  for (FillRule rule : {FillRule::NonZero, FillRule::EvenOdd}) {
    std::vector<Polyline> sewn = fill_rows(squares, rule, slanted).runs;
    ASSERT_EQ(sewn.size(), 1U);
    EXPECT_EQ(sewn[0].size(), runs({rectangle(0, 0, 90, 90)}, slanted).at(0).size());
  }
}

TEST(RowFill, AreasThatTouchInAPointOfARowStayApart) {
  Ring left = {{0, 2}, {50, 22}, {0, 42}};
  Ring right = {{100, 2}, {100, 42}, {50, 22}};
  for (const Shape& shape : {Shape{left, right}, Shape{right, left}}) {
    EXPECT_EQ(fill_rows(shape, FillRule::NonZero, plain_rows()).runs.size(), 2U);
  }
}

TEST(RowFill, ARowEndsAtAnEdgeThatIsLevelButForARoundingError) {
  Ring nearly_level = {{0, 6 - 1e-12}, {50, 6 + 1e-12}, {50, 20}, {0, 20}};
  for (const Polyline& run : runs({nearly_level, rectangle(200, 0, 50, 20)}, plain_rows())) {
    for (Point point : run) EXPECT_TRUE(point.x <= 50 || point.x >= 200) << point.x << ' ' << point.y;
  }
}

TEST(RowFill, ATurnThatWouldLeaveTheShapeRunsAlongTheRows) {
  Ring step = {{0, 0}, {50, 0}, {50, 5}, {100, 5}, {100, 8}, {0, 8}};
  std::vector<Polyline> sewn = runs({step}, plain_rows());
  ASSERT_EQ(sewn.size(), 1U);
  Polyline turn(sewn[0].begin() + 2, sewn[0].begin() + 6);
  EXPECT_EQ(turn, (Polyline{{50, 2}, {50, 6}, {75, 6}, {100, 6}}));
}

TEST(RowFill, NeighboursOnARowAreNotPulledIntoEachOther) {
  FillSettings settings = plain_rows();
  settings.pull = 4;
  std::vector<Polyline> sewn = runs({rectangle(0, 0, 20, 4), rectangle(25, 0, 20, 4)}, settings);
  ASSERT_EQ(sewn.size(), 2U);
  EXPECT_EQ(sewn[0], (Polyline{{-4, 2}, {20.5, 2}}));
  EXPECT_EQ(sewn[1], (Polyline{{24.5, 2}, {30, 2}, {49, 2}}));
}

TEST(RowFill, DenseRowsAreSewnInPassesWithLongEnoughSteps) {
  FillSettings settings = plain_rows();
  settings.spacing = 1;
  std::vector<Polyline> sewn = runs({rectangle(0, 0, 50, 10)}, settings);
  ASSERT_EQ(sewn.size(), 1U);
  EXPECT_EQ(rows_of(sewn[0]),
            (std::vector<double>{0.5, 3.5, 6.5, 9.5, 4.5, 7.5, 4.5, 1.5, 5.5, 2.5, 5.5, 8.5}));
}

TEST(RowFill, AShortTurnMovesTheNextRowIn) {
  FillSettings settings = plain_rows();
  settings.spacing = 2.5;
  std::vector<Polyline> sewn = runs({rectangle(0, 0, 100, 10)}, settings);
  ASSERT_EQ(sewn.size(), 1U);
  for (std::size_t i = 1; i < sewn[0].size(); ++i) {
    EXPECT_GE(distance(sewn[0][i - 1], sewn[0][i]), settings.min_stitch) << "stitch " << i;
  }
}

TEST(RowFill, FinishesAtTheEndPoint) {
  Shape shape = {rectangle(0, 0, 100, 80)};  // 20 rows
  struct Case {
    Point end;
    std::size_t end_runs;
    std::vector<double> first_rows;
    Point last;
  };
  const Case cases[] = {
      {{95, 38}, 2, {2, 78}, {100, 42}}, {{95, 10}, 1, {78}, {100, 2}}, {{5, 70}, 1, {2}, {0, 78}}};
  for (const Case& c : cases) {
    FillRows sewn = fill_rows(shape, FillRule::NonZero, plain_rows(), c.end);
    EXPECT_EQ(sewn.end_runs, c.end_runs);
    ASSERT_EQ(sewn.runs.size(), c.first_rows.size());
    for (std::size_t i = 0; i < sewn.runs.size(); ++i) EXPECT_EQ(sewn.runs[i].front().y, c.first_rows[i]);
    EXPECT_EQ(sewn.runs.back().back(), c.last);
  }
}

TEST(RowFill, FadingThinsTheRowsTowardsOneSide) {
  FillSettings settings = plain_rows();
  for (double fade : {0.8, -0.8}) {
    settings.fade = fade;
    std::vector<double> rows = rows_of(runs({rectangle(0, 0, 50, 400)}, settings).at(0));
    ASSERT_EQ(rows.size(), 60U);
    double first_gap = rows[1] - rows[0];
    double last_gap = rows[59] - rows[58];
    EXPECT_NEAR(fade > 0 ? first_gap : last_gap, 4, 0.01);
    EXPECT_NEAR(fade > 0 ? last_gap : first_gap, 20, 1);
  }
}

TEST(RowFill, AMotifShowsInTheNeedlePoints) {
  FillSettings settings = plain_rows();
  settings.stagger = 1;
  settings.motif = Motif{{{{5, 0}, {5, 8}}}, 20, 8, TileLayout::Brick};
  // Tiles of the second row lie half a tile further on, and grid points near the motif give way to it.
  std::vector<Polyline> sewn = runs({rectangle(0, 0, 70, 12)}, settings);
  ASSERT_EQ(sewn.size(), 1U);
  EXPECT_EQ(sewn[0], (Polyline{{0, 2},
                               {5, 2},
                               {25, 2},
                               {45, 2},
                               {65, 2},
                               {70, 2},
                               {70, 6},
                               {65, 6},
                               {45, 6},
                               {25, 6},
                               {5, 6},
                               {0, 6},
                               {0, 10},
                               {15, 10},
                               {35, 10},
                               {55, 10},
                               {70, 10}}));
  settings.motif->tile_w = 0.5;  // no tile at all
  EXPECT_EQ(runs({rectangle(0, 0, 70, 4)}, settings).at(0), (Polyline{{0, 2}, {30, 2}, {60, 2}, {70, 2}}));
}

TEST(RowFill, NothingToFill) {
  FillSettings settings = plain_rows();
  EXPECT_TRUE(runs({}, settings).empty());
  EXPECT_TRUE(runs({rectangle(0, 0, 2.9, 50)}, settings).empty());  // too short for a stitch
  EXPECT_TRUE(runs({rectangle(0, 0, 50, 1)}, settings).empty());    // between two rows
  settings.spacing = 0;
  EXPECT_TRUE(runs({rectangle(0, 0, 50, 50)}, settings).empty());
}

}  // namespace
}  // namespace purnel

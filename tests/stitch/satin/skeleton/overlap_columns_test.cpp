/*
 * Checks columns that may lie over each other where strokes meet, instead of sharing the shape out
 * between them. Whole shapes go in first and are judged by the number, size and slant of their
 * columns. Then the steps are tried alone: parting a centreline at a corner, making a column from
 * one piece, and measuring whether the columns cover the shape. A shape that they leave too bare
 * gives no columns at all.
 */
#include "stitch/satin/skeleton/overlap_columns.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "geom/box.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/skeleton/overlap/corner_pieces.h"
#include "stitch/satin/skeleton/overlap/coverage.h"
#include "stitch/satin/skeleton/overlap/piece_column.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

// The expected kind of an end that stops at the shape's edge rather than at another piece.
const EndLink tip{EndLink::Kind::Tip};

Box box_of(const Column& column) {
  return box_around(column_outline(column));
}

TEST(OverlapColumns, AnFIsThreeStrokes) {
  std::vector<Column> columns = overlap_columns(Shape{letter_f()}).value();
  EXPECT_EQ(columns.size(), 3u);
  EXPECT_NEAR(mean_rung_slant(columns), 1.82, 0.006);
}

// One stroke runs the whole 199 through the crossing. The other is two columns of 87 to 100, and
// all three are about 20 wide.
TEST(OverlapColumns, AStrokeKeepsItsWidthThroughACrossingAndTheOthersStopThere) {
  std::vector<Column> columns = overlap_columns(Shape{plus_sign()}).value();
  ASSERT_EQ(columns.size(), 3u);
  std::vector<double> lengths;
  for (const Column& column : columns) {
    Point size = box_of(column).max - box_of(column).min;
    EXPECT_NEAR(std::fmin(size.x, size.y), 20, 1);
    lengths.push_back(std::fmax(size.x, size.y));
  }
  std::ranges::sort(lengths);
  EXPECT_GT(lengths[0], 87);
  EXPECT_LT(lengths[1], 100);
  EXPECT_NEAR(lengths[2], 199, 1);
}

// A stroke 10 wide that runs into a square of 100 × 100.
TEST(OverlapColumns, AreRefusedWhenTheyLeaveAPartBare) {
  EXPECT_FALSE(overlap_columns(
      Shape{{{0, 45}, {400, 45}, {400, 0}, {500, 0}, {500, 100}, {400, 100}, {400, 55}, {0, 55}}}));
}

// Each arm is led straight on past the corner at (10, 10) and stops 0.5 before the far edge. The
// outer ends keep the link they had, while the new ones at the corner are tips.
TEST(CornerPieces, BothRunOnThroughTheCorner) {
  Shape rings = {{{0, 0}, {220, 0}, {220, 20}, {20, 20}, {20, 220}, {0, 220}}};
  Boundary boundary(rings);
  EndLink at_cut{EndLink::Kind::AtCut};
  std::vector<BranchCentreline> pieces =
      corner_pieces({at_cut, at_cut, {{210, 10}, {10, 10}, {10, 210}}, {}}, boundary);
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_EQ(pieces[0].points, (Polyline{{210, 10}, {10, 10}, {0.5, 10}}));
  EXPECT_EQ(pieces[1].points, (Polyline{{10, 0.5}, {10, 10}, {10, 210}}));
  EXPECT_EQ(pieces[0].start.kind, at_cut.kind);
  EXPECT_EQ(pieces[0].end.kind, tip.kind);
  // Here the second arm is only 5 long, less than the 10 from the corner to the edge, and gets no
  // piece of its own.
  EXPECT_EQ(corner_pieces({tip, tip, {{210, 10}, {10, 10}, {10, 15}}, {}}, boundary).size(), 1u);
}

TEST(PieceColumn, ALoopGivesARing) {
  Shape rings = {circle_ring(70), circle_ring(50)};
  Polyline loop = circle_ring(60);
  // A centreline is a loop when its last point repeats its first; the rails of the closed column
  // do the same.
  loop.push_back(loop.front());
  Column column = piece_column(Boundary(rings), {}, {{}, {}, loop, {}}).value();
  EXPECT_TRUE(column.closed);
  EXPECT_EQ(column.rail_a.back(), column.rail_a.front());
  EXPECT_EQ(column.syncs.size(), column.rail_a.size() - 2);
  EXPECT_TRUE(columns_cover_shape(rings, std::span(&column, 1)));
}

// With three rows in reach, a bare end of 8 leaves 5 × 6 = 30 cells and passes on the long bar,
// while 9 leaves 36 and does not. On the short bar 4 leaves 6 cells and passes, but 5 leaves 12,
// already too many for its size.
TEST(Coverage, ForgivesThirtyCellsFewerOfASmallShapeAndNoHugeShape) {
  // Of the bare end of a bar six cells wide, three rows are within the column's reach.
  auto covers = [](double length, double bare) {
    Column column{{{0, 0}, {length, 0}}, {{0, 6}, {length, 6}}};
    return columns_cover_shape({rectangle(0, 0, length + bare, 6)}, std::span(&column, 1));
  };
  EXPECT_TRUE(covers(2000, 8));
  EXPECT_FALSE(covers(2000, 9));
  EXPECT_TRUE(covers(200, 4));
  EXPECT_FALSE(covers(200, 5));
  // The shape is the column's own outline, so nothing is bare and only the size can be the reason
  // for refusal.
  Column huge{{{0, 0}, {6000, 0}}, {{0, 5999}, {6000, 5999}}};
  EXPECT_FALSE(columns_cover_shape(column_outline(huge), std::span(&huge, 1)));
}

}  // namespace
}  // namespace purnel

/*
 * Checks columns that share a shape out between them, each part belonging to one column. Each
 * shape takes the whole way: skeleton, branches with their cuts, centrelines, and at last the
 * columns. The tests look at the number of columns, the slant of their rungs, their area and
 * whether they are closed.
 */
#include "stitch/satin/skeleton/skeleton_columns.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

// The steps before the last must succeed, since value() throws on an empty result. An empty return
// therefore means that skeleton_columns itself refused.
std::optional<std::vector<Column>> columns_of(const Shape& shape, const BranchOptions& options = {}) {
  Skeleton skeleton = build_skeleton(shape).value();
  SkeletonBranches branches = skeleton_branches(skeleton, options).value();
  return skeleton_columns(skeleton.rings, branch_centrelines(skeleton, branches.end_links), branches.cuts,
                          false);
}

// The areas must add up to that of the ring within 0.01. Columns that overlapped at a crossing
// would come to more, and a bare corner to less.
TEST(SkeletonColumns, ShareOutTheWholeShapeWithSquareRungs) {
  const std::pair<Ring, std::size_t> cases[] = {{rectangle(0, 0, 100, 20), 1},
                                                {arc_band(60, 20, 3), 1},
                                                {letter_l(), 2},
                                                {letter_t(), 2},
                                                {letter_f(), 3},
                                                {plus_sign(), 3}};
  for (const auto& [ring, count] : cases) {
    // The rings have no names, so a failure is told apart by their number of points.
    SCOPED_TRACE(testing::Message() << ring.size() << " points");
    std::vector<Column> columns = columns_of({ring}).value();
    EXPECT_EQ(columns.size(), count);
    EXPECT_LT(mean_rung_slant(columns), 2);
    double area = 0;
    for (const Column& column : columns) area += std::abs(signed_area(column_outline(column)[0]));
    EXPECT_NEAR(area, std::abs(signed_area(ring)), 0.01);
  }
}

TEST(SkeletonColumns, RailsMeetInAPointedTip) {
  Column column = columns_of({{{0, 0}, {100, 0}, {130, 10}, {100, 20}, {0, 20}}}).value().at(0);
  // Either end of the column may come first, so the two widths are sorted: the narrow one is at
  // the point (130, 10), the wide one is the full 20 of the blunt end.
  auto [narrow, wide] = std::minmax({distance(column.rail_a.front(), column.rail_b.front()),
                                     distance(column.rail_a.back(), column.rail_b.back())});
  EXPECT_LT(narrow, 5);
  EXPECT_DOUBLE_EQ(wide, 20);
}

// With cuts at the pinch allowed, the eight is parted there, and each half closes on itself.
TEST(SkeletonColumns, APinchedEightIsTwoRings) {
  std::vector<Column> columns = columns_of(figure_eight(), {.pinch_cuts = true}).value();
  EXPECT_EQ(columns.size(), 2u);
  EXPECT_EQ(std::ranges::count(columns, true, &Column::closed), 2);
}

// The stick alone would make a good column, but the square head does not, and then nothing is
// returned.
TEST(SkeletonColumns, AreAllOrNothing) {
  Ring lollipop = {{0, 45}, {400, 45}, {400, 0}, {500, 0}, {500, 100}, {400, 100}, {400, 55}, {0, 55}};
  EXPECT_FALSE(columns_of({lollipop}));
}

}  // namespace
}  // namespace purnel

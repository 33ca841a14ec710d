#include "design/satin/cut_at_joins.h"

#include <gtest/gtest.h>

#include "design/planner/column_order_trims.h"
#include "geom/angles.h"

namespace purnel {
namespace {

Column bar(Point from, Point to) {
  Point side = 10 * left_of(unit(to - from));
  return {{from + side, to + side}, {from - side, to - side}};
}

std::vector<Column> h_with_bar_at(double y) {
  return {bar({0, 0}, {0, 200}), bar({100, 0}, {100, 200}), bar({10, y}, {90, y})};
}

TEST(CutAtJoins, CutsOnceWhereThatSavesTheTrim) {
  std::vector<Column> cut = cut_columns_at_joins(h_with_bar_at(100), {});
  ASSERT_EQ(cut.size(), 4U);
  EXPECT_EQ(column_order_trims(cut), 0U);
  EXPECT_NEAR(cut[0].rail_a.back().y, 100, 1);
  EXPECT_EQ(cut[0].rail_a.back(), cut[1].rail_a.front());
}

TEST(CutAtJoins, CutsAtAPinch) {
  std::vector<Column> cross{bar({0, 100}, {200, 100}), bar({100, 0}, {100, 200})};
  EXPECT_EQ(cut_columns_at_joins(cross, {}).size(), 2U);
  EXPECT_EQ(cut_columns_at_joins(cross, Polyline{{110, 110}}).size(), 3U);
}

TEST(CutAtJoins, LeavesAloneWhatItCannotBetter) {
  std::vector<Column> t{bar({0, 0}, {200, 0}), bar({100, 10}, {100, 150})};
  EXPECT_EQ(cut_columns_at_joins(t, {}).size(), 2U);
  t.push_back(bar({500, 0}, {600, 0}));
  EXPECT_EQ(cut_columns_at_joins(t, {}).size(), 3U);

  std::vector<Column> many = h_with_bar_at(100);
  for (double x = 300; many.size() < 16; x += 100) many.push_back(bar({x, 0}, {x, 100}));
  EXPECT_EQ(cut_columns_at_joins(many, {}).size(), 16U);
  many.pop_back();
  EXPECT_EQ(cut_columns_at_joins(many, {}).size(), 16U);
}

}  // namespace
}  // namespace purnel

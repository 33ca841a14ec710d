/*
 * Checks the columns found from a shape's chordal axis. Shapes go in as rings, and what comes back
 * is either a list of columns, one for each stroke, or no answer. The flag picks a strict or a
 * mitred treatment, which differ here on the V and the star.
 */
#include "stitch/satin/skeleton/chordal_axis/chordal_axis_columns.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "stitch/satin/column/rungs.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

/// Three arms, 120° apart.
Ring three_pointed_star() {
  Ring ring;
  for (Point way : circle_ring(1, 3)) {
    Point side = {-10 * way.y, 10 * way.x};
    // Neighbouring arms share their inner corner, so each arm adds three points and not four. For
    // arms 20 wide and 120 degrees apart it lies 10 / sqrt(3) along the arm and 10 to the side.
    ring.insert(ring.end(), {10 / std::sqrt(3.0) * way - side, 100 * way - side, 100 * way + side});
  }
  return ring;
}

TEST(ChordalAxisColumns, OneColumnForEachStroke) {
  struct Case {
    const char* name;
    Shape rings;
    std::size_t strict, mitred;  // 0 for no answer
  };
  Ring bump = {{0, 0}, {95, 0}, {100, -4}, {105, 0}, {200, 0}, {200, 30}, {0, 30}};
  Ring ell = {{0, 0}, {20, 0}, {20, 130}, {120, 130}, {120, 150}, {0, 150}};
  Ring vee = {{0, 0}, {20, 0}, {60, 130}, {100, 0}, {120, 0}, {70, 160}, {50, 160}};
  for (const Case& c :
       {Case{"bar", {rectangle(0, 0, 300, 30)}, 1, 1}, Case{"bump", {bump}, 1, 1}, Case{"L", {ell}, 2, 2},
        Case{"T", {letter_t()}, 2, 2}, Case{"V", {vee}, 0, 2}, Case{"star", {three_pointed_star()}, 0, 2},
        Case{"too wide", {rectangle(0, 0, 300, 90)}, 0, 0}, Case{"speck", {rectangle(0, 0, 1, 1)}, 0, 0}}) {
    // No answer is turned into an empty list, so it counts as 0 columns.
    EXPECT_EQ(chordal_axis_columns(c.rings, true).value_or(std::vector<Column>{}).size(), c.strict) << c.name;
    EXPECT_EQ(chordal_axis_columns(c.rings, false).value_or(std::vector<Column>{}).size(), c.mitred)
        << c.name;
  }
}

TEST(ChordalAxisColumns, RungsStandAcrossTheStrokes) {
  std::vector<Column> columns = chordal_axis_columns({letter_f()}, true).value();
  EXPECT_EQ(columns.size(), 3U);
  // The narrow tolerance pins the present result, so a change to how rungs are placed shows up
  // here.
  EXPECT_NEAR(mean_rung_slant(columns), 3.87, 0.01);
}

TEST(ChordalAxisColumns, AColumnGoesRoundAHole) {
  std::vector<Column> columns = chordal_axis_columns({circle_ring(80), circle_ring(55)}, true).value();
  ASSERT_EQ(columns.size(), 1U);
  EXPECT_TRUE(columns[0].closed);
  EXPECT_EQ(columns[0].rail_a.front(), columns[0].rail_a.back());
  // The band is 80 - 55 = 25 wide all round.
  for (const Rung& rung : sample_rungs(columns[0], 5)) EXPECT_NEAR(distance(rung.a, rung.b), 25, 0.3);
}

}  // namespace
}  // namespace purnel

/*
 * Cuts shapes into satin columns and measures the result: how many columns there are, how wide
 * their ends are and how far their rungs slant from straight across. shape_columns returns either
 * the columns or a NoSatin with a note that tells the user why not, and both outcomes are covered.
 * Many shapes are tried at several angles, so that nothing depends on edges that are parallel to
 * the axes.
 */
#include "design/satin/shape_columns.h"

#include <gtest/gtest.h>

#include <cmath>

#include "design/drawing.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_measures.h"
#include "support/arcs.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

// Turns a ring about the origin by an angle in radians.
Ring turned(const Ring& ring, double angle) {
  Ring result;
  for (Point p : ring)
    result.push_back(
        {p.x * std::cos(angle) - p.y * std::sin(angle), p.x * std::sin(angle) + p.y * std::cos(angle)});
  return result;
}

/// A line with round ends; a dot when it has no length.
Ring round_bar(double length, double width) {
  // The left half circle runs from the top of the drawing's y axis round to the bottom, and the
  // right half continues from there, so the straight sides come from joining the two.
  Ring ring = arc_line(width / 2, M_PI / 2, 3 * M_PI / 2, 20);
  for (Point point : arc_line(width / 2, -M_PI / 2, M_PI / 2, 20)) ring.push_back(point + Point{length, 0});
  return ring;
}

TEST(ShapeColumns, SimpleShapesAreOneColumnWithRungsAcross) {
  struct Case {
    const char* name;
    Ring ring;
  };
  for (const Case& c :
       {Case{"bar", rectangle(0, 0, 400, 40)}, Case{"short bar", rectangle(0, 0, 100, 40)},
        Case{"square", rectangle(0, 0, 40, 40)}, Case{"round bar", round_bar(300, 60)},
        Case{"dot", round_bar(0, 30)}, Case{"large dot", round_bar(0, 50)},
        Case{"triangle", {{0, 0}, {400, 30}, {0, 60}}},
        Case{"wedge", {{0, 0}, {400, 20}, {400, 40}, {0, 70}}}, Case{"arc", arc_band(120, 50, 2.7)},
        Case{"most of a ring", arc_band(100, 40, 4.7)}}) {
    for (double angle : {0.0, 0.4, 2.0}) {
      auto result = shape_columns({turned(c.ring, angle)}, ColumnMethod::Cut);
      const auto* columns = std::get_if<std::vector<Column>>(&result);
      // The message is only evaluated when the assertion fails, and then the result does hold a
      // NoSatin, so the get can't throw.
      ASSERT_TRUE(columns) << c.name << " at " << angle << ": " << std::get<NoSatin>(result).note;
      ASSERT_EQ(columns->size(), 1U);
      EXPECT_LT(mean_rung_slant(*columns), 15) << c.name << " at " << angle;
    }
  }
}

// The first and last rungs must span the whole straight edge. The slanted stem shows the
// difference: its edge is 78 long, but straight across it measures 78 · 300 / 306 = 76.5, which is
// outside the tolerance of 1.
TEST(ShapeColumns, AStraightEndIsOneStitch) {
  struct Case {
    const char* name;
    Ring ring;
    double start, end;
  };
  for (const Case& c : {Case{"bar", rectangle(0, 0, 400, 40), 40, 40},
                        Case{"wedge", {{0, 0}, {400, 20}, {400, 40}, {0, 70}}, 70, 20},
                        Case{"wide slanted stem", {{60, 0}, {138, 0}, {78, 300}, {0, 300}}, 78, 78},
                        Case{"arc", arc_band(120, 50, 2.7), 50, 50},
                        Case{"most of a ring", arc_band(100, 40, 4.7), 40, 40}}) {
    for (double angle : {0.0, 0.4, 2.0}) {
      auto columns = std::get<std::vector<Column>>(shape_columns({turned(c.ring, angle)}, ColumnMethod::Cut));
      const Column& column = columns.at(0);
      double start = distance(column.rail_a.front(), column.rail_b.front());
      double end = distance(column.rail_a.back(), column.rail_b.back());
      // A column may begin at either end of the shape, so the longer ends are compared with each
      // other, and so are the shorter ones.
      EXPECT_NEAR(std::max(start, end), std::max(c.start, c.end), 1) << c.name << " at " << angle;
      EXPECT_NEAR(std::min(start, end), std::min(c.start, c.end), 1) << c.name << " at " << angle;
      EXPECT_LT(mean_rung_slant(columns), 2) << c.name << " at " << angle;
    }
  }
}

TEST(ShapeColumns, AShortBarWithOneRoundEndIsSewnAcross) {
  for (double length : {30.0, 62.5}) {
    Ring bar = arc_line(7.5, -M_PI / 2, M_PI / 2, 6);
    // The two square corners go before the arc, which starts at (0, -7.5), so the ring keeps one
    // direction all the way round.
    bar.insert(bar.begin(), {{-length, 7.5}, {-length, -7.5}});
    auto columns = std::get<std::vector<Column>>(shape_columns({bar}, ColumnMethod::Cut));
    // The widest rung is the bar's width of 15. Rungs laid along the shorter bar could be up to
    // 37.5 long.
    EXPECT_NEAR(column_width(columns.at(0)).widest, 15, 0.5) << length;
  }
}

TEST(ShapeColumns, EveryMethodCutsLettersIntoTheirStrokes) {
  using enum ColumnMethod;
  for (ColumnMethod method : {ChordalAxis, ChordalAxisMitred, Cut, Overlap}) {
    for (const auto& [letter, strokes] : {std::pair{letter_t(), 2U}, std::pair{letter_f(), 3U}}) {
      auto columns = std::get<std::vector<Column>>(shape_columns({letter}, method));
      EXPECT_EQ(columns.size(), strokes) << static_cast<int>(method);
      // Cut is held to a stricter slant than the other three methods.
      EXPECT_LT(mean_rung_slant(columns), method == Cut ? 2 : 4) << static_cast<int>(method);
    }
  }
}

TEST(ShapeColumns, WhereOverlappingColumnsWouldDropAStrokeTheShapeIsCutAsUsual) {
  // A t with a short, thin crossbar.
  Ring t = {{0, 0},    {22, 0},  {22, 30}, {31, 30}, {31, 38}, {22, 38},
            {22, 110}, {0, 110}, {0, 38},  {-9, 38}, {-9, 30}, {0, 30}};
  auto outlines = [&t](ColumnMethod method) {
    auto columns = std::get<std::vector<Column>>(shape_columns({t}, method));
    std::vector<Shape> result;
    for (const Column& column : columns) result.push_back(column_outline(column));
    return result;
  };
  // Equal outlines, point for point, show that Overlap hands over the very columns of Cut for this
  // letter, whose crossbar is 8 thick and sticks out by 9 on either side.
  EXPECT_EQ(outlines(ColumnMethod::Overlap), outlines(ColumnMethod::Cut));
}

TEST(ShapeColumns, ARingIsCutOnlyWhereItsRungsWouldSlant) {
  auto count = [](const Shape& rings) {
    return std::get<std::vector<Column>>(shape_columns(rings, ColumnMethod::Cut)).size();
  };
  // A round ring can turn its rungs steadily and stays one closed column. A rectangular frame
  // would have to swing them round at its corners, so it is cut.
  EXPECT_EQ(count({circle_ring(80), circle_ring(55)}), 1U);
  EXPECT_GT(count({rectangle(0, 0, 300, 100), rectangle(20, 20, 260, 60)}), 1U);
}

TEST(ShapeColumns, OtherShapesSayWhyTheyArentSatin) {
  struct Case {
    Shape rings;
    const char* reason;
  };
  // A knot too thick for satin, with long thin arms.
  Ring spider = {{-900, -5}, {-60, -5}, {-60, -60}, {60, -60}, {60, -5}, {900, -5},
                 {900, 5},   {60, 5},   {60, 60},   {-60, 60}, {-60, 5}, {-900, 5}};
  // Notes give millimetres, a tenth of the coordinates. In the T, a circle that touches the top
  // edge and both inner corners has r² = 50² + (100 - r)², so r = 62.5 and the strokes count as
  // 12.5 mm wide where they meet.
  for (const Case& c :
       {Case{{spider}, "branches or bends too much for satin; cut it into simple strokes"},
        Case{{rectangle(0, 0, 400, 120)}, "is 12.0 mm wide; satin stitches over 8 mm snag. Narrow it"},
        // Strokes of 10 mm, and a disc of 10 · 5/4 where they meet.
        Case{{{{0, 0}, {500, 0}, {500, 100}, {300, 100}, {300, 400}, {200, 400}, {200, 100}, {0, 100}}},
             "is 12.5 mm wide; satin stitches over 8 mm snag. Narrow it"},
        Case{{rectangle(0, 0, 400, 400), rectangle(10, 10, 5, 5), rectangle(90, 10, 5, 5)},
             "has more than one hole, too many for one satin column; cut it into simple strokes"}})
    EXPECT_EQ(std::get<NoSatin>(shape_columns(c.rings, ColumnMethod::Cut)).note, c.reason);
}

}  // namespace
}  // namespace purnel

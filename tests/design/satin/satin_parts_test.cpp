/*
 * Splits areas into satin columns and fills and checks that together they cover what was drawn.
 * Most tests go through parts_of, which wraps rings in a satin object, and then count the fills or
 * probe points with is_sewn. Others look at the work done: what a budget is charged for repeated
 * or overly complex shapes, and whether copies of a shape are cut alike. Budgets and thread limits
 * apply for as long as their objects live, so they are made before the call they measure.
 */
#include "design/satin/satin_parts.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/budget.h"
#include "base/parallel.h"
#include "design/drawing.h"
#include "geom/winding.h"
#include "support/letterings.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

std::vector<SatinPart> parts_of(Shape rings, FillRule rule = FillRule::NonZero) {
  DesignObject object = area(StitchKind::Satin, std::move(rings));
  object.outline.fill_rule = rule;
  return satin_parts(object);
}

std::size_t count_fills(const std::vector<SatinPart>& parts) {
  return std::ranges::count_if(parts,
                               [](const SatinPart& part) { return std::holds_alternative<SatinFill>(part); });
}

// The even-odd rule suits both kinds of part, since a closed column's outline has an inner ring
// that must stay bare.
bool is_sewn(const std::vector<SatinPart>& parts, Point point) {
  return std::ranges::any_of(parts, [point](const SatinPart& part) {
    const SatinFill* fill = std::get_if<SatinFill>(&part);
    Shape rings = fill ? fill->rings : column_outline(std::get<SatinColumn>(part).column);
    return shape_contains(rings, FillRule::EvenOdd, point);
  });
}

Ring backwards(Ring ring) {
  std::ranges::reverse(ring);
  return ring;
}

// The pairs overlap, nest or share an edge, and turn the same way or opposite ways, so that the
// two fill rules disagree on some of them.
TEST(SatinParts, WhatIsSewnIsWhatTheFillRulePaints) {
  Ring block = rectangle(300, 400, 400, 200), leg = rectangle(450, 450, 100, 350);
  Ring square = rectangle(400, 400, 200, 200), inner = rectangle(430, 430, 140, 140);
  Ring bar = rectangle(0, 0, 300, 300), stroke = rectangle(130, 250, 40, 400);
  for (const Shape& rings : {Shape{block, leg}, Shape{block, backwards(leg)}, Shape{square, inner},
                             Shape{square, backwards(inner)}, Shape{bar, stroke},
                             Shape{bar, backwards(stroke)}, Shape{block, rectangle(700, 450, 200, 40)},
                             Shape{rectangle(700, 400, 200, 200), rectangle(700, 450, -200, 40)}}) {
    for (FillRule rule : {FillRule::NonZero, FillRule::EvenOdd}) {
      std::vector<SatinPart> parts = parts_of(rings, rule);
      int wrong = 0;
      // Ring edges lie on multiples of 10 and samples halfway between, so rounding at an edge
      // can't flip a sample. Of 8100 samples, four may differ.
      for (double x = 5; x < 900; x += 10)
        for (double y = 5; y < 900; y += 10)
          wrong += is_sewn(parts, {x, y}) != shape_contains(rings, rule, {x, y});
      EXPECT_LT(wrong, 5) << rings[1][0].x << ' ' << rings[1][0].y << ", rule " << static_cast<int>(rule);
    }
  }
}

// The stroke, 40 wide, reaches 50 into a block of 300 by 300. Taken as one shape they would be too
// thick for satin, so the rings have to be judged apart: one fill, one column.
TEST(SatinParts, AStrokeOverABlockIsSatinThoughTheirUnionIsNot) {
  std::vector<SatinPart> parts = parts_of({rectangle(0, 0, 300, 300), rectangle(130, 250, 40, 400)});
  EXPECT_EQ(parts.size(), 2U);
  EXPECT_EQ(count_fills(parts), 1U);
}

TEST(SatinParts, NoLetterOfANameIsFilled) {
  Document document = design_of(
      "<text id='a_satin' y='30' font-family='Liberation Sans' font-weight='bold' "
      "font-size='29.07'>bi</text>");
  EXPECT_EQ(count_fills(satin_parts(document.objects.at(0))), 0U);
}

TEST(SatinParts, ShapesThatTakeTooMuchCostTheSameWithAnyNumberOfThreads) {
  // Crosses like no other test's: the cache keeps that they were too much.
  Shape crosses;
  for (double x : {0, 1000}) {
    // The bars of the second cross are 10 longer, at 711, so the two crosses aren't copies of each
    // other.
    crosses.push_back(rectangle(x, 100, 701 + x / 100, 23));
    crosses.push_back(rectangle(x + 100, 0, 23, 703));
  }
  for (std::size_t threads : {8U, 1U}) {
    ThreadLimit limit(threads);
    Budget whole(30'000, "too much");
    EXPECT_THROW(parts_of(crosses), OverBudget);
    // Both crosses have to use up a share of their own, whatever the number of threads and
    // although the second round meets shapes already known to be too much.
    EXPECT_GT(whole.spent(), 2 * Budget::part_for_a_share * 30'000) << threads;
    // Running out within a share must leave the enclosing budget usable.
    EXPECT_NO_THROW(spend(0));
  }
}

TEST(SatinParts, ACopyElsewhereIsCutAlikeAndKeepsItsOwnPoints) {
  Point shift = {1000.0 / 3, -0.123456789};
  Ring copy = letter_f();
  // Besides the shift, each point moves by a hundred-millionth of itself, so the copy is equal
  // only within a tolerance.
  for (Point& point : copy) point = point + shift + 1e-8 * point;
  std::vector<SatinPart> parts = parts_of({letter_f(), copy});
  ASSERT_EQ(parts.size(), 6U);
  Polyline copied_rails;
  // Each F gives three columns, and those of the copy follow in the same order.
  for (std::size_t i = 0; i < 3; ++i) {
    const Column &first = std::get<SatinColumn>(parts[i]).column,
                 &second = std::get<SatinColumn>(parts[i + 3]).column;
    EXPECT_EQ(first.syncs, second.syncs);
    ASSERT_EQ(first.rail_a.size(), second.rail_a.size());
    for (std::size_t k = 0; k < first.rail_a.size(); ++k)
      EXPECT_LT(distance(first.rail_a[k] + shift, second.rail_a[k]), 1e-4);
    std::ranges::copy(column_outline(second).front(), std::back_inserter(copied_rails));
  }
  // An exact match: the copy's rails must hold its own corner, not the first letter's corner moved
  // by the shift.
  EXPECT_NE(std::ranges::find(copied_rails, copy[7]), copied_rails.end());
}

TEST(SatinParts, AWordThatComesAgainIsPaidForOnce) {
  // Half a step and a hair beyond: rounded where they lie, no two copies would be alike.
  const Shape word = {rectangle(0, 0, 23.40005, 151.7), rectangle(11.23455, 60.3, 130.00015, 21.1)};
  auto cost = [&word](int copies) {
    Budget whole(Budget::least_steps, "too much");
    Shape all;
    for (int i = 0; i < copies; ++i)
      for (Ring ring : word) {
        // A word is about 141 wide and the copies are 333 apart, so they don't touch. The
        // fractions put each copy elsewhere relative to any rounding step.
        for (Point& point : ring) point += i * Point{1000.0 / 3, 0.123456789};
        all.push_back(std::move(ring));
      }
    parts_of(std::move(all));
    return whole.spent();
  };
  EXPECT_LT(cost(10), 1.5 * cost(1));
}

TEST(SatinParts, AStemReachesIntoTheBarThatItMeets) {
  int ends = 0;
  for (const SatinPart& part : parts_of({letter_t()})) {
    const ColumnEnds& own = std::get<SatinColumn>(part).ends;
    // Only the stem ends against another stroke. The crossbar's ends are free and have no rung
    // here, so exactly one end is found, inside the bar.
    for (const std::optional<Rung>& end : {own.start, own.end}) {
      if (!end) continue;
      ++ends;
      EXPECT_NEAR(middle(*end).x, 100, 1);
      EXPECT_NEAR(middle(*end).y, 16, 1);
    }
  }
  EXPECT_EQ(ends, 1);
}

TEST(SatinParts, LoopsThatMeetInAPointAreColumnsOfTheirOwn) {
  // The ring passes through (0, 0) twice, which makes one slim loop along x and one along y. The
  // parts have to come in that order, as each is probed alone.
  std::vector<SatinPart> parts =
      parts_of({{{0, 0}, {100, -15}, {200, 0}, {100, 15}, {0, 0}, {-15, 100}, {0, 200}, {15, 100}}});
  ASSERT_EQ(count_fills(parts), 0U);
  ASSERT_EQ(parts.size(), 2U);
  EXPECT_TRUE(is_sewn({parts[0]}, {100, 0}));
  EXPECT_TRUE(is_sewn({parts[1]}, {0, 100}));
}

// The band is the same both times, so what becomes of it depends on its neighbour: beside a long
// region both are satin, beside a stubby one of 150 by 120 both are filled.
TEST(SatinParts, WideRegionsTurnAllOrNone) {
  Ring band = rectangle(0, 0, 400, 100);
  EXPECT_EQ(count_fills(parts_of({band, rectangle(0, 200, 500, 120)})), 0U);
  EXPECT_EQ(count_fills(parts_of({band, rectangle(0, 200, 150, 120)})), 2U);
}

TEST(SatinParts, ATurningColumnLeavesNoArmBare) {
  // A body 200 wide whose right end forks into two arms, each 30 wide and 70 long. The points
  // probed below lie in the body and in each arm.
  Ring forked{{0, 0}, {970, 0}, {970, 30}, {900, 30}, {900, 170}, {970, 170}, {970, 200}, {0, 200}};
  std::vector<SatinPart> parts = parts_of({forked});
  EXPECT_EQ(count_fills(parts), 0U);
  for (Point point : {Point{450, 100}, Point{960, 15}, Point{960, 185}}) EXPECT_TRUE(is_sewn(parts, point));
}

TEST(SatinParts, ARingThatEnclosesNothingIsNotSewn) {
  // The third point lies on the line between the first two but for rounding, which leaves an area
  // of about 0.005. The bow touches itself at (20, 20) yet encloses two triangles of 400 each.
  Ring there_and_back{{100, 100}, {400, 200}, {300, 166.6667}},
      bow{{0, 0}, {20, 20}, {40, 0}, {40, 40}, {20, 20}, {0, 40}};
  EXPECT_TRUE(parts_of({there_and_back}).empty());
  EXPECT_FALSE(parts_of({bow}).empty());
}

}  // namespace
}  // namespace purnel

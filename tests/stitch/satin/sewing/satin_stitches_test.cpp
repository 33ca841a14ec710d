/*
 * Follows a column from a drawn path to the stitches that fill it. The path is widened into two
 * rails with a rung at each vertex, underlay is laid first, and the top stitches start where it
 * stops. Lengths are in tenths of a millimetre, so 40 is 4 mm. The rail checks concern corners,
 * hairpins and nearly closed rings, where a plain offset would fold or spike; the stitch checks
 * concern spacing, splitting, shortening and given end rungs.
 */
#include "stitch/satin/sewing/satin_stitches.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/sewing/top_points.h"
#include "support/arcs.h"

namespace purnel {
namespace {

// An align of 0.5 centres the rails on the x axis, so they lie at plus and minus half the width
// and later checks can read the side from the sign of y.
Column bar(double length, double width) {
  return column_along_path(Polyline{{0, 0}, {length, 0}}, false, width, 0.5);
}

TEST(AlongPath, RungsStandOnEveryVertex) {
  Column column = bar(100, 40);
  // Steps of 5 make 20 pieces and 21 vertices; the two ends need no pair, which leaves 19. Pair 3
  // is the fourth inner vertex, at 20.
  EXPECT_EQ(column.rail_a.size(), 21U);
  EXPECT_EQ(column.syncs.size(), 19U);
  EXPECT_EQ(column.syncs[3], (SyncPair{20, 20}));
  for (Point point : column.rail_a) EXPECT_EQ(point.y, 20);
  for (Point point : column.rail_b) EXPECT_EQ(point.y, -20);
  EXPECT_FALSE(column.closed);
}

TEST(AlongPath, AlignIsTheShareInsideARingWhicheverWayItRuns) {
  Ring square = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};
  for (int turn = 0; turn < 2; ++turn) {
    Column column = column_along_path(square, true, 20, 1);
    EXPECT_TRUE(column.closed);
    EXPECT_EQ(column.rail_a.front(), column.rail_a.back());
    for (const Polyline& rail : {column.rail_a, column.rail_b})
      for (Point p : rail) EXPECT_TRUE(p.x > -1e-9 && p.x < 100 + 1e-9 && p.y > -1e-9 && p.y < 100 + 1e-9);
    // Turning the ring round swaps its left and right side, yet an align of 1 must still put both
    // rails inside.
    std::reverse(square.begin(), square.end());
  }
}

TEST(AlongPath, RungsFanOutFromTheInnerSideOfACorner) {
  Polyline rounded;
  // The arc has a radius of 10, less than the 20 that half the width takes at an align of 0.5, so
  // a plain inner offset would turn back on itself.
  for (int i = 0; i <= 8; ++i) {
    double angle = i * M_PI / 16;
    rounded.push_back({190 + 10 * std::sin(angle), 10 - 10 * std::cos(angle)});
  }
  rounded.insert(rounded.begin(), {0, 0});
  rounded.push_back({200, 200});
  struct Case {
    Polyline path;
    bool closed;
  };
  for (const Case& c :
       {Case{{{0, 0}, {200, 0}, {200, 200}}, false}, Case{{{0, 0}, {200, 0}, {50, 100}}, false},
        Case{rounded, false}, Case{{{0, 0}, {200, 0}, {200, 200}, {0, 200}}, true}}) {
    for (double align : {0.0, 0.5, 1.0}) {
      Column column = column_along_path(c.path, c.closed, 40, align);
      EXPECT_FALSE(rungs_cross(column)) << c.path.size() << " points, align " << align;
    }
  }
  // The corner's own rung runs from the inner to the outer corner.
  Column column = column_along_path(Polyline{{0, 0}, {200, 0}, {200, 200}}, false, 40, 0.5);
  // At steps of 5 the corner at x = 200 is vertex 40. Rail a is on the left of the path, which is
  // the inner side of this turn.
  EXPECT_LT(distance(column.rail_a.at(40), {180, 20}), 1e-6);
  EXPECT_LT(distance(column.rail_b.at(40), {220, -20}), 1e-6);
}

TEST(AlongPath, ALineThatTurnsBackEndsSquare) {
  // The return leg ends from 0 to 40 away from the outgoing one. A mitre at so sharp a turn would
  // shoot far past x = 100; the bound allows 1, and up to 9 for the widest opening.
  for (double off : {0.0, 1e-6, 0.5, 10.0, 40.0}) {
    Column column = column_along_path(Polyline{{0, 0}, {100, 0}, {0, off}}, false, 40, 0.5);
    for (const Polyline& rail : {column.rail_a, column.rail_b})
      for (Point point : rail) EXPECT_LT(point.x, 101 + off / 5) << off;
  }
}

TEST(AlongPath, ALineWithAHairAtItsEndsEndsSquare) {
  // The first and last pieces are 0.01 long and stand across the line. Taking the end direction
  // from them would lay the end rungs along the line, 20 past its ends, where the bound allows
  // 0.1.
  const Polyline line = {{0, 0}, {0, 0.01}, {100, 0}, {100, 0.01}};
  Column column = column_along_path(line, false, 40, 0.5);
  for (const Polyline& rail : {column.rail_a, column.rail_b})
    for (Point point : rail) EXPECT_NEAR(point.x, 50, 50.1);
}

TEST(AlongPath, ARingThatMissesItsFirstPointByAHairHasNoNotch) {
  Ring ring = circle_ring(100, 60, 0, 1);
  // The last point nearly repeats the first, so the closing piece is 0.01 long. Its direction must
  // not bend the rail, which stays at 100 - 20 = 80 from the centre.
  ring.push_back(ring.front() + Point{-0.01, 0});
  for (Point point : column_along_path(ring, true, 40, 0.5).rail_a) EXPECT_NEAR(length(point), 80, 1);
}

TEST(AlongPath, ALineMayCrossItself) {
  Polyline loop = {{0, 0}, {200, 0}};
  for (int i = 0; i <= 40; ++i) {
    double angle = i * M_PI * 1.5 / 40;
    loop.push_back({200 + 50 * std::sin(angle), 50 - 50 * std::cos(angle)});
  }
  // The loop comes down to x = 150 and crosses the first leg at (150, 0).
  loop.push_back({150, -100});
  Column column = column_along_path(loop, false, 30, 0.5);
  // All inner vertices keep their rung; a check that took the crossing for a fold would drop some.
  EXPECT_EQ(column.syncs.size(), column.rail_a.size() - 2);
}

TEST(AlongPath, AShakyLineKeepsTheTipOfItsLoop) {
  const Polyline hairpin = {{-26, 74},   {0.4, 0.9}, {0, 0},   {1, -1},
                            {0.6, -2.3}, {-1, -7},   {-2, -7}, {18, 71}};
  Column column = column_along_path(hairpin, false, 30, 0.5);
  // The line goes down to y = -7 and half the width is 15, so the outer rail should reach about
  // -22. If the tip were lost as noise, the rail would end higher.
  EXPECT_LT(std::ranges::min(column.rail_a, {}, &Point::y).y, -20);
}

TEST(AlongPath, NothingComesOfWhatNobodyCanSew) {
  // There is no separate error value: not-a-number, too long and zero length all come back as an
  // empty rail.
  EXPECT_TRUE(column_along_path(Polyline{{0, 0}, {NAN, 0}}, false, 40, 0.5).rail_a.empty());
  EXPECT_TRUE(column_along_path(Polyline{{0, 0}, {100'001, 0}}, false, 40, 0.5).rail_a.empty());
  EXPECT_TRUE(column_along_path(Polyline{{5, 5}, {5, 5}}, false, 40, 0.5).rail_a.empty());
}

// A line of 40.1 mm, 4 mm wide, at 0.4 mm: 202 rungs half a spacing apart, and both end rungs whole.
TEST(SatinStitches, EveryStitchOfAPlainBarCrossesIt) {
  SatinSettings settings;
  settings.short_stitches = false;
  Polyline stitches = satin_column(bar(401, 40), settings, {});
  // The 200 inner rungs give one point each and the two end rungs give two, so 200 + 4 = 204.
  ASSERT_EQ(stitches.size(), 204U);
  for (std::size_t i = 1; i < stitches.size(); ++i)
    EXPECT_EQ(std::abs(stitches[i].y - stitches[i - 1].y), 40);
  EXPECT_EQ(stitches[0].x, stitches[1].x);
  EXPECT_EQ(stitches[202].x, stitches[203].x);
}

TEST(SatinStitches, LieNoCloserWhereAnEdgeCutsThemAslant) {
  SatinSettings settings;
  const Column cut = {{{0, 0}, {200, 0}}, {{0, 20}, {200, 420}}};
  // Spacing measured on the slanted rail, about 447 long, takes a rung for every 2 and gives more
  // than 220 points, which crowds the straight rail of 200.
  const std::size_t by_rail = satin_column(cut, settings, {}).size();
  settings.clipped_width = 1000;
  for (bool even : {true, false}) {
    settings.even = even;
    const Polyline stitches = satin_column(cut, settings, {});
    // With rungs 2 apart along the straight rail, 200 / 2 gives about 100, plus the extra points
    // of the end rungs.
    EXPECT_NEAR(static_cast<double>(stitches.size()), 102, 2);
    // Points may lie on the straight edge or close to the slanted one, y = 20 + 2x. An end
    // shortened towards the middle would meet neither condition.
    for (Point point : stitches)
      EXPECT_TRUE(point.y < 0.1 || point.y > 19 + 2 * point.x - 0.1) << "not drawn in";
  }
  EXPECT_GT(by_rail, 220u);
}

TEST(SatinStitches, TheTopStartsWhereTheUnderlayEnds) {
  using namespace satin_underlay;
  struct Case {
    SatinUnderlayFlags underlay;
    bool at_end;
  };
  Column column = bar(400, 50);
  for (Case c :
       {Case{0, false}, Case{center, true}, Case{edge, false}, Case{zigzag, true}, Case{center | edge, true},
        Case{center | zigzag, false}, Case{edge | zigzag, true}, Case{center | edge | zigzag, false}}) {
    SatinSettings settings;
    settings.underlay = c.underlay;
    SatinLayers layers = satin_layers(column, settings);
    // Count the passes: center and zigzag go along once, edge goes there and back. An odd sum ends
    // at the far end, as with center and edge, 1 + 2 = 3; an even sum ends at the start.
    EXPECT_EQ(layers.at_end, c.at_end);
    SatinParts parts = satin_column_parts(column, settings, {});
    EXPECT_EQ(parts.top_start == 0, c.underlay == 0);
    // The index top_start points into the joined list, at the first stitch after the underlay.
    EXPECT_EQ(parts.plain.at(parts.top_start).x, c.at_end ? 400 : 0);
    EXPECT_FALSE(parts.with_ends);
  }
}

TEST(SatinStitches, TheZigzagUnderlayTurnsEvery3mmAndKeepsHalfTheWidth) {
  SatinSettings settings;
  settings.underlay = satin_underlay::zigzag;
  // Half the width is 20. An inset of 4 leaves 16; an inset of 15 would leave 5, so the reach is
  // held at 10.
  for (auto [inset, reach] : {std::pair{4.0, 16.0}, std::pair{15.0, 10.0}}) {
    settings.underlay_inset = inset;
    Polyline zigzag = satin_layers(bar(600, 40), settings).underlay_points;
    ASSERT_EQ(zigzag.size(), 21U);
    for (std::size_t i = 0; i < zigzag.size(); ++i)
      EXPECT_LT(distance(zigzag[i], {30.0 * static_cast<double>(i), i % 2 == 0 ? reach : -reach}), 1e-6) << i;
  }
}

TEST(SatinStitches, PullIsCappedByTheWidth) {
  SatinSettings settings;
  settings.even = false;
  // On a width of 20 a pull of 3 is cut to 2 a side, 10 + 2 = 12, while a pull of 1 is applied
  // whole.
  for (auto [pull, reach] : {std::pair{3.0, 12.0}, std::pair{1.0, 11.0}}) {
    settings.pull = pull;
    for (Point point : satin_column(bar(50, 20), settings, {})) EXPECT_NEAR(std::abs(point.y), reach, 1e-9);
  }
}

TEST(SatinStitches, LongStitchesAreSplitAtStaggeredPlaces) {
  SatinSettings settings;
  settings.split_past = 70;
  settings.underlay = satin_underlay::center | satin_underlay::edge | satin_underlay::zigzag;
  // Cuts move by a third of a piece, or as far as the longest piece lets them.
  for (auto [width, shift] : {std::pair{100.0, 16.5}, std::pair{130.0, 5.0}, std::pair{150.0, 16.5}}) {
    SatinParts parts = satin_column_parts(bar(400, width), settings, {});
    const Polyline& stitches = parts.plain;
    for (std::size_t i = 1; i < stitches.size(); ++i)
      EXPECT_LE(distance(stitches[i - 1], stitches[i]), 70 + 1e-9) << width;
    // Measured from the axis: a width of 150 has three pieces, so the cut is at 75 - 50 = 25 and
    // its shifted copies at 8.5 and 41.5.
    double first_cut = width / 2 - width / std::ceil(width / 70);
    // Underlay points are left out here, because they could be counted as cuts.
    std::span top = std::span(stitches).subspan(parts.top_start);
    for (double y : {first_cut - shift, first_cut, first_cut + shift})
      EXPECT_GT(std::ranges::count_if(top, [y](Point p) { return std::abs(p.y - y) < 0.1; }), 50) << width;
  }
}

TEST(SatinStitches, SplitSatinStaggersItsCutsAndKeepsOffTheRails) {
  SatinSettings settings;
  settings.split_len = 40;
  settings.lean = 1;  // ignored
  Polyline stitches = satin_column(bar(200, 100), settings, {});
  std::vector<double> cuts;
  // Points on the rails at 50 are stitch ends, so what lies nearer to the axis is a cut.
  for (Point point : stitches)
    if (std::abs(point.y) < 49.999) cuts.push_back(point.y);
  ASSERT_GT(cuts.size(), 200U);
  std::sort(cuts.begin(), cuts.end());
  EXPECT_GE(cuts.front(), -45 - 1e-6);
  EXPECT_LE(cuts.back(), 45 + 1e-6);
  for (std::size_t i = 1; i < stitches.size(); ++i)
    EXPECT_LE(distance(stitches[i - 1], stitches[i]), 45 + 1e-6);
  // The list is sorted, so dropping values within 0.1 of the last one kept leaves one entry for
  // each level.
  cuts.erase(std::unique(cuts.begin(), cuts.end(), [](double a, double b) { return b - a < 0.1; }),
             cuts.end());
  EXPECT_EQ(cuts.size(), 9U);  // -40, -30 … 40
}

TEST(SatinStitches, InnerEndsOfABendAreShortened) {
  // A half circle whose inner rail has almost no length.
  Polyline arc = arc_line(32, 0, M_PI, 60);
  // The rails lie at radius 32 - 30 = 2 and 32 + 30 = 62. Unshortened points stay on them, so a
  // point between 4 and 33 can only be an inner end that was moved outwards.
  Column column = column_along_path(arc, false, 60, 0.5);
  SatinSettings settings;
  auto shortened = [&] {
    Polyline points = satin_column(column, settings, {});
    return std::count_if(points.begin(), points.end(),
                         [](Point p) { return length(p) > 4 && length(p) < 33; });
  };
  for (bool even : {false, true}) {
    settings.even = even;
    settings.short_stitches = true;
    EXPECT_GT(shortened(), 40);
    settings.short_stitches = false;
    EXPECT_EQ(shortened(), 0);
  }
}

TEST(SatinStitches, GivenEndsReplaceTheFirstAndTheLastStitch) {
  ColumnEnds ends{Rung{{-5, 20}, {-5, -20}}, Rung{{105, 20}, {105, -20}}};
  for (bool even : {false, true}) {
    SatinSettings settings;
    settings.even = even;
    SatinParts parts = satin_column_parts(bar(100, 40), settings, ends);
    ASSERT_TRUE(parts.with_ends);
    const Polyline& points = *parts.with_ends;
    ASSERT_EQ(points.size(), parts.plain.size());
    // The x comes from the given rung and the y from the plain stitch, so the thread still begins
    // on the same side.
    EXPECT_EQ(points.front(), (Point{-5, parts.plain.front().y}));
    EXPECT_EQ(points.back(), (Point{105, parts.plain.back().y}));
  }
  Polyline few = {{0, 0}, {1, 1}, {2, 2}};
  // Two separate end stitches need four points; a list of three is left as it is.
  apply_column_ends(few, bar(100, 40), 0, ends);
  EXPECT_EQ(few, (Polyline{{0, 0}, {1, 1}, {2, 2}}));
}

TEST(SatinStitches, SStitchesBendWhenTheyAreLongEnough) {
  SatinSettings settings;
  settings.style = StitchStyle::SStitch;
  EXPECT_EQ(satin_top_stitches({{0, 0}, {6, 0}}, {}, settings, false).size(), 2U);
  Polyline bent = satin_top_stitches({{0, 0}, {10, 0}}, {}, settings, false);
  ASSERT_EQ(bent.size(), 4U);
  // The two bends lie on opposite sides, at 0.18 of the stitch length: 10 * 0.18 = 1.8.
  EXPECT_NEAR(bent[1].y, 1.8, 1e-9);
  EXPECT_NEAR(bent[2].y, -1.8, 1e-9);
}

}  // namespace
}  // namespace purnel

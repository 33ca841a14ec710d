/*
 * Tests how thread travels between places without showing: grids that know what lies inside a
 * shape, routes through them, ways along an outline, ways over sewn colours, and the stitches that
 * a way is finally made of. It also covers the helpers that these rest on, such as counting how
 * many sewn segments a way crosses. Lengths are in tenths of a millimetre. Several tests set a
 * limit just above and just below a length worked out by hand.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "design/travel/nearby/sewn_segments.h"
#include "design/travel/outline_travel.h"
#include "design/travel/routes/blend_route.h"
#include "design/travel/routes/find_route.h"
#include "design/travel/routes/within_reach.h"
#include "design/travel/segments.h"
#include "design/travel/via_path.h"
#include "geom/polyline.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

RouteGrid grid_over(const Shape& rings, const Box& box) {
  ShapeView view{rings, FillRule::NonZero};
  // Dereferences without a check, so the box must not be inverted; build_route_grid returns
  // nothing for one that is.
  return *build_route_grid(std::span(&view, 1), box);
}

TEST(Segments, StraightStepsAreOneStretch) {
  EXPECT_EQ(straight_segments(Polyline{{0, 0}, {10, 0}, {20, 0.000001}, {30, 0}}).size(), 1U);
  EXPECT_EQ(straight_segments(Polyline{{0, 0}, {10, 0}, {10, 10}}).size(), 2U);
  // Turning back on the same line starts a new stretch, although no point leaves the line.
  EXPECT_EQ(straight_segments(Polyline{{0, 0}, {10, 0}, {5, 0}}).size(), 2U);
}

TEST(Segments, WhatIsTooSmallToSewBecomesATackOrNothing) {
  Polyline long_enough{{0, 0}, {30, 0}};
  EXPECT_TRUE(thin_to_min_stitch(long_enough, 10));
  EXPECT_EQ(long_enough.size(), 2U);

  Polyline small{{0, 0}, {3, 0}, {5, 0}};
  EXPECT_TRUE(thin_to_min_stitch(small, 10));
  ASSERT_EQ(small.size(), 4U);
  // The line is only 5 long, so it becomes a tack about its middle at 2.5, reaching 5.01 to each
  // side. That makes 10.02, just over the smallest stitch of 10.
  EXPECT_NEAR(small[0].x, -2.51, 1e-9);
  EXPECT_NEAR(small[1].x, 7.51, 1e-9);
  EXPECT_EQ(small[2], small[0]);

  Polyline loop{{0, 0}, {4, 0}, {4, 4}, {0, 0}};
  EXPECT_TRUE(thin_to_min_stitch(loop, 10));
  EXPECT_EQ(loop.size(), 4U);

  Polyline dot{{0, 0}, {0.5, 0}};
  EXPECT_FALSE(thin_to_min_stitch(dot, 10));
}

TEST(RouteGrid, KnowsHowFarCellsAreFromTheEdgeAndWhatIsConnected) {
  // Cells of 2.5 whose centres lie at 1.25 + 2.5 k: 7 across the strip, then two that touch diagonally.
  RouteGrid strip = grid_over({rectangle(0, 0, 17.5, 100)}, {{0, 0}, {17.5, 100}});
  std::vector<int> across;
  for (double x = 1.25; x < 17.5; x += 2.5) across.push_back(strip.clearance(*strip.cell_at({x, 50})));
  // The middle cell is the fourth from either edge and still has a clearance of 3, so the value
  // stops growing there.
  EXPECT_EQ(across, (std::vector<int>{1, 2, 3, 3, 3, 2, 1}));

  RouteGrid diagonal = grid_over({rectangle(0, 0, 10, 10), rectangle(10, 10, 10, 10)}, {{0, 0}, {20, 20}});
  // The squares share only the corner (10, 10). That doesn't connect them, so each gets a
  // component number of its own.
  EXPECT_EQ(diagonal.component(*diagonal.cell_at({5, 5})), 1U);
  EXPECT_EQ(diagonal.component(*diagonal.cell_at({15, 15})), 2U);

  EXPECT_FALSE(build_route_grid({}, {{1, 0}, {0, 0}}));
  // However long the box is, the number of cells stays bounded.
  EXPECT_LE(build_route_grid({}, {{0, 0}, {1e9, 1}})->size(), 4'000'000U);
}

TEST(RouteGrid, ACornerInTheMiddleOfARowLeavesNoGapInTheOutline) {
  // With cells of 2.5 from 8.6 on, the fifth row has its centre at 8.6 + 1.25 + 4 · 2.5 = 19.85,
  // right on a corner of the right side. Counting that corner twice or not at all would turn the
  // inside of the row bare or fill the gap up to the second ring.
  Ring cornered{{10, 8.6}, {50, 8.6}, {50, 19.85}, {50, 40}, {10, 40}};
  RouteGrid grid = grid_over({cornered, rectangle(100, 8.6, 20, 31.4)}, {{8.6, 8.6}, {120, 40}});
  EXPECT_TRUE(grid.is_inside({30, 19.85}));
  EXPECT_FALSE(grid.is_inside({75, 19.85}));
}

TEST(FindRoute, GoesRoundAHoleAndNeverThroughIt) {
  Ring hole = rectangle(40, 20, 20, 80);
  // Reversed, the hole winds against the square, and the non-zero rule leaves it out.
  std::reverse(hole.begin(), hole.end());
  RouteGrid grid = grid_over({rectangle(0, 0, 100, 100), hole}, {{0, 0}, {100, 100}});
  Point from{20, 80};
  Point to{80, 80};
  std::optional<Polyline> route = find_route(grid, from, to, 500, 0);
  ASSERT_TRUE(route);
  EXPECT_EQ(route->back(), to);
  Point last = from;
  for (Point point : *route) {
    EXPECT_LE(distance(last, point), 30 + 1e-9);
    EXPECT_FALSE(point.x > 40 && point.x < 60 && point.y > 20) << point.x << ' ' << point.y;
    last = point;
  }
  // The way round the hole's top is at least 63.2 + 20 + 63.2 = 146.5 long, so a limit of 100
  // rules it out.
  EXPECT_FALSE(find_route(grid, from, to, 100, 0)) << "longer than allowed";
}

TEST(FindRoute, GivesUpEarlyOnlyOnWhatIsTooLong) {
  // Round the far end of a wall, which the search finds only after it has run into the wall for long.
  for (double slant : {0, 60, 150}) {
    Shape walled{{{0, 0},
                  {400, 0},
                  {400, 400},
                  {215 + slant, 400},
                  {215, 100},
                  {185, 100},
                  {185 + slant, 400},
                  {0, 400}}};
    RouteGrid grid = grid_over(walled, {{0, 0}, {400, 400}});
    Point from{150 + slant, 390}, to{240 + slant, 390};
    // The shortest way rounds the wall's tip: down to (185, 100), 30 across, and up again. With no
    // slant that is about 613, although the ends are only 90 apart.
    double shortest = distance(from, {185, 100}) + 30 + distance({215, 100}, to);
    RouteEnd start{from, grid.cell_at(from).value()}, goal{to, grid.cell_at(to).value()};
    EXPECT_FALSE(is_surely_too_far(grid, start, goal, shortest)) << slant;
    // The quick check may never reject a length that is possible, but it has to be sharp enough to
    // reject 85 % of it. The route itself gets 20 % more, as it follows the grid's cells.
    EXPECT_TRUE(is_surely_too_far(grid, start, goal, 0.85 * shortest)) << slant;
    EXPECT_TRUE(find_route(grid, from, to, 1.2 * shortest, 0)) << slant;
  }
}

TEST(FindRoute, AStraightWayIsWithinReachAtEveryAngle) {
  Shape open{rectangle(-600, -600, 1200, 1200)};
  RouteGrid grid = grid_over(open, {{-600, -600}, {600, 600}});
  auto end_at = [&](Point point) { return RouteEnd{point, grid.cell_at(point).value()}; };
  for (double angle = 0; angle < 6.3; angle += 0.05) {
    Point way{std::cos(angle), std::sin(angle)};
    EXPECT_FALSE(is_surely_too_far(grid, end_at({}), end_at(way * 500), 500)) << angle;
    // Together with the line above, this bounds the error of the estimate: a straight way of 500
    // always passes, and one of 580, 16 % longer, never does, whichever way it runs across the
    // cells.
    EXPECT_TRUE(is_surely_too_far(grid, end_at({}), end_at(way * 580), 500)) << angle;
  }
}

TEST(FindRoute, HopsOverAGapOnlyWithSlack) {
  RouteGrid grid = grid_over({rectangle(0, 0, 50, 50), rectangle(57, 0, 43, 50)}, {{0, 0}, {100, 50}});
  EXPECT_FALSE(find_route(grid, {10, 25}, {90, 25}, 500, 0));
  // The gap is 7 wide, so a slack of 10 is enough to hop over it.
  std::optional<Polyline> route = find_route(grid, {10, 25}, {90, 25}, 500, 10);
  ASSERT_TRUE(route);
  EXPECT_EQ(route->back(), (Point{90, 25}));
}

TEST(SewnSegments, CountsBundlesAsFewAndTouchingNotAtAll) {
  auto upright = [](double x) { return Segment{{x, -10}, {x, 10}}; };
  auto count = [&](std::vector<double> places) {
    SewnSegments sewn({{0, -10}, {100, 10}});
    std::vector<Segment> segments;
    for (double x : places) segments.push_back(upright(x));
    sewn.add(segments);
    return sewn.count_crossings({0, 0}, {100, 0});
  };
  EXPECT_EQ(count({10, 15, 20}), 3U);
  EXPECT_EQ(count({10, 10, 10, 10}), 2U);
  EXPECT_EQ(count({10, 17}), 2U);
  // Segments through the very ends of the way only touch it and don't count.
  EXPECT_EQ(count({0, 100}), 0U);
}

TEST(SewnSegments, CellsChangeNoCount) {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> place(-50, 1050);  // some of it beyond the box
  std::vector<Segment> segments;
  for (int i = 0; i < 500; ++i) {
    Point from{place(random), place(random)};
    // Each tenth segment keeps its full length and spans many cells; the others shrink to a
    // twentieth and stay local.
    double reach = i % 10 == 0 ? 1 : 0.05;
    segments.push_back({from, from + (Point{place(random), place(random)} - from) * reach});
  }
  SewnSegments sewn({{0, 0}, {1000, 1000}});
  sewn.add(segments);
  std::size_t crossed = 0;
  for (int i = 0; i < 200; ++i) {
    Point from{place(random), place(random)};
    Point to{place(random), place(random)};
    // The plain count over all segments is the yardstick for the one that uses cells.
    std::size_t expected = count_crossings(from, to, segments);
    EXPECT_EQ(sewn.count_crossings(from, to), expected);
    crossed += expected;
  }
  // Guards against a comparison in which hardly anything is crossed and equal counts would prove
  // little.
  EXPECT_GT(crossed, 1000U);
}

TEST(OutlineTravel, TakesTheShorterWayRound) {
  Polyline square = rectangle(0, 0, 100, 100);
  square.push_back(square.front());
  TravelOutline rings({square});
  std::optional<Polyline> way = outline_travel(rings, {10, 1}, {1, 10}, 500);
  ASSERT_TRUE(way);
  EXPECT_LT(polyline_length(*way), 25);
  EXPECT_EQ(way->back(), (Point{1, 10}));
  EXPECT_FALSE(outline_travel(rings, {50, 15.1}, {90, 0}, 500)) << "too far from the outline";
  // Opposite corners are 200 apart either way round, so 199 is too little and exactly 200 is
  // allowed.
  EXPECT_FALSE(outline_travel(rings, {0, 0}, {100, 100}, 199));
  EXPECT_TRUE(outline_travel(rings, {0, 0}, {100, 100}, 200));
}

TEST(TravelRunStitches, LeaveTheLastPointToTheNextStitch) {
  EXPECT_TRUE(travel_run_stitches(std::vector<Polyline>{{{0, 0}, {30, 0}}}).empty());
  // A stitch may be 30 long. A way of 31 is split evenly, which leaves one point at 15.5, while a
  // way of 30 needs none in between. A corner between two ways is kept.
  EXPECT_EQ(travel_run_stitches(std::vector<Polyline>{{{0, 0}, {31, 0}}}), (Polyline{{15.5, 0}}));
  EXPECT_EQ(travel_run_stitches(std::vector<Polyline>{{{0, 0}, {30, 0}}, {{30, 0}, {30, 30}}}),
            (Polyline{{30, 0}}));
  // A way of three million units gives no stitches at all instead of a huge list.
  EXPECT_TRUE(travel_run_stitches(std::vector<Polyline>{{{0, 0}, {1.5e6, 0}}, {{1.5e6, 0}, {0, 0}}}).empty());
}

TEST(BlendRoute, GoesWhereTheThreadDoesNotShow) {
  const Rgb black{0, 0, 0};
  const Rgb white{255, 255, 255};
  Shape dark_bridge{rectangle(-10, 30, 120, 20)};
  WindingIndex bridge(dark_bridge, FillRule::NonZero);
  std::vector<ColouredArea> sewn{{&bridge, black}};
  VisibilityInputs ground{.sewn = sewn, .cloth = white, .thread = black};
  // The longest way allowed for a given exposure: 200 if fully hidden, otherwise at most 10. The
  // way along y = 40 stays on the dark bridge, while the one along y = 0 crosses white cloth for
  // 100.
  auto only_hidden = [](double exposed) { return exposed == 0 ? 200.0 : 10 * (1 - exposed); };

  std::optional<Polyline> straight = travel_colour_samples(ground, {0, 40}, {100, 40}, only_hidden, 200);
  ASSERT_TRUE(straight);
  EXPECT_EQ(straight->size(), 2U);
  EXPECT_FALSE(travel_colour_samples(ground, {0, 0}, {100, 0}, only_hidden, 200));
  // Of the 40 travelled, the first 10 are exempted by the callback and the last 10 lie on the
  // bridge, which starts at y = 30. That leaves 20 of black on white.
  EXPECT_NEAR(travel_visibility(ground, std::vector<Polyline>{{{50, 0}, {50, 40}}},
                                [](Point point) { return point.y < 10; }),
              20, 1e-9);
}

TEST(ViaPath, TakesMillimetresAndRelativeHandles) {
  const LinePoint via[] = {{.x = 1, .y = 2, .h_in = {}, .h_out = {1, 0}}};
  // The via point is in millimetres and becomes (10, 20). Its handle is relative to it, so (1, 0)
  // ends up at (20, 20).
  BezierSubpath path = bezier_from_relative({0, 0}, via, {50, 0});
  ASSERT_EQ(path.nodes.size(), 3U);
  EXPECT_EQ(path.nodes[1].h_out, (Point{20, 20}));
  std::vector<Polyline> lines = segment_polylines(path.nodes);
  ASSERT_EQ(lines.size(), 2U);
  // Without handles on either side, the first segment is straight and needs just its two ends.
  EXPECT_EQ(lines[0], (Polyline{{0, 0}, {10, 20}}));
}

}  // namespace
}  // namespace purnel

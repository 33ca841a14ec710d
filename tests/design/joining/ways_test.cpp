// The ways into an object and out of it that a design has to ask for.

#include <gtest/gtest.h>

#include <algorithm>

#include "design/compile.h"
#include "design/drawing.h"
#include "geom/polyline.h"
#include "geom/segment.h"
#include "geom/winding.h"

namespace purnel {
namespace {

/// Open at the top, between x = 60 and x = 140.
const Ring letter_u = {{0, 0}, {60, 0}, {60, 140}, {140, 140}, {140, 0}, {200, 0}, {200, 200}, {0, 200}};

/// The stitches of a design's one connection, with the needle points at both ends.
Polyline way_of(const StitchedDesign& design, const Connection& connection) {
  // The at() calls check both indices. One is added to the pointer afterwards, because the range
  // is half open and the point at point_after belongs to the way, even if it is the last of its
  // run.
  const Polyline& run = design.blocks.at(connection.block).runs.at(connection.run).points;
  return {&run.at(connection.point_before), &run.at(connection.point_after) + 1};
}

/// How far the middle of any stitch strays from an area.
double farthest_outside(const Polyline& points, const Ring& ring) {
  // Stays 0 when all middles lie inside or there are fewer than two points. Middles are measured
  // because a stitch can have both ends on the area and still cross the gap.
  double farthest = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    Point middle = (points[i - 1] + points[i]) / 2;
    if (winding_number(ring, middle) == 0) farthest = std::fmax(farthest, distance_to_ring(middle, ring));
  }
  return farthest;
}

TEST(OpenTravel, GoesAsFarAsItsColourAllows) {
  constexpr Rgb black{0, 0, 0}, nearly_black{2, 2, 2};
  // The points lie on the two arms of the U. Straight across is 140, right over the gap; round its
  // lower corners it is at least 114 + 80 + 114 = 308.
  const Point from{30, 30}, to{170, 30};
  struct Case {
    const char* what;
    Rgb ground;
    double connect, blend;
    std::optional<TravelKind> kind;  // none: a trim
  };
  // A connect of 150 covers the straight 140 whatever the ground's colour. A blend of 500 covers
  // the 308 round the gap but 250 does not, and it applies only where the thread nearly matches
  // the ground, as black on {2, 2, 2} does and black on yellow does not.
  const Case cases[] = {{"not asked for", nearly_black, 0, 0, std::nullopt},
                        {"short enough to show", red, 150, 0, TravelKind::Straight},
                        {"round the gap, on its own colour", nearly_black, 0, 500, TravelKind::Routed},
                        {"too far round", nearly_black, 0, 250, std::nullopt},
                        {"on another colour", {255, 255, 0}, 0, 500, std::nullopt}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    PlanSettings settings;
    settings.connect = c.connect;
    settings.blend = c.blend;
    StitchedDesign design = compile_design(
        "",
        {area(StitchKind::Fill, {letter_u}, c.ground), lines(StitchKind::Manual, {{{10, 30}, from}}, black),
         lines(StitchKind::Manual, {{to, {190, 30}}}, black)},
        settings);
    // Block 0 is the ground and block 1 the two black lines: one run if they were joined, two if
    // the thread was cut between them.
    ASSERT_EQ(design.blocks.at(1).runs.size(), c.kind ? 1U : 2U);
    if (!c.kind) continue;
    EXPECT_EQ(design.connections.back().kind, c.kind);
    Polyline way = way_of(design, design.connections.back());
    EXPECT_EQ(way.front(), from);
    EXPECT_EQ(way.back(), to);
    if (c.kind == TravelKind::Routed) {
      EXPECT_LT(farthest_outside(way, letter_u), 5);
      EXPECT_EQ(design.routed_travel.size(), 1U);
    }
  }
}

TEST(DrawnWay, IsCutShortOnlyWhereThatShowsLess) {
  // It was drawn for objects that lay further apart, and overshoots on both sides.
  DesignObject first = lines(StitchKind::Manual, {{{-50, 0}, {0, 0}}});
  DesignObject second = lines(StitchKind::Manual, {{{100, 0}, {150, 0}}});
  // Drawn points are in millimetres and absolute, so these are (-100, 50) and (200, 50), each 100
  // beyond the object it belongs to.
  second.params.via = {{{-10, 5, {}, {}}, {20, 5, {}, {}}}};
  // Sewn last and in another colour, it hides x = -120 to 220 and y = 2 to 72, which takes in both
  // overshooting corners.
  DesignObject cover = area(StitchKind::Fill, {rectangle(-120, 2, 340, 70)}, blue);
  auto length_of_way = [](const std::vector<DesignObject>& objects) {
    StitchedDesign design = compile_design("", objects, PlanSettings{});
    EXPECT_EQ(design.connections.at(0).kind, TravelKind::Via);
    return polyline_length(way_of(design, design.connections[0]));
  };
  // In the open the way is clipped to the span of the two objects: 50 down, 100 across and 50 up
  // again.
  EXPECT_NEAR(length_of_way({first, second}), 50 + 100 + 50, 1e-6);
  // Under the cover the way is kept as drawn: two slanting legs from (0, 0) and to (100, 0), with
  // 300 between the corners.
  EXPECT_NEAR(length_of_way({first, second, cover}), 300 + 2 * std::hypot(100, 50), 1e-6);
}

TEST(DrawnWay, IsSewnInEvenStitchesAlongItsCurve) {
  DesignObject second = lines(StitchKind::Manual, {{{200, 0}, {250, 0}}});
  // The handles are offsets from the point, so the curve passes (100, 100) level and both halves
  // mirror each other about x = 100.
  second.params.via = {{{10, 10, {-10, 0}, {10, 0}}}};
  StitchedDesign design =
      compile_design("", {lines(StitchKind::Manual, {{{-50, 0}, {0, 0}}}), second}, PlanSettings{});
  Polyline way = way_of(design, design.connections.at(0));
  for (std::size_t i = 1; i < way.size(); ++i) {
    EXPECT_NEAR(distance(way[i - 1], way[i]), 27, 3) << i;
    // The left half is x = 100 t³, y = 100 (3 t² - 2 t³).
    double t = std::cbrt(1 - std::abs(way[i].x / 100 - 1));
    // t comes from solving x for the left half; the absolute value folds the right half onto it.
    // At x = 50 or 150, t is about 0.794 and y about 89. At t = 0.3, x is only 2.7 while y is
    // already 21.6, so a small error in x would shift y a lot.
    if (t < 0.3) continue;  // too steep to tell y by x
    EXPECT_NEAR(way[i].y, 100 * t * t * (3 - 2 * t), 2) << i;
  }
}

TEST(StartAndEnd, AreReachedWithoutLeavingTheArea) {
  const double perimeter = 1080;
  // Distances along the ring from (0, 0): 30 lies on top of the left arm, 450 is 30 past the
  // corner (140, 0) at 420, and 780 is 100 past the corner (200, 200) at 680.
  const std::pair<double, Point> places[] = {{30, {30, 0}}, {450, {170, 0}}, {780, {100, 200}}};
  for (StitchKind kind : {StitchKind::Fill, StitchKind::Satin}) {
    for (auto [start_along, start] : places) {
      // Start and end may be the same place, which leaves the thread to come back to where it
      // began.
      for (auto [end_along, end] : places) {
        SCOPED_TRACE(testing::Message() << int(kind) << " from " << start_along << " to " << end_along);
        DesignObject object = area(kind, {letter_u});
        object.params.start = start_along / perimeter;
        object.params.end = end_along / perimeter;
        std::vector<StitchRun> runs = compile_design("", {object}, PlanSettings{}).blocks.at(0).runs;
        EXPECT_LT(distance(runs.front().points.front(), start), 5);
        EXPECT_LT(distance(runs.back().points.back(), end), 5);
        // Travel inside the object is held to the same rules as its rows: it goes round the gap of
        // the U, and no two needle points come closer than the shortest stitch allowed.
        for (const StitchRun& run : runs) {
          EXPECT_LT(farthest_outside(run.points, letter_u), 5);
          for (std::size_t i = 1; i < run.points.size(); ++i)
            EXPECT_GE(distance(run.points[i - 1], run.points[i]), PlanSettings{}.min_stitch) << i;
        }
      }
    }
  }
}

TEST(StartAndEnd, ThreadFollowsTheLine) {
  const Ring square = rectangle(0, 0, 400, 400);
  DesignObject run = area(StitchKind::Run, {square});
  // The same four corners as an open line have three sides and a length of 1200; closed, they have
  // 1600.
  DesignObject open = lines(StitchKind::Run, {square});
  DesignObject thrice = open;
  thrice.outline.lines[0].closed = true;
  thrice.params.repeats = 3;
  // Copied after thrice was closed and given three repeats, so it keeps both and differs only in
  // its kind.
  DesignObject satin = thrice;
  satin.params.kind = StitchKind::Satin;
  struct Case {
    const char* what;
    DesignObject object;
    double start, end;
    Point first, last;
    std::size_t notes;
  };
  const Case cases[] = {{"round and on", run, 0.4, 0.65, {400, 240}, {160, 400}, 0},
                        {"round three times and on", thrice, 0.4, 0.65, {400, 240}, {160, 400}, 0},
                        {"round and no further", satin, 0.4, 0.65, {400, 240}, {400, 240}, 1},
                        {"there and half way back", open, 0.2, 0.5, {0, 0}, {400, 200}, 1}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    DesignObject object = c.object;
    object.params.start = c.start;
    object.params.end = c.end;
    StitchedDesign design = compile_design("", {object}, PlanSettings{});
    ASSERT_EQ(design.blocks.at(0).runs.size(), 1U);
    const Polyline& points = design.blocks[0].runs[0].points;
    EXPECT_LT(distance(points.front(), c.first), 5);
    EXPECT_LT(distance(points.back(), c.last), 15);
    for (std::size_t i = 1; i < points.size(); ++i)
      EXPECT_LT(distance_to_ring((points[i - 1] + points[i]) / 2, square), 4) << i;
    EXPECT_EQ(design.notes.size(), c.notes);
  }
}

TEST(StartAndEnd, ACornerOfAWideColumnBesideItsLineIsNoMiss) {
  // The needle may first go down on the edge of the column, some way off the line on which the
  // start is measured. That distance comes from the width and must not be reported as a start that
  // was missed, wherever the column sits.
  for (double position : {0, 50, 100}) {
    DesignObject beside = lines(StitchKind::Satin, {{{0, 0}, {500, 0}}});
    beside.params.width = 14;
    beside.params.satin_position = position;
    beside.params.start = 0;
    EXPECT_TRUE(compile_design("", {beside}, PlanSettings{}).notes.empty()) << position;
  }
}

TEST(StartAndEnd, NoCrossIsSewnTwice) {
  DesignObject crosses = area(StitchKind::Cross, {letter_u});
  // Takes the object by reference, so the second call compiles it with the start and end set in
  // between.
  auto stitches = [&] { return compile_design("", {crosses}, PlanSettings{}).object_stitch_counts.at(0); };
  std::size_t plain = stitches();
  crosses.params.start = 0.3;
  crosses.params.end = 0.8;
  // An equal count shows that a new way in and out changes the order of the crosses without
  // repeating any on the way.
  EXPECT_EQ(stitches(), plain);
}

TEST(StartAndEnd, CrossesHaveTheSameHalfOnTopWhereverTheThreadComesFrom) {
  DesignObject crosses = area(StitchKind::Cross, {letter_u});
  // Ends at (205, 205), just outside the lower right corner of the U, to draw the entry there.
  DesignObject before = lines(StitchKind::Manual, {{{300, 300}, {205, 205}}});
  auto last_run = [](const std::vector<DesignObject>& objects) {
    return compile_design("", objects, PlanSettings{}).blocks.at(0).runs.back().points;
  };
  // Whole point lists are compared, because which half of a cross lies on top follows from the
  // order in which the two are sewn.
  EXPECT_EQ(last_run({before, crosses}), last_run({crosses}));
}

TEST(StartAndEnd, ALoopIsEnteredWhereTheThreadIs) {
  DesignObject loop = lines(StitchKind::Run, {rectangle(0, 0, 100, 100)});
  loop.outline.lines[0].closed = true;
  StitchedDesign design =
      compile_design("", {lines(StitchKind::Manual, {{{150, 150}, {104, 104}}}), loop}, PlanSettings{});
  ASSERT_EQ(design.blocks.at(0).runs.size(), 1U);
  const Polyline& points = design.blocks[0].runs[0].points;
  // The first two points belong to the line that ends at (104, 104), so the loop begins at index
  // 2, at its nearest corner and not at its first point (0, 0).
  EXPECT_EQ(points.at(2), (Point{100, 100}));
  EXPECT_EQ(points.back(), (Point{100, 100}));
  // Exactly once round, 4 times 100, back to the corner where it was entered.
  EXPECT_NEAR(polyline_length({points.begin() + 2, points.end()}), 400, 1e-6);
}

}  // namespace
}  // namespace purnel

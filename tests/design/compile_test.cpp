#include "design/compile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <limits>

#include "base/budget.h"
#include "base/parallel.h"
#include "design/drawing.h"
#include "document/document.h"
#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {
namespace {

const Polyline left = {{0, 0}, {30, 0}, {30, 40}};
const Polyline right = {{100, 0}, {100, 50}};

std::vector<std::size_t> runs_of_blocks(const StitchedDesign& design) {
  std::vector<std::size_t> counts;
  for (const ColorBlock& block : design.blocks) counts.push_back(block.runs.size());
  return counts;
}

TEST(Compile, HandPlacedStitchesAreSewnAsTheyStand) {
  StitchedDesign design = compile_design(
      "two", {lines(StitchKind::Manual, {left, right}), lines(StitchKind::Manual, {right}, blue)},
      PlanSettings{});
  ASSERT_EQ(runs_of_blocks(design), (std::vector<std::size_t>{2, 1}));
  EXPECT_EQ(design.name, "two");
  EXPECT_EQ(design.blocks[0].color, red);
  EXPECT_EQ(design.blocks[0].runs[0].points, left);
  EXPECT_FALSE(design.blocks[0].runs[0].trim_before);
  EXPECT_EQ(design.blocks[0].runs[1].points, right);
  EXPECT_TRUE(design.blocks[0].runs[1].trim_before);
  EXPECT_FALSE(design.blocks[1].runs[0].trim_before);
  EXPECT_EQ(design.object_stitch_counts, (std::vector<std::size_t>{5, 2}));
  EXPECT_EQ(design.block_objects, (std::vector<std::vector<std::size_t>>{{0}, {1}}));
  ASSERT_EQ(design.owners.size(), 2U);
  EXPECT_EQ(design.owners[0].at(1), (std::vector<RunOwner>{{.first_point = 0, .object = 0}}));
  EXPECT_EQ(design.owners[1].at(0), (std::vector<RunOwner>{{.first_point = 0, .object = 1}}));
}

TEST(Compile, AnObjectThatCannotBeSewnIsLeftOutWithANote) {
  double nowhere = std::numeric_limits<double>::quiet_NaN();
  DesignObject lost = lines(StitchKind::Manual, {{{0, 0}, {nowhere, 0}}}, blue);
  DesignObject far = area(StitchKind::Fill, {rectangle(0, 0, 1e9, 1e9)}, blue);
  StitchedDesign design = compile_design(
      "", {lines(StitchKind::Manual, {left}), lost, far, lines(StitchKind::Manual, {right})}, PlanSettings{});
  // They open no block either: the other two objects stay in one.
  EXPECT_EQ(runs_of_blocks(design), (std::vector<std::size_t>{2}));
  ASSERT_EQ(design.notes.size(), 2U);
  EXPECT_EQ(design.notes[0].object, 1U);
  EXPECT_EQ(design.notes[1].object, 2U);
  EXPECT_EQ(design.notes[1].text,
            "Couldn't work out this object's stitches (it reaches more than 10 m away); it's left out. "
            "Simplify its path, or try another stitch.");
}

TEST(Compile, SettingsThatReachTooFarLeaveAnObjectOut) {
  DesignObject pulled = area(StitchKind::Fill, {rectangle(0, 0, 50, 50)});
  pulled.params.pull = 1e7;
  DesignObject wide = lines(StitchKind::Satin, {left});
  wide.params.width = 1e300;
  StitchedDesign design = compile_design("", {pulled, wide}, {});
  ASSERT_EQ(design.notes.size(), 2U);
  for (const ObjectNote& note : design.notes) {
    EXPECT_NE(note.text.find("(it reaches more than 10 m away)"), std::string::npos);
  }
}

TEST(Compile, ADesignThatNoMachineCouldSewLeavesOutWhatIsTooMuch) {
  Shape square = {rectangle(-90000, -90000, 180000, 180000)};
  DesignObject stroke = lines(StitchKind::Satin, {{{-90000, 0}, {90000, 0}, {0, 90000}}}, blue);
  stroke.params.width = 1000;
  DesignObject dots = lines(StitchKind::Satin, std::vector<Polyline>(16, {{0, 0}, {0, 0}}), blue);
  dots.params.width = 3000;
  for (LinePath& line : dots.outline.lines) line.dot = LineDot{{1, 0}};
  for (const DesignObject& huge :
       {area(StitchKind::Fill, square, blue), area(StitchKind::Satin, square, blue),
        area(StitchKind::Meander, square, blue), stroke, dots}) {
    StitchedDesign design = compile_design("", {huge, area(StitchKind::Fill, {rectangle(0, 0, 50, 50)})}, {});
    EXPECT_EQ(design.object_stitch_counts.at(0), 0U);
    EXPECT_GT(design.object_stitch_counts.at(1), 0U);
    ASSERT_EQ(design.notes.size(), 1U);
    EXPECT_NE(design.notes[0].text.find("(it would have millions of stitches)"), std::string::npos);
  }
}

TEST(Compile, SkippedAndHiddenObjectsKeepTheirPlaceButAreNotSewn) {
  DesignObject hidden = lines(StitchKind::Manual, {right}, blue);
  hidden.params.hide = true;
  StitchedDesign design =
      compile_design("",
                     {lines(StitchKind::Manual, {left}), hidden, lines(StitchKind::Skip, {right}),
                      lines(StitchKind::Manual, {right})},
                     PlanSettings{});
  EXPECT_EQ(runs_of_blocks(design), (std::vector<std::size_t>{2}));
  EXPECT_EQ(design.order, (std::vector<std::size_t>{0, 1, 2, 3}));
  EXPECT_EQ(design.object_stitch_counts, (std::vector<std::size_t>{3, 0, 0, 2}));
  EXPECT_TRUE(design.notes.empty());
}

TEST(Compile, AStopPartsTwoBlocksOfOneColourOnce) {
  DesignObject stops = lines(StitchKind::Manual, {left});
  stops.params.stop = true;
  DesignObject nothing = lines(StitchKind::Manual, {}, blue);
  StitchedDesign design =
      compile_design("", {stops, nothing, lines(StitchKind::Manual, {left, right})}, PlanSettings{});
  EXPECT_EQ(runs_of_blocks(design), (std::vector<std::size_t>{1, 2}));
}

TEST(Compile, AnEditedPathReplacesTheObjectsOwnStitches) {
  auto path = std::make_shared<EditedPath>();
  path->rings = {left, right};
  path->stops = {0, 1};
  DesignObject object = area(StitchKind::Fill, {rectangle(0, 0, 100, 100)});
  object.edited = path;
  object.origin = {10, -5};
  StitchedDesign design = compile_design("", {object}, PlanSettings{});
  EXPECT_EQ(runs_of_blocks(design), (std::vector<std::size_t>{1, 1}));
  EXPECT_EQ(design.blocks.at(0).runs.at(0).points, (Polyline{{10, -5}, {40, -5}, {40, 35}}));
  EXPECT_TRUE(design.marked_ranges.empty());
}

TEST(Compile, TheNumberOfThreadsChangesNothing) {
  std::vector<DesignObject> objects;
  for (int i = 0; i < 40; ++i) {
    StitchKind kind = i % 3 == 0 ? StitchKind::Ripple : i % 3 == 1 ? StitchKind::Fill : StitchKind::Satin;
    objects.push_back(area(kind, {rectangle(60 * i, 0, 50, 400 - 10 * i)}, i % 4 == 0 ? red : blue));
  }
  auto compile = [&](std::size_t threads) {
    ThreadLimit limit(threads);
    StitchedDesign design = compile_design("", objects, PlanSettings{});
    std::vector<Polyline> runs;
    for (const ColorBlock& block : design.blocks) {
      for (const StitchRun& run : block.runs) runs.push_back(run.points);
    }
    std::vector<std::string> notes;
    for (const ObjectNote& note : design.notes) notes.push_back(std::to_string(note.object) + note.text);
    return std::pair{runs, notes};
  };
  EXPECT_EQ(compile(1), compile(8));
}

TEST(Compile, ASmallClosedStrokeIsSewn) {
  DesignObject stroke =
      lines(StitchKind::Satin, {{{464, 477}, {482, 468}, {526, 470}, {505, 496}, {526, 503}}});
  stroke.outline.lines[0].closed = true;
  stroke.outline.width = 30;
  EXPECT_GT(compile_design("", {stroke}, {}).object_stitch_counts.at(0), 150U);
}

/// Where the needle goes in for a path with a pen that is 5 mm wide.
Polyline needle_points(const std::string& path) {
  Document document = document_from_svg(
      "<svg width='100mm' height='100mm' viewBox='0 0 100 100' fill='none' stroke='red' stroke-width='5' "
      "style='stroke-linecap:round;stroke-linejoin:round'><path " +
          path + "/></svg>",
      "");
  Polyline points;
  for (const ColorBlock& block : compile_design("", document.objects, {}).blocks)
    for (const StitchRun& run : block.runs) std::ranges::copy(run.points, std::back_inserter(points));
  return points;
}

/// Along x, and at 45 degrees.
Point size_across_and_aslant(const Polyline& points) {
  Polyline seen;
  for (Point point : points) seen.push_back({point.x, dot(point, unit({1, 1}))});
  return box_size(box_around(seen));
}

TEST(Compile, ALineOfAlmostNoLengthWithCapsIsADot) {
  struct Case {
    std::string path;
    double across, aslant;  // how large it is sewn along x, and at 45°
  };
  const Case cases[] = {{"d='M50 50h.01'", 50, 50},
                        {"d='M50 50h0'", 50, 50},
                        {"d='M50 50z'", 50, 50},
                        {"d='M50 50h.01v.01H50z'", 50, 50},
                        {"d='M50 50h.01' id='run'", 50, 50},
                        {"d='M20 20v.01' transform='scale(.5)'", 25, 25},
                        {"d='M50 50v.01m10 0v.01'", 150, 121},                                 // no rails
                        {"d='M50 50h1m0 0h1m0 0h1m0 0h1m0 0h1m0 0h1m0 0h1m0 0h1'", 130, 107},  // one stroke
                        {"d='M50 50h.01' stroke-linecap='square'", 50, 71},
                        {"d='M50 0h0' stroke-linecap='square' transform='rotate(45)'", 71, 50},
                        {"d='M50 50h.01' stroke-linecap='butt'", 0, 35},
                        {"d='M50 50h2'", 70, 64}};
  for (const Case& each : cases) {
    Point size = size_across_and_aslant(needle_points(each.path));
    EXPECT_NEAR(size.x, each.across, 5) << each.path;
    EXPECT_NEAR(size.y, each.aslant, 5) << each.path;
  }
}

TEST(Compile, ASmallRingIsADotWhereThePenLeavesNoHole) {
  struct Case {
    std::string path;
    double across, aslant;
  };
  const Case cases[] = {
      {"d='M49 50a1 1 0 0 1 2 0a1 1 0 0 1-2 0z'", 70, 70},
      {"d='M47.5 50a2.5 2.5 0 0 1 5 0a2.5 2.5 0 0 1-5 0'", 100, 100},  // not closed
      {"d='M49 49h2v2h-2z'", 70, 78},
      {"d='M49 49h2v2h-2z' transform='rotate(45 50 50)'", 78, 70},
      {"d='M49 49h2v2h-2z' stroke-linejoin='miter'", 70, 99},
      {"d='M49 49h2v2h-2z' stroke-linejoin='miter' transform='rotate(45 50 50)'", 99, 70},
      {"d='M50 49l1 1.73h-2z' stroke-linejoin='miter'", 107, 103},
      {"d='M49 50a1 1 0 0 1 2 0a1 1 0 0 1-2 0z' stroke-linejoin='miter'", 70, 70},
      {"d='M47 49h6v2h-6z'", 110, 107},
      {"d='M49 47h2v6h-2z'", 70, 107},
  };
  for (const Case& each : cases) {
    Polyline points = needle_points(each.path);
    Point size = size_across_and_aslant(points);
    EXPECT_NEAR(size.x, each.across, 5) << each.path;
    EXPECT_NEAR(size.y, each.aslant, 5) << each.path;
    // Round and round it would take more thread.
    double area = size.x * size.y / 100;
    EXPECT_LT(polyline_length(points) / 10, 8 * area) << each.path;
  }
  auto from_middle = [](Point point) { return length(point); };
  Polyline ring = needle_points("d='M46 50a4 4 0 0 1 8 0a4 4 0 0 1-8 0z'");
  EXPECT_GT(length(std::ranges::min(ring, {}, from_middle)), 10);
}

TEST(Compile, ASharpCornerDoesNotMakeABorderWide) {
  DesignObject border = area(StitchKind::Satin, {{{200, 400}, {600, 290}, {600, 510}}});
  border.params.border = true;
  border.params.width = 3;
  DesignObject stroke = lines(StitchKind::Satin, border.outline.rings);
  stroke.outline.lines[0].closed = true;
  stroke.outline.width = 30;
  EXPECT_EQ(compile_design("", {border}, {}).object_stitch_counts,
            compile_design("", {stroke}, {}).object_stitch_counts);
}

TEST(Compile, ThreadIsCutRatherThanLedAcrossTheArmsOfASpiral) {
  DesignObject star = area(StitchKind::Contour, {{{500, 80},
                                                  {610, 380},
                                                  {920, 380},
                                                  {670, 570},
                                                  {760, 880},
                                                  {500, 700},
                                                  {240, 880},
                                                  {330, 570},
                                                  {80, 380},
                                                  {390, 380}}});
  star.params.spiral = true;
  EXPECT_EQ(compile_design("", {star}, {}).blocks.at(0).runs.size(), 5U);  // one for each arm
}

/// Few stitches, but every way from one line to the next is searched on a large grid.
std::vector<DesignObject> hard_to_join() {
  std::vector<DesignObject> objects;
  for (double x = 0; x < 1500; x += 30) {
    objects.push_back(lines(StitchKind::Run,
                            {{{x, 0}, {x, 40}}, {{x, 100}, {x, 140}}, {{x - 1500, 1500}, {x - 1500, 1540}}}));
  }
  objects.push_back(area(StitchKind::Fill, {rectangle(-20, -20, 1600, 200)}, blue));
  return objects;
}

TEST(Compile, JoiningThatTakesTooMuchGoesOnWithoutTravelFromTheSameObjectWithAnyThreads) {
  std::vector<DesignObject> objects = hard_to_join();
  auto compiled = [&](std::size_t threads) {
    ThreadLimit limit(threads);
    Budget budget(6e6, "too much");
    return compile_design("", objects, {});
  };
  StitchedDesign one = compiled(1), many = compiled(8);
  ASSERT_EQ(one.notes.size(), 1U);
  EXPECT_TRUE(one.notes[0].text.starts_with("Hiding the thread takes too much work"));
  EXPECT_GT(one.notes[0].object, 0U);
  EXPECT_EQ(std::ranges::count(one.object_stitch_counts, 0U), 0);
  ASSERT_EQ(many.notes.size(), 1U);
  EXPECT_EQ(many.notes[0].object, one.notes[0].object);
  EXPECT_EQ(many.object_stitch_counts, one.object_stitch_counts);
}

TEST(Compile, JoiningGetsWhatOrderingHasLeft) {
  std::vector<DesignObject> objects = hard_to_join();
  for (int i = 0; i < 30; ++i) objects.push_back(hard_to_compare(3000 + 50 * (i % 2)));
  auto first_in_haste = [&](bool ordered) {
    PlanSettings settings;
    settings.layering = settings.order_runs = ordered;
    Budget budget(6e6, "too much");
    StitchedDesign design = compile_design("", objects, settings);
    return std::ranges::find(design.order, design.notes.at(ordered ? 1 : 0).object) - design.order.begin();
  };
  EXPECT_LT(first_in_haste(true), first_in_haste(false));
}

TEST(Compile, AnObjectThatTakesTooMuchToJoinEvenInHasteIsLeftOut) {
  // Each of its 8,000 crosses is a piece, which is chosen from all others.
  std::vector<Ring> cells;
  for (double x = 0; x < 2000; x += 20) {
    for (double y = 0; y < 1600; y += 20) cells.push_back(rectangle(x, y, 10, 10));
  }
  DesignObject apart = area(StitchKind::Cross, cells);
  apart.params.cell = 1;
  Budget budget(45e6, "too much");
  StitchedDesign design = compile_design("", {apart, lines(StitchKind::Run, {left})}, {});
  EXPECT_EQ(design.object_stitch_counts[0], 0U);
  EXPECT_GT(design.object_stitch_counts[1], 0U);
  EXPECT_TRUE(design.notes.at(1).text.starts_with("Couldn't work out"));
}

TEST(Compile, ThinLinesThatTakeTooMuchToFindAreSewnInRows) {
  // Where a line runs aslant, all of the box around it is searched.
  std::vector<DesignObject> squares;
  for (double x = 0; x < 1500; x += 300) {
    squares.push_back(area(StitchKind::Fill, {{{x, 0},
                                               {x + 200, 0},
                                               {x + 200, 196},
                                               {x + 3000, 2996},
                                               {x + 3000, 3000},
                                               {x + 200, 200},
                                               {x, 200}}}));
    squares.back().unasked_kind = StitchKind::Fill;
  }
  Budget budget(20e6, "too much");
  StitchedDesign design = compile_design("", squares, {});
  EXPECT_EQ(std::ranges::count(design.object_stitch_counts, 0U), 0);
}

}  // namespace
}  // namespace purnel

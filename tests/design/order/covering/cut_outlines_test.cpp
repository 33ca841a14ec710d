/*
 * Checks what is cut from objects that later ones cover, and which objects are left out whole.
 * Some tests ask cut_outlines for the remaining outlines and measure them; others run
 * compile_design and read the stitch counts and covered flags, which have one entry per object.
 * The lists go from the bottom up, so the first object is the one that gets covered. Coordinates
 * are in 0.1 mm, and 5 units stay under a cover's edge, which the expected areas include. A Budget
 * or ThreadLimit applies to what runs while it exists.
 */
#include "design/order/covering/cut_outlines.h"

#include <gtest/gtest.h>

#include <functional>
#include <numeric>
#include <random>

#include "base/budget.h"
#include "base/parallel.h"
#include "design/compile.h"
#include "design/drawing.h"
#include "geom/angles.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/winding.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

DesignObject fill(double x, double y, double width, double height, Rgb thread = blue) {
  return area(StitchKind::Fill, {rectangle(x, y, width, height)}, thread);
}

std::vector<CutOutline> cuts_of(const std::vector<DesignObject>& objects) {
  std::vector<std::size_t> order(objects.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  return cut_outlines(objects, order, std::vector<bool>(objects.size()), {});
}

Shape left_of_first(const std::vector<DesignObject>& objects) {
  // Throws if the first object has no cut outline, so a test that uses this also asserts that
  // something was cut.
  return cuts_of(objects)[0].left.value().rings;
}

Ring circle(Point centre, double radius) {
  Ring ring;
  for (double angle = 0; angle < 360; angle += 6)
    ring.push_back(centre + radius * Point{std::cos(radians(angle)), std::sin(radians(angle))});
  return ring;
}

TEST(CutOutlines, HalfAMillimetreStaysUnderTheEdgeOfWhatCovers) {
  // The cover begins at x = 20; with 5 more beneath its edge, a strip of 25 by 100 remains.
  EXPECT_NEAR(shape_area(left_of_first({fill(0, 0, 100, 100), fill(20, -50, 100, 200)})), 25 * 100, 0.1);
  // Twenty stripes cover as one shape does.
  std::vector objects{fill(0, 0, 300, 100)};
  // Together the stripes cover x from 50 to 250, which leaves 55 at either end. A margin under
  // each stripe would leave more.
  for (int i = 0; i < 20; ++i) objects.push_back(fill(50 + 10 * i, -50, 10, 200));
  EXPECT_NEAR(shape_area(left_of_first(objects)), 2 * 55 * 100, 0.1);
}

TEST(CutOutlines, NothingStaysUnderAnEdgeThatIsTheCoversOwn) {
  // But for the margin at its left.
  EXPECT_NEAR(shape_area(left_of_first({fill(0, 0, 900, 100), fill(100, 0, 800, 100, red)})), 105 * 100, 60);

  // Of a blend each step shows by a hair. What it gives up of that the next one covers.
  std::vector<DesignObject> blend{fill(0, 0, 600, 400)};
  // Each circle is 1.8 smaller than the last and 0.9 further left, so the lower one shows by 0.9
  // at its left and 2.7 at its right, both less than the margin of 5.
  for (int i = 0; i < 16; ++i) {
    const Rgb step{static_cast<std::uint8_t>(15 * i), 0, 255};
    blend.push_back(area(StitchKind::Fill, {circle({300 - 0.9 * i, 200}, 150 - 1.8 * i)}, step));
  }
  const std::vector<CutOutline> cuts = cuts_of(blend);
  // Gathers what is sewn in the end: the top circle and what remains of the others. Taken away
  // from the background's outline, this must leave less than one square unit bare.
  Shape sewn = blend.back().outline.rings;
  for (const CutOutline& cut : cuts)
    if (cut.left) sewn.insert(sewn.end(), cut.left->rings.begin(), cut.left->rings.end());
  EXPECT_LT(shape_area(subtract_shapes(blend[0].outline.rings, FillRule::NonZero, sewn)), 1);
}

/// As a drawing has it, with no word on how it is to be sewn.
DesignObject drawn_line(Polyline points, double width) {
  StitchKind kind = width < 10 ? StitchKind::Run : StitchKind::Satin;
  DesignObject line = lines(kind, {std::move(points)});
  // Marks the kind as nobody's wish. A line whose stitch was asked for is sewn even where it is
  // covered, as the case with named shows.
  line.unasked_kind = kind;
  line.outline.width = width;
  return line;
}

TEST(CutOutlines, WhatNobodySeesIsNotSewn) {
  const Polyline way = {{20, 20}, {80, 150}, {180, 100}}, longer_way = {{20, 20}, {80, 150}, {190, 100}};
  const DesignObject sheet = fill(0, 0, 200, 200);
  DesignObject hairline = drawn_line(sheet.outline.rings[0], 0.1);
  hairline.has_fill = true;
  auto with = [](DesignObject object, const char* settings) {
    object.params = merge_params(object.params, parse_params(settings));
    return object;
  };
  DesignObject named = drawn_line(way, 5);
  named.unasked_kind.reset();
  DesignObject clipped = drawn_line(way, 20);
  clipped.outline.clipped = {rectangle(0, 0, 200, 100)};
  struct Case {
    const char* what;
    DesignObject under, over;
    bool is_sewn;
  };
  // A fill at -0.8 shows by 0.08 mm and goes; one at -1.5 shows by 0.15 mm and stays. The line to
  // (210, 100) comes out 10 beyond the sheet. The clipped line ends at y = 100, while the one
  // under it goes on to 150.
  const Case cases[] = {
      {"an equal fill", sheet, sheet, false},
      {"an equal fill that is narrow", fill(0, 0, 20, 200), fill(0, 0, 20, 200), false},
      {"a fill that shows by less than 0.1 mm", fill(-0.8, 0, 200, 200), sheet, false},
      {"a fill that shows by more", fill(-1.5, 0, 200, 200), sheet, true},
      {"a fill after which the machine stops", with(sheet, "stop=1"), sheet, true},
      {"a running line", drawn_line(way, 5), sheet, false},
      {"a satin line", drawn_line(way, 20), sheet, false},
      {"a line that comes out", drawn_line({{20, 20}, {210, 100}}, 5), sheet, true},
      {"a line whose stitch was asked for", named, sheet, true},
      {"a line that stays in its place", with(drawn_line(way, 5), "keep=1"), sheet, true},
      {"a line under crosses", drawn_line(way, 5), with(sheet, "cross"), true},
      {"a running line under an equal one", drawn_line(way, 5), drawn_line(way, 5), false},
      {"a satin line under an equal one", drawn_line(way, 20), drawn_line(way, 20), false},
      {"a line under an equal one that is clipped", drawn_line(way, 20), clipped, true},
      {"equal lines that are clipped alike", clipped, clipped, false},
      {"a line under a thinner one", drawn_line(way, 20), drawn_line(way, 12), true},
      {"a line under one that goes on", drawn_line(way, 5), drawn_line(longer_way, 5), true},
      {"a hairline round a fill", hairline, sheet, false},
      {"a hairline round a fill that may stay bare", hairline, fill(0, 0, 9, 200), true},
      {"a hairline alone", drawn_line(way, 0.1), fill(300, 0, 50, 50), true},
  };
  for (const Case& c : cases) {
    StitchedDesign design = compile_design("", {c.under, c.over}, {});
    EXPECT_EQ(design.object_stitch_counts[0] > 0, c.is_sewn) << c.what;
    EXPECT_EQ(design.covered[0], !c.is_sewn) << c.what;
    EXPECT_GT(design.object_stitch_counts[1], 0U) << c.what;
  }
  // Of a white shape on white cloth the hairline is all that one sees.
  DesignObject white = sheet;
  white.thread_rgb = {255, 255, 255};
  for (double x : {-10, 100}) {
    // At -10 the blue fill lies behind the whole white sheet, which stands out against it without
    // the hairline. At 100 it lies behind the right half, and the left half borders on cloth.
    StitchedDesign design = compile_design("", {fill(x, -10, 220, 220), white, hairline}, {});
    EXPECT_EQ(design.object_stitch_counts[2] > 0, x == 100);
  }
  // A cartoon's contour stays where its colour is sewn in any case.
  for (double x : {100, 300}) {
    // At 100 the short line runs on the sheet, and the hairline stays; at 300 it lies beside the
    // sheet, and the hairline goes.
    StitchedDesign design = compile_design("", {hairline, sheet, drawn_line({{x, 50}, {x, 99}}, 5)}, {});
    EXPECT_EQ(design.object_stitch_counts[0] > 0, x == 100);
  }

  PlanSettings in_full;
  in_full.remove_overlaps = false;
  for (const Case& c : cases)
    EXPECT_GT(compile_design("", {c.under, c.over}, in_full).object_stitch_counts[0], 0U) << c.what;
}

TEST(CutOutlines, LinesThatFillTheCracksBetweenShapesAreNotSewn) {
  // The line straddles the seam at x = 100, so either fill hides just half of it; it takes both to
  // cover it.
  std::vector objects{drawn_line({{100, 0}, {100, 200}}, 4), fill(0, 0, 100, 200), fill(100, 0, 100, 200)};
  EXPECT_TRUE(compile_design("", objects, {}).covered[0]);
  objects.push_back(drawn_line({{50, 100}, {150, 100}}, 4));  // with which it would share a thread
  StitchedDesign design = compile_design("", objects, {});
  EXPECT_TRUE(design.covered[0]);
  EXPECT_EQ(design.blocks.size(), 2U);
  EXPECT_TRUE(design.notes.empty());
}

TEST(CutOutlines, LinesThatTakeLongToTellApartAreAllSewn) {
  std::vector<DesignObject> fan;
  for (int ray = 0; ray < 100; ++ray) {
    Polyline points;
    // The rays share their first 500 points and differ in the last, so telling two of them apart
    // means going through to the end.
    for (int i = 0; i < 500; ++i) points.push_back({0.1 * i, 0});
    points.push_back({100, 5.0 * ray});
    fan.push_back(drawn_line(std::move(points), 5));
  }
  fan.push_back(fan.front());
  EXPECT_TRUE(compile_design("", fan, {}).covered[0]);
  // Counts from here on; the call above had time to find the first line's equal at the end of the
  // list. With this budget the comparison is given up and the line is sewn.
  Budget budget(6e6, "too much");
  EXPECT_FALSE(compile_design("", fan, {}).covered[0]);
}

TEST(CutOutlines, NarrowLinesCutNoTrenches) {
  for (double width : {25, 35}) {
    std::vector objects{fill(0, 0, 300, 300), fill(-50, 100, 400, width)};
    std::vector<CutOutline> cuts = cut_outlines(objects, std::vector<std::size_t>{0, 1}, {false, false}, {});
    // With 5 kept under either edge, a cover of 25 would cut a trench of 15, and nothing is cut;
    // one of 35 cuts 25.
    EXPECT_EQ(cuts[0].left.has_value(), width == 35);
  }
}

TEST(CutOutlines, StripesTooThinToBeSewnHideNothing) {
  std::vector objects{fill(0, 0, 300, 100), fill(200, -50, 200, 200)};
  // Stripes of 0.2 mm from x = 20 to 140. If they hid anything, less would remain than the 205
  // that the wide cover leaves.
  for (int i = 0; i < 60; ++i) objects.push_back(fill(20 + 2 * i, -50, 2, 200));
  EXPECT_NEAR(shape_area(left_of_first(objects)), 205 * 100, 0.1);
}

TEST(CutOutlines, SliversGoAndDrawnSpecksStay) {
  DesignObject under = area(StitchKind::Fill, {rectangle(0, 0, 100, 20), rectangle(200, 0, 10, 10)});
  // The cover ends at x = 98 and the cut 5 before that, at 93. The 7 units that remain of the bar
  // go as a sliver, while the speck of 10 by 10 was drawn that small and stays.
  Shape left = left_of_first({under, fill(-50, -50, 145 + 3, 100)});
  ASSERT_EQ(left.size(), 1U);
  EXPECT_EQ(box_around(left), (Box{{200, 0}, {210, 10}}));
}

TEST(CutOutlines, ASpeckOfWhichAQuarterShowsIsSewnWhole) {
  DesignObject pupil = area(StitchKind::Fill, {circle({0, 0}, 6.9)});
  // With the lid's edge at 0 half of the pupil shows, at 2 about a third, and at 4 about 15%,
  // which is less than the quarter it needs.
  for (auto [lid_edge, is_sewn] : {std::pair{0, true}, {2, true}, {4, false}}) {
    StitchedDesign design = compile_design("", {pupil, fill(-50, lid_edge - 50, 100, 50)}, {});
    EXPECT_EQ(design.object_stitch_counts[0] > 0, is_sewn) << lid_edge;
    EXPECT_EQ(design.covered[0], !is_sewn) << lid_edge;
  }
}

TEST(CutOutlines, ALineThatCrossesItselfHidesNothingInsideItsLoops) {
  DesignObject bow = lines(StitchKind::Satin, {{{200, 300}, {800, 700}, {800, 300}, {200, 700}}}, blue);
  bow.outline.width = 40;
  bow.outline.lines[0].closed = true;
  Shape left = left_of_first({fill(0, 0, 1000, 1000), bow});
  // The line crosses itself at (500, 500) and covers that point. The points at 320 and 680 lie
  // inside its two loops, where the ground must be kept.
  for (double x : {320, 500, 680}) {
    EXPECT_EQ(shape_contains(left, FillRule::EvenOdd, {x, 500}), x != 500) << x;
  }
}

TEST(CutOutlines, WhatFailsOnceItIsCutIsSewnInFull) {
  DesignObject disc = area(StitchKind::Contour, {circle({0, 0}, 500)});
  DesignObject dots = area(StitchKind::Fill, {}, blue);
  for (double x = -300; x <= 300; x += 50) {
    for (double y = -50; y <= 50; y += 50) dots.outline.rings.push_back(circle({x, y}, 20));
  }
  std::size_t in_full = compile_design("", {disc}, {}).object_stitch_counts[0];
  Budget budget(6e6, "too much");
  // The dots would cut 39 holes into the disc, and contours round them take more steps than the
  // budget has. The disc is then sewn from its uncut outline, so its count equals the one taken
  // before without dots or budget.
  StitchedDesign design = compile_design("", {disc, dots}, {});
  ASSERT_EQ(design.notes.size(), 1U);
  EXPECT_TRUE(design.notes[0].text.ends_with("it's sewn in full under them.")) << design.notes[0].text;
  EXPECT_EQ(design.object_stitch_counts[0], in_full);
}

TEST(CutOutlines, APileIsCutAsFarAsTheBudgetGoesWithAnyThreads) {
  std::mt19937 random(1);
  // The standard fixes the numbers mt19937 gives for a seed, but not what its distributions make
  // of them. Taking the remainder keeps the pile the same with every library.
  auto up_to = [&](unsigned most) { return static_cast<double>(random() % most); };
  std::vector<DesignObject> pile;
  for (int i = 0; i < 600; ++i) {
    Point centre{up_to(600), up_to(600)};
    pile.push_back(area(StitchKind::Fill, {circle(centre, 25 + up_to(50))}));
  }
  auto compiled = [&](double steps, std::size_t threads) {
    ThreadLimit limit(threads);
    Budget budget(steps, "too much");
    PlanSettings settings;
    settings.order_runs = false;
    settings.travel_limit = 0;
    return compile_design("", pile, settings);
  };
  StitchedDesign whole = compiled(Budget::least_steps, 8);
  EXPECT_TRUE(whole.notes.empty());
  EXPECT_GT(std::ranges::count(whole.covered, true), 350);

  StitchedDesign one = compiled(7e7, 1), many = compiled(7e7, 8);
  ASSERT_EQ(one.notes.size(), 1U);
  EXPECT_TRUE(one.notes[0].text.starts_with("Cutting back what is covered takes too much work"));
  EXPECT_TRUE(one.covered[0]);
  // The note names the object where cutting stopped; from there on each object has stitches.
  EXPECT_EQ(std::ranges::count(std::span(one.object_stitch_counts).subspan(one.notes[0].object), 0U), 0);
  // The budget must run out at the same object however the work is spread, or a design would
  // depend on the number of threads.
  EXPECT_EQ(many.object_stitch_counts, one.object_stitch_counts);
}

TEST(CutOutlines, OnlyWhatReallyHidesAFillTakesItAway) {
  using Change = std::function<void(DesignObject&, DesignObject&, PlanSettings&)>;
  auto is_sewn = [](const Change& change) {
    std::vector objects{fill(20, 20, 30, 30, red), fill(0, 0, 70, 200)};
    PlanSettings settings;
    // Changes a red fill that a blue one hides, so each case below states just what differs from
    // that.
    change(objects[0], objects[1], settings);
    StitchedDesign design = compile_design("", objects, settings);
    EXPECT_NE(design.covered[0], design.object_stitch_counts[0] > 0);
    return design.object_stitch_counts[0] > 0;
  };
  EXPECT_FALSE(is_sewn([](auto&, auto&, auto&) {}));
  EXPECT_TRUE(is_sewn([](auto&, auto&, auto& settings) { settings.remove_overlaps = false; }));
  EXPECT_TRUE(is_sewn([](auto& under, auto&, auto&) { under.params.kind = StitchKind::Satin; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.hide = true; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.pull = 1e7; }));
  EXPECT_TRUE(is_sewn([](auto& under, auto&, auto&) { under = sewn_by_hand(under, {{20, 20}, {40, 20}}); }));
}

TEST(CutOutlines, WhatIsDenseCutsAndHidesThreadAndNothingElseDoes) {
  auto check = [](const DesignObject& over, const FabricPreset& fabric, bool is_dense) {
    PlanSettings settings;
    settings.fabric = fabric;
    // The two dashes are one object with a gap of 110 between them. A connection of object 1 means
    // that thread crosses this gap, which is expected beneath a dense cover and not beneath an
    // open one.
    DesignObject dashes = lines(StitchKind::Run, {{{35, 70}, {35, 90}}, {{35, 200}, {35, 220}}});
    StitchedDesign design = compile_design("", {fill(20, 20, 30, 30, {}), dashes, over}, settings);
    EXPECT_EQ(design.covered[0], is_dense);
    auto is_of_dashes = [](const Connection& connection) { return connection.object == 1; };
    EXPECT_EQ(std::ranges::any_of(design.connections, is_of_dashes), is_dense);
  };
  const Ring bar = rectangle(0, 0, 70, 300), band = rectangle(-10, 0, 100, 600),
             sheet = rectangle(-100, 0, 400, 400);
  struct Case {
    const char* settings;
    const Ring& shape;
    bool is_dense;
  };
  // Kind and spacing decide together: a zig-zag counts as dense at 0.3 but not at 0.5, and a satin
  // of s=2 is open on the narrow bar as on the wide sheet.
  for (const Case& c : {Case{"fill", bar, true},
                        {"contour", bar, true},
                        {"applique", bar, true},
                        {"satin", bar, true},
                        {"satin", band, true},
                        {"satin", sheet, true},
                        {"s=1", bar, true},
                        {"satin_style=zigzag_s=0.3", bar, true},
                        {"s=3_u=0", bar, false},
                        {"fade=50", bar, false},
                        {"contour_s=3", bar, false},
                        {"applique_step=cover", bar, false},
                        {"satin_s=2", bar, false},
                        {"satin_s=2", sheet, false},
                        {"satin_style=zigzag_s=0.5", bar, false}}) {
    DesignObject over = area(StitchKind::Fill, {c.shape}, blue);
    over.params = parse_params(c.settings);
    for (const FabricPreset& fabric : fabric_presets()) {
      SCOPED_TRACE(std::string(c.settings) + " on " + std::string(fabric.id));
      check(over, fabric, c.is_dense);
    }
  }
  // Stitches set by hand along the bar's edge leave its inside bare, though the outline is still
  // that of a fill.
  check(sewn_by_hand(area(StitchKind::Fill, {bar}, blue), bar), fabric_presets().front(), false);
}

}  // namespace
}  // namespace purnel

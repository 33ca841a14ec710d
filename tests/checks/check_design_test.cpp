#include "checks/check_design.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/budget.h"
#include "base/parallel.h"
#include "checks/stitches/stitch_checks.h"
#include "design/compile.h"
#include "design/drawing.h"

namespace purnel {
namespace {

StitchedDesign one_run(Polyline points) {
  StitchedDesign design;
  design.blocks.push_back({.runs = {{.points = std::move(points)}}, .color = {}});
  design.owners = {{{{.first_point = 0, .object = 0}}}};
  return design;
}

std::vector<std::string> texts(const std::vector<Finding>& findings) {
  std::vector<std::string> result;
  for (const Finding& finding : findings) {
    result.push_back(std::string(severity_name(finding.severity)) + ": " + finding.message);
  }
  return result;
}

using Texts = std::vector<std::string>;

TEST(CheckDesign, HoopFit) {
  struct Case {
    HoopSize hoop;
    Box design;
    Texts findings;
  };
  const std::string smaller = "make it smaller, or use a bigger hoop.";
  const std::string turn = "turn it a quarter turn, which leaves that.";
  const std::string close = "note: Close to the hoop's edge: 2.0 mm away; leave 3 mm for the presser foot: ";
  const std::vector<Case> cases = {
      {{100, 100},
       {{-600, -200}, {600, 200}},
       {"error: Design is 120.0 × 40.0 mm; the hoop sews 100 × 100 mm. Name a larger hoop, or scale "
        "the design down."}},
      {{130, 180},
       {{-750, -500}, {750, 500}},
       {"error: Design is 150.0 × 100.0 mm; the hoop sews 130 × 180 mm. Turned a quarter turn, it fits."}},
      {{100, 100},
       {{-200, -400}, {600, 400}},
       {"warning: Design fits the hoop but isn't centered in it. Name a larger hoop, or change the X,Y of "
        "--place."}},
      {{100, 100}, {{-480, -200}, {480, 200}}, {close + smaller}},
      {{100, 200}, {{-480, -200}, {480, 200}}, {close + turn}},
      {{100, 100}, {{-480, -200}, {320, 200}}, {close + "change the X,Y of --place."}},
      {{100, 100}, {{-470, -470}, {470.0001, 470}}, {}},
      {{100, 100},
       {{-500, -500}, {500.0001, 500}},
       {"note: Close to the hoop's edge: 0.0 mm away; leave 3 mm for the presser foot: " + smaller}},
  };
  PlanSettings plan;
  plan.limits.longest_stitch = 1000;
  plan.limits.shortest_piece = 0;
  for (const Case& c : cases) {
    auto [low, high] = c.design;
    Polyline around = {low, {high.x, low.y}, high, {low.x, high.y}, low};
    EXPECT_EQ(texts(check_design({}, one_run(around), plan, c.hoop, {})), c.findings);
  }
  EXPECT_TRUE(check_design({}, {}, plan, HoopSize{}, {}).empty());
}

TEST(CheckDesign, TheCompilersNotesComeWithTheirObjectsAndWorstFirst) {
  std::vector<DesignObject> objects(4);
  objects[0].params.kind = objects[1].params.kind = StitchKind::Run;
  objects[2].params.kind = StitchKind::Skip;
  objects[3].params.hide = true;
  StitchedDesign design;
  design.notes = {{1, "Filled instead."},
                  {2, "Left out.", Outcome::LeftOut},
                  {3, "Left out.", Outcome::LeftOut},
                  {0, "Left out.", Outcome::LeftOut},
                  {9, "?"}};
  std::vector<Finding> findings = check_design(objects, design, {}, std::nullopt, {});
  EXPECT_EQ(texts(findings), (Texts{"warning: Left out.", "note: Filled instead."}));
  EXPECT_EQ(findings.at(1).object, 1U);
}

TEST(CheckDesign, AnObjectThatIsLeftOutIsAWarning) {
  DesignObject photo = area(StitchKind::Photo, {rectangle(0, 0, 200, 200)});
  photo.photo =
      PhotoPicture{"cut short", std::make_shared<const std::string>("data:image/jpeg;base64,/9j/"), true};
  DesignObject crosses = area(StitchKind::Cross, {rectangle(0, 0, 30000, 30000)});
  crosses.params.cell = 1;
  for (const DesignObject& object : {photo, crosses, area(StitchKind::Fill, {rectangle(0, 0, 2, 200)}),
                                     lines(StitchKind::Run, {{{5, 5}, {5, 5}}})}) {
    std::vector<Finding> findings =
        check_design({object}, compile_design("", {object}, {}), {}, std::nullopt, {});
    ASSERT_EQ(findings.size(), 1U);
    EXPECT_EQ(findings[0].severity, Severity::Warning) << findings[0].message;
  }
}

TEST(CheckDesign, GivesWhatItFoundWhenTheBudgetEnds) {
  std::vector<DesignObject> objects;  // each is tried as a satin
  for (int i = 0; i < 200; ++i) objects.push_back(area(StitchKind::Fill, {rectangle(0, 0, 300 + i, 15)}));
  StitchedDesign design = one_run({{0, 0}, {2000, 0}});
  design.notes = {{199, "Left out.", Outcome::LeftOut}};
  auto found = [&](std::size_t threads) {
    ThreadLimit limit(threads);
    Budget budget(300'000, "too much");
    return texts(check_design(objects, design, {}, HoopSize{100, 100}, {}));
  };
  Texts one = found(1);
  auto count = [&](std::string_view start) {
    return std::ranges::count_if(one, [&](const std::string& text) { return text.starts_with(start); });
  };
  for (const char* start : {"error: Design is 200.0", "warning: The checks stopped early",
                            "warning: Left out.", "warning: 1 stitch too long"}) {
    EXPECT_EQ(count(start), 1) << start;
  }
  EXPECT_GT(count("warning: Narrow for a fill"), 0);
  EXPECT_LT(count("warning: Narrow for a fill"), 200);
  EXPECT_EQ(found(8), one);
}

TEST(CheckDesign, SaysWhenOneShapeTakesMoreThanItsShare) {
  StitchedDesign design;
  design.object_stitch_counts = {100};
  Budget budget(1500, "too much");
  EXPECT_EQ(texts(check_design({area(StitchKind::Fill, {rectangle(0, 0, 2000, 15)})}, design, {},
                               std::nullopt, {})),
            Texts{"warning: The checks stopped early: this shape is too intricate for them. Simplify it."});
}

/// `count` stitches of `length` to the right.
Polyline row(std::size_t count, double length) {
  Polyline points = {{0, 0}};
  for (std::size_t i = 1; i <= count; ++i) points.push_back({static_cast<double>(i) * length, 0});
  return points;
}

TEST(CheckStitches, OneFindingForEachKindOfTrouble) {
  struct Case {
    Polyline points;
    Texts findings;
  };
  Polyline there_and_back;
  for (int i = 0; i < 11; ++i) there_and_back.push_back({i % 2 == 0 ? 0.0 : 30.0, 0});
  Polyline crowded = {{0, 0}, {40, 0},  {0, 0.5}, {40, 4},  {1, 0.5},   {40, 8},  {1, 0},   {40, 12},
                      {0, 1}, {40, 16}, {1, 1},   {40, 20}, {0.5, 0.5}, {40, 24}, {0.5, 1}, {40, 28}};
  const std::vector<Case> cases = {
      {row(10, 3), {}},  // exactly the shortest stitch
      {{{0, 0}, {20, 0}, {40, 0}, {60, 0}, {60, 2.99}},
       {"error: 1 stitch too short: under 0.3 mm (shortest 0.30 mm, at 6.0, 0.3 mm). A machine may drop "
        "it: raise --min-stitch to 0.3."}},
      {{{0, 0}, {20, 0}, {20, 0}, {60, 0}, {60, 1}},
       {"error: 2 stitches too short: under 0.3 mm (shortest 0.00 mm, at 2.0, 0.0 mm). A machine may drop "
        "them: raise --min-stitch to 0.3."}},
      {row(4, 121), {}},  // exactly the longest
      {row(4, 122),
       {"warning: 4 stitches too long: over 12.1 mm (longest 12.2 mm, at 12.2, 0.0 mm). Shorten them with "
        "l=, or on satin with split=."}},
      {row(3, 30),
       {"warning: 1 piece hard to trim: under 4 stitches or 2 mm between cuts (shortest 9.0 mm, at 0.0, 0.0 "
        "mm). "
        "Make it larger, or delete it."}},
      {row(9, 2.5),
       {"error: 9 stitches too short: under 0.3 mm (shortest 0.25 mm, at 0.2, 0.0 mm). A machine may "
        "drop them: raise --min-stitch to 0.3."}},
      {row(30, 2.5),
       {"error: 30 stitches too short: under 0.3 mm (shortest 0.25 mm, at 0.2, 0.0 mm). A machine may drop "
        "them: raise --min-stitch to 0.3.",
        "warning: Tiny stitches one after another in 1 place: 10+ in a row under 0.3 mm (down to 0.25 mm, at "
        "3.8, "
        "0.0 mm). The thread frays and breaks. Raise --min-stitch to 0.3, or make this bigger."}},
      {crowded,
       {"note: Needle holes bunched in 1 spot: 8+ within 0.2 mm (up to 8, at 0.1, 0.1 mm). They can cut the "
        "cloth. Blunt the tip there, or open the bend."}},
  };
  for (const Case& c : cases) {
    std::vector<Finding> findings = check_stitches({}, one_run(c.points), PlanSettings{});
    EXPECT_EQ(texts(findings), c.findings);
    for (const Finding& finding : findings) EXPECT_EQ(finding.object, 0U);
  }
  EXPECT_EQ(texts(check_stitches({lines(StitchKind::Manual, {row(4, 122)})}, one_run(row(4, 122)), {})),
            Texts{"warning: 4 stitches too long: over 12.1 mm (longest 12.2 mm, at 12.2, 0.0 mm)."})
      << "no setting shortens them";
}

TEST(CheckStitches, ThreadPilesUpWhereMoreThanTheLimitLiesOnASquare) {
  // 20 mm of thread on one square mm is allowed; one stitch more is too much.
  Polyline points;
  for (int i = 0; i < 20; ++i) points.push_back({i % 2 == 0 ? 0.0 : 10.0, 0.4 * i});
  EXPECT_TRUE(texts(check_stitches({}, one_run(points), {})).empty());
  for (int i = 20; i <= 24; ++i) points.push_back({i % 2 == 0 ? 0.0 : 10.0, 0.4 * i});
  EXPECT_EQ(
      texts(check_stitches({}, one_run(points), {})),
      (Texts{"note: Thread piles up over 1 mm²: up to 24 mm of thread per mm² (at 0.5, 0.5 mm). Stiff, and "
             "hard on needles. Raise s=, or remove what lies underneath."}));
}

TEST(CheckStitches, LongStitchesAddUpOnceInEveryBandThatTheyCross) {
  // Up and down the middle of forty squares, often enough for the work to be shared out.
  Polyline points;
  for (int i = 0; i <= 9000; ++i) points.push_back({5, i % 2 == 0 ? -203.0 : 197.0});
  Texts found = texts(check_stitches({}, one_run(points), {}));
  ASSERT_EQ(found.size(), 3U);
  EXPECT_TRUE(found[1].starts_with("note: Needle holes bunched in 2 spots: 8+ within 0.2 mm (up to 4501,"))
      << found[1];
  EXPECT_TRUE(found[2].starts_with("note: Thread piles up over 40 mm²: up to 9000 mm")) << found[2];
}

TEST(CheckStitches, JumpsAndCutsBetweenRuns) {
  StitchedDesign design = one_run(row(4, 30));
  Polyline next = row(4, 30);
  for (Point& point : next) point += {300, 0};
  design.blocks[0].runs.push_back({.points = next, .trim_before = false});
  design.owners[0].push_back({{.first_point = 0, .object = 3}});
  std::vector<Finding> findings = check_stitches({}, design, {});
  EXPECT_EQ(texts(findings),
            (Texts{"warning: Long jumps left uncut: 1 jump over 12.1 mm (longest 18.0 mm, at "
                   "30.0, 0.0 mm). Take join=jump away, or move the objects closer."}));
  EXPECT_EQ(findings.at(0).object, 3U);

  design.blocks[0].runs[1].trim_before = true;
  EXPECT_TRUE(check_stitches({}, design, {}).empty());
}

TEST(CheckStitches, APointFarAwayCostsNoMemory) {
  Polyline points = row(4, 30);
  points.push_back({1e15, -1e15});
  EXPECT_EQ(check_stitches({}, one_run(points), {}).size(), 2U);  // too long, and too much thread
}

}  // namespace
}  // namespace purnel

/*
 * Compiles small designs and checks what becomes of the thread between two objects: a trim, a jump
 * or a travel that keeps both in one run. Most cases use the same pair of short lines and change
 * only what lies over the gap or what the objects ask for. The results are read from the runs and
 * their trim_before flags and from the list of connections, whose indices point into the joined
 * run.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "design/compile.h"
#include "design/drawing.h"

namespace purnel {
namespace {

// Ends at (-300, -380), and the other line starts at (-200, -360), so the gap is about 102, or 10
// mm.
const Polyline before = {{-400, -400}, {-300, -380}};
const Polyline after = {{-200, -360}, {-100, -340}};

std::size_t count_trims(const StitchedDesign& design) {
  std::size_t trims = 0;
  for (const ColorBlock& block : design.blocks) {
    for (const StitchRun& run : block.runs) trims += run.trim_before;
  }
  return trims;
}

TEST(Joining, CutsWhereNothingHidesTheThread) {
  StitchedDesign design = compile_design(
      "", {lines(StitchKind::Manual, {before}), lines(StitchKind::Manual, {after})}, PlanSettings{});
  EXPECT_EQ(count_trims(design), 1U);
  EXPECT_TRUE(design.connections.empty());
}

TEST(Joining, TravelsUnderWhatIsSewnLater) {
  StitchedDesign design =
      compile_design("",
                     {lines(StitchKind::Manual, {before}), lines(StitchKind::Manual, {after}),
                      area(StitchKind::Fill, {rectangle(-350, -420, 200, 100)}, blue)},
                     PlanSettings{});
  EXPECT_EQ(count_trims(design), 0U);
  ASSERT_EQ(design.blocks.at(0).runs.size(), 1U);
  // Two points of each line with three of travel between them, which are indices 2 to 4.
  EXPECT_EQ(design.blocks[0].runs[0].points.size(), 2 + 3 + 2U);
  ASSERT_FALSE(design.connections.empty());
  EXPECT_EQ(design.connections[0].kind, TravelKind::Grid);
  EXPECT_EQ(design.connections[0].point_before, 1U);
  EXPECT_EQ(design.connections[0].point_after, 5U);
  // The second object owns the run from point 2 on, so the travel counts as part of the object it
  // leads to.
  EXPECT_EQ(design.owners[0][0], (std::vector<RunOwner>{{0, 0}, {2, 1}}));
}

/// What the first object asks for, and how the second is joined to it then.
struct Wish {
  const char* name;
  // A plain function pointer, so the lambdas that fill it can't capture anything.
  void (*set)(Params&);
  std::size_t runs;
  bool trim;
  std::size_t points;  // of the first run
};

TEST(Joining, GoesByWhatTheObjectBeforeAskedFor) {
  // Nothing covers the gap here, so the second case shows that asking for a run sews it in the
  // open, and the third that a trim wins over a run.
  const Wish wishes[] = {
      {"jump", [](Params& params) { params.join = JoinMode::Jump; }, 2, false, 2},
      {"run", [](Params& params) { params.join = JoinMode::Run; }, 1, false, 2 + 3 + 2},
      {"run but trim", [](Params& params) { params.join = JoinMode::Run, params.trim = true; }, 2, true, 2},
  };
  for (const Wish& wish : wishes) {
    for (bool nothing_between : {false, true}) {
      DesignObject first = lines(StitchKind::Manual, {before});
      wish.set(first.params);
      std::vector<DesignObject> objects{first, lines(StitchKind::Manual, {after})};
      // An object that sews nothing hands on what was asked of it.
      if (nothing_between) objects.insert(objects.begin() + 1, lines(StitchKind::Manual, {}));
      StitchedDesign design = compile_design("", objects, PlanSettings{});
      SCOPED_TRACE(wish.name);
      ASSERT_EQ(design.blocks.size(), 1U);
      EXPECT_EQ(design.blocks[0].runs.size(), wish.runs);
      // With a single run this looks at the first run of the design, which has nothing before it
      // to cut.
      EXPECT_EQ(design.blocks[0].runs.back().trim_before, wish.trim);
      EXPECT_EQ(design.blocks[0].runs[0].points.size(), wish.points);
    }
  }
}

TEST(Joining, ADrawnWayIsTaken) {
  DesignObject second = lines(StitchKind::Manual, {after});
  // The drawn way belongs to the object it leads to, unlike the join mode, which is read from the
  // one before. It is in millimetres, so it becomes (-250, -200).
  second.params.via = {{.x = -25, .y = -20, .h_in = {}, .h_out = {}}};
  StitchedDesign design = compile_design("", {lines(StitchKind::Manual, {before}), second}, PlanSettings{});
  EXPECT_EQ(count_trims(design), 0U);
  ASSERT_EQ(design.travel_paths.size(), 1U);
  EXPECT_EQ(design.travel_paths[0].points, (Polyline{{-300, -380}, {-250, -200}, {-200, -360}}));
  EXPECT_EQ(design.connections.at(0).kind, TravelKind::ViaPath);
}

TEST(Joining, StartsAndEndsWhereTheObjectSays) {
  DesignObject fill = area(StitchKind::Fill, {rectangle(0, 0, 200, 100)});
  fill.params.start = 0.5;  // the far corner
  // Fraction 0 is the corner (0, 0), so the length of the last point is its distance from the
  // wanted end.
  fill.params.end = 0.0;
  StitchedDesign design = compile_design("", {fill}, PlanSettings{});
  ASSERT_FALSE(design.blocks.empty());
  EXPECT_EQ(design.blocks[0].runs.front().points.front(), (Point{200, 100}));
  EXPECT_LT(length(design.blocks[0].runs.back().points.back()), 3);
}

TEST(Joining, TheThreadGoesRoundAHoleUnderItsOwnRows) {
  Ring hole = rectangle(80, 80, 40, 40);
  // The hole has to run round the other way than the outer ring to be cut out of it.
  std::reverse(hole.begin(), hole.end());
  StitchedDesign design =
      compile_design("", {area(StitchKind::Fill, {rectangle(0, 0, 200, 200), hole})}, PlanSettings{});
  // Only the last stretch of rows can't be reached any more without crossing what is sewn.
  EXPECT_EQ(count_trims(design), 1U);
  EXPECT_EQ(design.connections.size(), 3U);
}

}  // namespace
}  // namespace purnel

#include "output/lowering.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "output/machine_files.h"
#include "support/commands.h"
#include "support/hex.h"

namespace purnel {
namespace {

/// One object a run, as the compiler gives it.
StitchedDesign design_of(std::vector<std::vector<StitchRun>> blocks) {
  StitchedDesign design;
  std::size_t object = 0;
  for (std::vector<StitchRun>& runs : blocks) {
    design.owners.emplace_back();
    for (std::size_t i = 0; i < runs.size(); ++i) design.owners.back().push_back({{0, object++}});
    design.blocks.push_back({std::move(runs), {}});
  }
  return design;
}

std::string lowered(const StitchedDesign& design, const WriterOptions& options = {}, int max_step = 121) {
  return command_text(lower_to_machine_stitches(design, options, max_step).stitches);
}

const WriterOptions no_lock{0, {LockStyle::None, 0.4, 4}};

TEST(Lowering, TwoColoursMakeTheCommandsAndTheDstThatMachinesExpect) {
  StitchedDesign design =
      design_of({{{{{-150, -25}, {-120, -25}, {-120, 15}}}}, {{{{150, -25}, {150, 25}}}}});
  EXPECT_EQ(lowered(design),
            "J(-75,-13) J(-150,-25) S(-150,-25) S(-146,-25) S(-150,-25) S(-146,-25) S(-150,-25) S(-120,-25) "
            "S(-120,15) S(-120,11) S(-120,15) S(-120,11) S(-120,15) T(-120,15) C(-120,15) J(-30,2) J(60,-12) "
            "J(150,-25) S(150,-25) S(150,-21) S(150,-25) S(150,-21) S(150,-25) S(150,25) S(150,21) S(150,25) "
            "S(150,21) S(150,25) T(150,25) E(150,25)");

  Bytes dst = write_machine_file(design, "DST", {});
  ASSERT_EQ(dst.size(), 614U);
  EXPECT_EQ(hex(ByteView(dst).subspan(512)),
            hex(from_hex(
                "A4828B24828B0000030101030202030101030202030005035050038080034040038080034040038241838282"
                "838241830000C3A48087546087A4808700000340400380800340400380800380A0138080034040038080034040"
                "038241838282838241830000F3")));
}

TEST(Lowering, OnlyGapsAndCutsGetLocksInsideABlock) {
  StitchRun first{{{0, 0}, {30, 0}}}, joined{{{30, 0}, {60, 0}}}, apart{{{90, 0}, {120, 0}}};
  EXPECT_EQ(lowered(design_of({{first, joined}}), no_lock),
            "J(0,0) S(0,0) S(30,0) S(30,0) S(60,0) T(60,0) E(60,0)");

  WriterOptions lock{0, {LockStyle::Back, 0.4, 2}};
  std::string gap = "S(26,0) S(30,0) J(90,0) S(90,0) S(94,0) S(90,0) S(120,0)";
  EXPECT_NE(lowered(design_of({{first, apart}}), lock).find("S(30,0) " + gap), std::string::npos);
  apart.trim_before = true;
  EXPECT_NE(lowered(design_of({{first, apart}}), lock).find("S(26,0) S(30,0) T(30,0) J(90,0)"),
            std::string::npos);
}

TEST(Lowering, LocksAndCutsBelongToTheObjectThatTheyEnd) {
  StitchedDesign design = design_of({{{{{0, 0}, {30, 0}, {60, 0}}}}, {{{{60, 40}, {60, 80}}}}});
  design.owners = {{{{0, 7}, {2, 8}}}, {{{0, 9}}}};
  MachineStitchList list = lower_to_machine_stitches(design, {0, {LockStyle::Back, 0.4, 2}}, 121);
  ASSERT_EQ(command_text(list.stitches),
            "J(0,0) S(0,0) S(4,0) S(0,0) S(30,0) S(60,0) S(56,0) S(60,0) T(60,0) C(60,0) J(60,40) S(60,40) "
            "S(60,44) S(60,40) S(60,80) S(60,76) S(60,80) T(60,80) E(60,80)");
  std::string owners;
  for (const CommandOwner& owner : list.owners) {
    owners += std::to_string(owner.first) + (owner.object ? ":" + std::to_string(*owner.object) : "") + " ";
  }
  EXPECT_EQ(owners, "0:7 5:8 9 10:9 18 ");
}

TEST(Lowering, LongMovesAreSharedEvenly) {
  auto stitched_to = [](double x) { return lowered(design_of({{{{{0, 0}, {x, 0}}}}}), no_lock); };
  EXPECT_EQ(stitched_to(242), "J(0,0) S(0,0) S(121,0) S(242,0) T(242,0) E(242,0)");
  EXPECT_EQ(stitched_to(243), "J(0,0) S(0,0) S(81,0) S(162,0) S(243,0) T(243,0) E(243,0)");
}

TEST(Lowering, NoStepIsLongerThanTheFormatHolds) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> place(-3000, 3000);
  StitchRun run;
  for (int i = 0; i < 2000; ++i) run.points.push_back({place(random), place(random)});
  StitchedDesign design = design_of({{run}});
  for (int max_step : {120, 121, 127, 255}) {
    MachineStitch before;
    for (MachineStitch stitch : lower_to_machine_stitches(design, {}, max_step).stitches) {
      ASSERT_LE(std::max(std::abs(stitch.x - before.x), std::abs(stitch.y - before.y)), max_step);
      before = stitch;
    }
  }
}

TEST(Lowering, ALongStitchIsWholeOnlyBesideOthers) {
  // The objects begin at the third and the last point.
  auto stitched = [](const Polyline& points) {
    StitchedDesign design = design_of({{{points}}});
    design.owners = {{{{0, 0}, {2, 1}, {points.size() - 1, 2}}}};
    MachineStitchList list = lower_to_machine_stitches(design, no_lock, 255);
    std::string text = command_text(list.stitches);
    for (const CommandOwner& owner : list.owners) text += " " + std::to_string(owner.first);
    return text;
  };
  EXPECT_EQ(stitched({{0, 0}, {9, 0}, {9, 140}, {12, 140}}),
            "J(0,0) S(0,0) S(9,0) S(9,70) S(9,140) S(12,140) T(12,140) E(12,140) 0 3 5 7");
  EXPECT_EQ(stitched({{0, 0}, {9, 0}, {9, 140}, {12, 0}}),
            "J(0,0) S(0,0) S(9,0) S(9,140) S(12,0) T(12,0) E(12,0) 0 3 4 6");
  EXPECT_EQ(stitched({{0, 0}, {0, 9}, {-255, 9}}),
            "J(0,0) S(0,0) S(0,9) S(-127,9) S(-191,9) S(-255,9) T(-255,9) E(-255,9) 0 3 7");
}

TEST(Lowering, ShortStitchesAreDroppedUnlessOnlyRoundingMadeThemShort) {
  EXPECT_EQ(nudge_for_min_stitch({0, 0}, {0, 0}, {7, 7}, {7.4, 7.3}, 10), (Point{8, 7}));
  WriterOptions options{10, {LockStyle::None, 0.4, 4}};
  EXPECT_EQ(lowered(design_of({{{{{0, 0}, {7.4, 7.3}}}}}), options), "J(0,0) S(0,0) S(8,7) T(8,7) E(8,7)");
  EXPECT_EQ(lowered(design_of({{{{{0, 0}, {5, 0}, {10, 0}, {15, 0}}}}}), options),
            "J(0,0) S(0,0) S(10,0) T(10,0) E(10,0)");
}

TEST(Lowering, LocksEndWhereTheyBegan) {
  StitchedDesign design = design_of({{{{{100, 0}, {100, 30}}}}});
  WriterOptions triangle{0, {LockStyle::Triangle, 1, 4}};
  std::string lock = "S(100,10) S(91,5) S(100,0) ";
  EXPECT_EQ(lowered(design, triangle).find("J(100,0) S(100,0) " + lock + lock + "S(100,30)"), 0U);
  // 0.2 mm is below the shortest stitch: the lock grows.
  WriterOptions short_lock{3, {LockStyle::Back, 0.2, 2}};
  EXPECT_EQ(lowered(design, short_lock).find("J(100,0) S(100,0) S(100,3) S(100,0) S(100,30)"), 0U);
}

TEST(Lowering, SkipsPointsThatAreNoNumbers) {
  double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();
  EXPECT_EQ(lowered(design_of({{{{{nan, 0}, {0, 0}, {infinity, 5}, {30, 0}}}}}), no_lock),
            "J(0,0) S(0,0) S(30,0) T(30,0) E(30,0)");
  EXPECT_EQ(lowered(design_of({{{{{nan, 0}}}}, {{{}}}})), "");
}

}  // namespace
}  // namespace purnel

#include <gtest/gtest.h>

#include "formats/dst.h"
#include "formats/exp.h"
#include "formats/jef.h"
#include "formats/vp3/vp3.h"
#include "support/commands.h"

namespace purnel {
namespace {

TEST(FirstHole, IsWhereARunBegins) {
  struct Case {
    const char* commands;
    std::vector<Polyline> runs;
  };
  for (const Case& c : std::vector<Case>{
           {"J(0,80) S(0,160) S(30,160) S(60,160) E(60,160)", {{{0, 160}, {30, 160}, {60, 160}}}},
           {"S(0,9) S(5,9) C(5,9) S(50,9) S(55,9) E(55,9)", {{{0, 9}, {5, 9}}, {{50, 9}, {55, 9}}}},
           {"S(0,9) S(5,9) T(5,9) J(40,9) S(50,9) S(55,9) E(55,9)",
            {{{0, 9}, {5, 9}}, {{50, 9}, {55, 9}}}}}) {
    std::vector<MachineStitch> stitches = commands(c.commands);
    const std::pair<const char*, Bytes> files[] = {{"dst", write_dst("", stitches)},
                                                   {"exp", write_exp(stitches)},
                                                   {"jef", write_jef(stitches, {})},
                                                   {"vp3", write_vp3(stitches, {})}};
    for (const auto& [format, bytes] : files) {
      MachineDesign design = read_machine_file(bytes, format);
      std::vector<Polyline> runs;
      for (const MachineColorBlock& block : design.blocks) {
        for (const MachineRun& run : block.runs) runs.push_back(run.points);
      }
      EXPECT_EQ(runs, c.runs) << format << " " << c.commands;
      EXPECT_TRUE(design.warnings.empty()) << format << " " << c.commands;
    }
  }
}

TEST(FirstHole, AloneIsLeftOutWithAWarning) {
  std::vector<MachineStitch> stitches = commands("J(9,0) S(20,0) J(30,0) S(40,0) S(50,0) E(50,0)");
  for (const MachineDesign& design : {read_dst(write_dst("", stitches)), read_exp(write_exp(stitches)),
                                      read_jef(write_jef(stitches, {}))}) {
    ASSERT_EQ(design.blocks.size(), 1U);
    ASSERT_EQ(design.blocks[0].runs.size(), 1U);
    EXPECT_EQ(design.blocks[0].runs[0].points, (Polyline{{40, 0}, {50, 0}}));
    EXPECT_EQ(design.warnings.size(), 1U);
  }
}

}  // namespace
}  // namespace purnel

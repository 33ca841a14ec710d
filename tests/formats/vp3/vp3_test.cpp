#include "formats/vp3/vp3.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "formats/tiny_design.h"
#include "support/hex.h"

namespace purnel {
namespace {

const std::string producer =
    "00 38 00 50 00 72 00 6F 00 64 00 75 00 63 00 65 00 64 00 20 00 62 00 79 00 20 00 20 00 20 00 20 00 20 "
    "00 53 00 6F 00 66 00 74 00 77 00 61 00 72 00 65 00 20 00 4C 00 74 00 64 ";

TEST(Vp3, WritesSectionsWithinSections) {
  EXPECT_EQ(hex(write_vp3(tiny_design, tiny_colors)),
            "25 76 73 6D 25 00 " + producer +
                "00 02 00 00 00 01 1B 00 00 00 00 1F 40 00 00 07 D0 FF FF F8 30 FF FF F7 CC 00 00 00 09 "
                "00 02 0C 00 01 00 03 00 00 00 00 F9 00 00 0B B8 00 00 00 00 00 00 00 "
                "FF FF EC 78 00 00 13 88 FF FF F8 30 00 00 07 D0 00 00 27 10 00 00 10 04 00 00 64 64 "
                "00 00 10 00 00 00 00 00 00 00 00 00 00 00 10 00 78 78 50 50 01 00 " +
                producer +
                "00 02 "
                "00 05 00 00 00 00 38 FF FF F4 48 00 00 00 00 01 00 FF 00 00 00 00 00 05 28 00 00 "
                "00 07 23 66 66 30 30 30 30 00 00 00 00 03 E8 00 00 07 D0 00 01 00 00 00 00 09 0A F6 00 "
                "EC 0A 1E E2 80 03 00 "
                "00 05 00 00 00 00 3A FF FF F8 30 00 00 07 D0 01 00 00 00 00 00 00 00 05 28 00 00 "
                "00 07 23 30 30 30 30 30 30 00 00 00 00 1B 58 FF FF EF FC 00 01 00 00 00 00 0B 0A F6 00 "
                "46 00 00 29 80 03 80 03 00");
}

TEST(Vp3, AJumpGoesIntoTheStitchAfterIt) {
  Bytes file = write_vp3(commands("J(75,0) J(150,0) S(152,0) S(300,256) E(300,256)"), {});
  EXPECT_EQ(hex(ByteView(file).last(19)), "80 01 00 98 00 00 80 02 80 01 00 94 01 00 80 02 80 03 00");
}

TEST(Vp3, ALongMoveAloneLeadsToAnotherPlace) {
  const std::pair<const char*, std::vector<std::size_t>> cases[] = {
      {"S(0,0) S(9,0) S(200,0) S(209,0) S(218,0) E(218,0)", {2, 3}},
      {"S(0,0) S(200,0) S(0,4) S(200,8) E(200,8)", {4}},
      {"S(0,0) S(9,0) S(300,0) S(309,0) S(9,4) S(12,4) E(12,4)", {2, 2, 2}},
      {"S(0,0) S(9,0) T(9,0) S(300,0) S(570,0) S(579,0) E(579,0)", {2, 2}},
      {"S(0,0) S(9,0) T(9,0) S(400,0) S(570,0) S(579,0) E(579,0)", {2, 2}}};
  for (const auto& [text, holes] : cases) {
    MachineDesign design = read_vp3(write_vp3(commands(text), {}));
    std::vector<std::size_t> found;
    for (const MachineRun& run : design.blocks.at(0).runs) found.push_back(run.points.size());
    EXPECT_EQ(found, holes) << text;
    EXPECT_TRUE(design.warnings.empty()) << text;
  }
}

TEST(Vp3, ThreadsStartWhereTheyShouldAboutAMiddleBetweenTwoPlaces) {
  Bytes file = write_vp3(commands("S(0,0) S(21,0) C(21,0) S(20,0) S(0,0) C(0,0) S(1,0) S(9,0) E(9,0)"), {});
  MachineDesign design = read_vp3(file);
  EXPECT_EQ(design.blocks.at(1).runs.at(0).points, (Polyline{{20, 0}, {0, 0}}));
  EXPECT_EQ(design.blocks.at(2).runs.at(0).points, (Polyline{{1, 0}, {9, 0}}));
}

TEST(Vp3, ReadsBackWhatItWrote) {
  MachineDesign design = read_vp3(write_vp3(tiny_design, tiny_colors));
  EXPECT_TRUE(design.warnings.empty());
  ASSERT_EQ(design.blocks.size(), 2U);
  EXPECT_EQ(hex_text(design.blocks[0].color) + hex_text(design.blocks[1].color), "#ff0000#000000");
  EXPECT_EQ(design.blocks[0].thread, std::nullopt);
  EXPECT_EQ(design.blocks[0].runs.at(0).points, (Polyline{{-20, 10}, {10, -20}}));
  EXPECT_EQ(design.blocks[1].runs.at(0).points, (Polyline{{80, -20}, {80, 21}}));
}

TEST(Vp3, ACutFileKeepsWhatWasWhole) {
  Bytes file = write_vp3(commands("J(-20,10) S(-20,10) S(10,-20) S(11,-20) T(11,-20) C(11,-20) J(80,-20) "
                                  "S(80,-20) S(80,21) S(80,22) T(80,22) E(80,22)"),
                         tiny_colors);
  std::size_t second_thread = file.size() - 67;
  auto stitches_in = [&](std::size_t size) {
    MachineDesign design = read_vp3(ByteView(file).first(size));
    std::size_t count = 0;
    for (const MachineColorBlock& block : design.blocks) count += block.runs.at(0).points.size() - 1;
    return std::make_pair(count, design.warnings.size());
  };
  EXPECT_EQ(stitches_in(file.size() - 7), std::make_pair(std::size_t{3}, std::size_t{1}));
  EXPECT_EQ(stitches_in(second_thread + 20), std::make_pair(std::size_t{2}, std::size_t{1}));
  EXPECT_EQ(stitches_in(second_thread - 4), std::make_pair(std::size_t{1}, std::size_t{1}));

  // Without a whole head of the first thread there is nothing to keep.
  const std::pair<std::size_t, const char*> cases[] = {{second_thread - 10, "VP3 thread block is truncated"},
                                                       {second_thread - 28, "VP3 file is truncated"},
                                                       {4, "not a VP3 file"}};
  for (auto [size, message] : cases) {
    try {
      stitches_in(size);
      ADD_FAILURE() << message;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
    }
  }
}

}  // namespace
}  // namespace purnel

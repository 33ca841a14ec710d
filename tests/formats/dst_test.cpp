#include "formats/dst.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "support/commands.h"
#include "support/hex.h"

namespace purnel {
namespace {

Bytes with_header(std::string header, std::string_view records) {
  header.resize(512, ' ');
  Bytes file(header.begin(), header.end());
  Bytes tail = from_hex(records);
  file.insert(file.end(), tail.begin(), tail.end());
  return file;
}

TEST(Dst, WritesEachKindOfCommand) {
  const std::pair<const char*, const char*> cases[] = {
      {"S(121,0)", "05 05 07"}, {"S(-121,0)", "0A 0A 0B"}, {"S(0,1)", "40 00 03"},
      {"S(0,-1)", "80 00 03"},  {"J(0,0)", "00 00 83"},    {"T(0,0)", "82 41 83 82 82 83 82 41 83"},
      {"C(0,0)", "00 00 C3"},   {"E(0,0)", "00 00 F3"}};
  for (auto [command, record] : cases) {
    EXPECT_EQ(hex(ByteView(write_dst("", commands(command))).subspan(512)), record) << command;
  }
  EXPECT_THROW(write_dst("", commands("S(0,-122)")), Error);
}

TEST(Dst, HeaderHoldsNameCountsAndExtents) {
  Bytes file =
      write_dst("Rosé\tgarden, the second", commands("J(-50,7) S(-50,7) S(-30,-20) T(-30,-20) C(-30,-20) "
                                                     "S(20,10) E(20,10)"));
  EXPECT_EQ(as_text(ByteView(file).first(126)),
            "LA:Rosgarden, the s\rST:      9\rCO:  1\r+X:   20\r-X:   50\r+Y:   10\r-Y:   20\rAX:+   20\r"
            "AY:-   10\rMX:+    0\rMY:+    0\rPD:******\r\x1a ");
  EXPECT_EQ(write_dst("x", {}).size(), 512U);
}

TEST(Dst, EveryMoveReadsBackAsItself) {
  std::vector<MachineStitch> stitches;
  MachineStitch at;
  for (int move = -121; move <= 121; ++move) {
    at.x = static_cast<std::int16_t>(at.x + move);
    at.y = static_cast<std::int16_t>(at.y + 121 - std::abs(move));
    stitches.push_back(at);
  }
  stitches.push_back({at.x, at.y, MachineStitchKind::End});
  MachineDesign design = read_dst(write_dst("Steps", stitches));
  EXPECT_EQ(design.name, "Steps");
  EXPECT_TRUE(design.warnings.empty());
  ASSERT_EQ(design.blocks.size(), 1U);
  const Polyline& points = design.blocks[0].runs.at(0).points;
  ASSERT_EQ(points.size(), 243U);
  for (std::size_t i = 0; i < points.size(); ++i) {
    EXPECT_EQ(points[i], (Point{double(stitches[i].x), double(stitches[i].y)}));
  }
}

TEST(Dst, TakesColoursFromTheHeaderAndElseItsOwn) {
  const char* records = "01 00 03  01 00 03  00 00 C3  01 00 03  01 00 03  00 00 F3  01 00 03";
  MachineDesign design = read_dst(with_header("TC:#ff0000,Red\rTC:none\rTC: 00ff00 ,x\n", records));
  ASSERT_EQ(design.blocks.size(), 2U);
  EXPECT_EQ(hex_text(design.blocks[0].color) + hex_text(design.blocks[1].color), "#ff0000#00ff00");
  EXPECT_TRUE(design.blocks[0].own_color);

  design = read_dst(with_header("", records));
  EXPECT_EQ(hex_text(design.blocks[0].color) + hex_text(design.blocks[1].color), "#1e1e1e#c82828");
  EXPECT_FALSE(design.blocks[0].own_color);

  // The first thread sews nothing, but its colour is used up.
  design = read_dst(with_header("", "00 00 C3 01 00 03 01 00 03"));
  ASSERT_EQ(design.blocks.size(), 1U);
  EXPECT_EQ(hex_text(design.blocks[0].color), "#c82828");
}

TEST(Dst, ThreeJumpsAreACutAndTwoAreNot) {
  const std::string jump = "01 00 83 ", run = "01 00 03 01 00 03 ", color_change = "00 00 C3 ";
  MachineDesign design = read_dst(with_header("", run + jump + jump + run + jump + jump + jump + run +
                                                      color_change + run + color_change + jump + jump + run));
  std::string cuts;
  for (const MachineColorBlock& block : design.blocks) {
    for (const MachineRun& each : block.runs) cuts += each.cut_before ? "cut " : "- ";
  }
  EXPECT_EQ(cuts, "- - cut - cut ");
}

TEST(Dst, ReadsWhatIsThereOfACutFile) {
  EXPECT_THROW(read_dst(Bytes(511, ' ')), Error);
  MachineDesign design = read_dst(with_header("", "00 00 03 01 00 03 01 00"));
  ASSERT_EQ(design.blocks.size(), 1U);
  EXPECT_EQ(design.blocks[0].runs[0].points, (Polyline{{0, 0}, {1, 0}}));
  EXPECT_EQ(design.warnings.size(), 1U);
}

}  // namespace
}  // namespace purnel

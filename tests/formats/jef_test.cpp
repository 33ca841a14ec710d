#include "formats/jef.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/error.h"
#include "formats/tiny_design.h"
#include "support/hex.h"

namespace purnel {
namespace {

std::int32_t word(const Bytes& file, std::size_t at) {
  ByteReader reader(file);
  reader.seek(at);
  return reader.i32_le();
}

TEST(Jef, WritesHeaderAndCodes) {
  EXPECT_EQ(hex(write_jef(tiny_design, tiny_colors)),
            "84 00 00 00 14 00 00 00 32 30 32 36 30 31 30 31 30 30 30 30 30 30 00 00 02 00 00 00 0B 00 00 00 "
            "01 00 00 00 14 00 00 00 15 00 00 00 50 00 00 00 15 00 00 00 "
            "12 02 00 00 11 02 00 00 D6 01 00 00 11 02 00 00 E6 00 00 00 E5 00 00 00 AA 00 00 00 E5 00 00 00 "
            "A8 02 00 00 D3 03 00 00 6C 02 00 00 D3 03 00 00 A8 02 00 00 D3 03 00 00 6C 02 00 00 D3 03 00 00 "
            "0A 00 00 00 01 00 00 00 0D 00 00 00 0D 00 00 00 "
            "80 02 EC F6 00 00 1E 1E 80 01 00 00 80 02 46 00 00 00 00 D7 80 10");
}

TEST(Jef, ATrimBecomesThreeJumps) {
  auto codes = [](const char* text) { return hex(ByteView(write_jef(commands(text), {})).subspan(124)); };
  EXPECT_EQ(codes("T(0,0) J(1,0) S(1,0)"), "80 02 00 00 80 02 00 00 80 02 01 00 00 00 80 10");
  EXPECT_EQ(codes("T(0,0) J(1,0) J(2,0) J(3,0) E(3,0)"), "80 02 01 00 80 02 01 00 80 02 01 00 80 10");
  EXPECT_EQ(codes("T(0,0) J(1,0) J(2,0) J(3,0) J(4,0) E(4,0)"),
            "80 02 01 00 80 02 01 00 80 02 01 00 80 02 01 00 80 10");
  EXPECT_EQ(codes("T(0,0) E(0,0)"), "80 10");
}

TEST(Jef, ChoosesTheSmallestHoop) {
  struct Case {
    int width, height, hoop;
  };
  for (Case c : {Case{499, 499, 1},
                 {500, 500, 3},
                 {1259, 1099, 3},
                 {1099, 1259, 2},
                 {1300, 1000, 2},
                 {1399, 1999, 2},
                 {1999, 1399, 4},
                 {1500, 1500, 4},
                 {2000, 1000, 0}}) {
    int left = c.width / 2, top = c.height / 2;
    Bytes file = write_jef(
        commands(fmt::format("S({},{}) S({},{})", -left, -top, c.width - left, c.height - top)), {});
    EXPECT_EQ(word(file, 32), c.hoop) << c.width;
    EXPECT_EQ(word(file, 36), word(file, 44)) << c.width;
  }
  Bytes wide = write_jef(commands("S(-600,0) S(600,10)"), {});
  EXPECT_EQ(word(wide, 52), -1);
  EXPECT_EQ(word(wide, 56), -1);
  EXPECT_EQ(word(wide, 84), 100);
}

TEST(Jef, MeasuresADesignOffTheMiddleFromThere) {
  Bytes file = write_jef(commands("S(100,-300) S(500,100)"), {});
  EXPECT_EQ(word(file, 32), 3);
  std::vector<std::int32_t> sides;
  for (std::size_t at = 36; at < 84; at += 4) sides.push_back(word(file, at));
  EXPECT_EQ(sides, (std::vector<std::int32_t>{-100, 300, 500, 100, 650, 250, 50, 450, -1, -1, -1, -1}));
}

TEST(Jef, GreysGetGreysAndPrintedBlacksGetBlack) {
  const std::pair<std::uint32_t, std::int32_t> cases[] = {{0x231f20, 1},  {0x222222, 1},  {0x424242, 50},
                                                          {0x808080, 24}, {0xa8a8a8, 24}, {0xcccccc, 23}};
  for (auto [color, thread] : cases) {
    EXPECT_EQ(word(write_jef({}, std::vector{rgb_from_number(color)}), 116), thread) << color;
  }
}

TEST(Jef, NeighboursGetDifferentThreads) {
  Rgb white{255, 255, 255}, pale{250, 250, 250}, red{255, 0, 0}, dark{0x22, 0x22, 0x22}, black{0, 0, 0};
  std::vector<Rgb> colors{white, pale, red, red, dark, black};
  Bytes file = write_jef({}, colors);
  std::vector<std::int32_t> threads;
  for (std::size_t i = 0; i < colors.size(); ++i) threads.push_back(word(file, 116 + 4 * i));
  EXPECT_EQ(threads, (std::vector<std::int32_t>{2, 51, 10, 74, 50, 1}));
}

TEST(Jef, ReadsBackWhatItWrote) {
  MachineDesign design = read_jef(write_jef(tiny_design, tiny_colors));
  EXPECT_TRUE(design.warnings.empty());
  ASSERT_EQ(design.blocks.size(), 2U);
  EXPECT_EQ(hex_text(design.blocks[0].color) + hex_text(design.blocks[1].color), "#ff0000#000000");
  EXPECT_EQ(design.blocks[0].runs.at(0).points, (Polyline{{-20, 10}, {10, -20}}));
  EXPECT_EQ(design.blocks[1].runs.at(0).points, (Polyline{{80, -20}, {80, 21}}));
}

TEST(Jef, KeepsToTheFileWhateverItsHeaderSays) {
  EXPECT_THROW(read_jef(Bytes(3)), Error);
  EXPECT_THROW(read_jef(Bytes(4, 0xff)), Error);
  // Thread −80 is thread 1 again, and a count of 300 ends with the file.
  ByteWriter file;
  file.u32_le(120);
  file.fill(20, 0);
  file.u32_le(300);
  file.fill(116 - 28, 0);
  file.u32_le(static_cast<std::uint32_t>(-80));
  file.bytes(from_hex("01 00 01 00"));
  MachineDesign design = read_jef(file.bytes());
  ASSERT_EQ(design.blocks.size(), 1U);
  EXPECT_EQ(hex_text(design.blocks[0].color), "#000000");
  EXPECT_TRUE(design.blocks[0].own_color);
  EXPECT_EQ(design.warnings.size(), 1U);
}

}  // namespace
}  // namespace purnel

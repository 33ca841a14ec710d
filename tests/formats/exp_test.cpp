#include "formats/exp.h"

#include <gtest/gtest.h>

#include "formats/inf.h"
#include "support/commands.h"
#include "support/hex.h"

namespace purnel {
namespace {

TEST(Exp, WritesEachKindOfCommandAndNoEnd) {
  EXPECT_EQ(hex(write_exp(commands("J(-5,3) S(10,-20) T(10,-20) C(10,-20) J(0,0) S(1,1) E(1,1)"))),
            "80 04 FB FD 0F 17 80 80 07 00 80 01 00 00 80 04 F6 EC 01 FF");
}

TEST(Exp, ReadsCodesByDialect) {
  struct Case {
    const char* bytes;
    ExpDialect dialect;
    const char* runs;  // each point of each run, blocks parted by "|"
  };
  const Case cases[] = {
      {"00 00 0A 14 80 02 05 FB 80 10 01 01", ExpDialect::Exp, "0,0 10,-20 15,-15 "},
      {"00 00 0A 14 80 02 05 FB 00 00 01 00 80 10", ExpDialect::Jef, "0,0 10,-20 ; 15,-15 16,-15 "},
      {"00 00 01 00 80 01 02 00 00 00 01 00", ExpDialect::Exp, "0,0 1,0 | 3,0 4,0 "},
      {"00 00 01 00 80 80 07 00 01 00 01 00 80 04 01", ExpDialect::Exp, "0,0 1,0 ; cut 2,0 3,0 "},
  };
  for (const Case& c : cases) {
    MachineReadState reading;
    decode_exp_stitches(from_hex(c.bytes), c.dialect, reading);
    std::string text;
    MachineDesign design = reading.finish({});
    EXPECT_TRUE(design.warnings.empty());
    for (const MachineColorBlock& block : design.blocks) {
      if (&block != &design.blocks.front()) text += "| ";
      for (const MachineRun& run : block.runs) {
        if (&run != &block.runs.front()) text += "; ";
        if (run.cut_before) text += "cut ";
        for (Point p : run.points) text += std::to_string(int(p.x)) + "," + std::to_string(int(p.y)) + " ";
      }
    }
    EXPECT_EQ(text, c.runs) << c.bytes;
  }
}

TEST(Exp, StopsAtAnUnknownCodeWithAWarning) {
  MachineDesign design = read_exp(from_hex("01 00 01 00 01 00 80 08 00 00 01 00"));
  EXPECT_EQ(design.blocks.at(0).runs.at(0).points.size(), 3U);
  ASSERT_EQ(design.warnings.size(), 1U);
  EXPECT_EQ(design.warnings[0],
            "It has a code Purnel doesn't know (0x08, 6 bytes in): what follows it was left out.");
}

TEST(Inf, ListsTheColoursAndIsRecognisedAgain) {
  std::vector<Rgb> colors{{1, 2, 3}, {0xff, 0x80, 0}, {7, 8, 9}};
  Bytes inf = write_inf(colors);
  ASSERT_EQ(inf.size(), 16U + 3 * 25);
  EXPECT_EQ(hex(ByteView(inf).first(16)), "00 00 00 01 00 00 00 08 00 00 00 4F 00 00 00 03");
  EXPECT_EQ(hex(ByteView(inf).subspan(41, 25)),
            "00 19 00 01 FF 80 00 00 02 43 6F 6C 6F 72 20 32 00 55 6E 6B 6E 6F 77 6E 00");

  EXPECT_TRUE(is_own_inf(inf));
  EXPECT_TRUE(is_own_inf(write_inf({})));
  EXPECT_TRUE(is_own_inf(write_inf(std::vector<Rgb>(12))));
  for (std::size_t size = 0; size < inf.size(); ++size) EXPECT_FALSE(is_own_inf(ByteView(inf).first(size)));
  Bytes longer = inf, renamed = inf;
  longer.push_back(0);
  renamed[inf.size() - 2] = 'm';
  EXPECT_FALSE(is_own_inf(longer));
  EXPECT_FALSE(is_own_inf(renamed));
}

}  // namespace
}  // namespace purnel

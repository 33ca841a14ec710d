#include "output/pen_stream.h"

#include <gtest/gtest.h>

#include "support/hex.h"

namespace purnel {
namespace {

StitchedDesign design_of(std::vector<std::vector<StitchRun>> blocks) {
  StitchedDesign design;
  for (std::vector<StitchRun>& runs : blocks) design.blocks.push_back({std::move(runs), {}});
  return design;
}

/// Records as "x,y" with the codes of both words behind them where they aren't 0: "60,0/5,0".
std::string records(const PenStream& stream) {
  std::string text;
  ByteReader reader(stream.bytes);
  while (!reader.at_end()) {
    std::int16_t x = reader.i16_le(), y = reader.i16_le();
    if (!text.empty()) text += ' ';
    text += std::to_string(x >> 3) + "," + std::to_string(y >> 3);
    if ((x & 7) != 0 || (y & 7) != 0) text += "/" + std::to_string(x & 7) + "," + std::to_string(y & 7);
  }
  return text;
}

TEST(PenStream, LocksWhereTheThreadBeginsAndEnds) {
  PenStream stream = write_pen(design_of({{{{{0, 0}, {30, 0}, {60, 0}}}}}));
  EXPECT_EQ(records(stream), "0,0 7,0 0,0 7,0 0,0 7,0 0,0 30,0 60,0 53,0 60,0/5,0");
  EXPECT_EQ(stream.record_sources, (std::vector<std::uint32_t>{1, 1, 1, 1, 1, 1, 1, 2, 3, 3, 3}));
  EXPECT_EQ(stream.extents.max_x, 60);
  EXPECT_EQ(hex(ByteView(stream.bytes).last(4)), "E5 01 00 00");
  EXPECT_TRUE(write_pen({}).bytes.empty());
}

TEST(PenStream, LocksAroundLongMovesAndCuts) {
  StitchRun first{{{0, 0}, {30, 0}}}, near{{{80, 0}, {110, 0}}}, far{{{81, 0}, {111, 0}}};
  const std::string start = "0,0 7,0 0,0 7,0 0,0 7,0 0,0 30,0 ";
  EXPECT_EQ(records(write_pen(design_of({{first, near}}))), start + "80,0/0,1 110,0 103,0 110,0/5,0");
  EXPECT_EQ(records(write_pen(design_of({{first, far}}))),
            start + "23,0 30,0 81,0/0,3 88,0 81,0 88,0 81,0 88,0 81,0 111,0 104,0 111,0/5,0");
  near.trim_before = true;
  EXPECT_EQ(records(write_pen(design_of({{first, near}}))),
            start + "23,0 30,0 80,0/0,1 87,0 80,0 87,0 80,0 87,0 80,0 110,0 103,0 110,0/5,0");
}

TEST(PenStream, ChangesColourAfterItsLocks) {
  PenStream stream =
      write_pen(design_of({{{{{0, 0}, {30, 0}}}}, {{{{30, 40}, {30, 70}, {30, 100}, {30, 130}}}}}));
  EXPECT_EQ(records(stream),
            "0,0 7,0 0,0 7,0 0,0 7,0 0,0 30,0 23,0 30,0 23,0 30,0/3,0 30,40/0,1 "
            "30,47 30,40 30,47 30,40 30,47 30,40 30,70 30,100 30,130 30,123 30,130/5,0");
  EXPECT_EQ(stream.color_ranges, (std::vector<PenStream::ColorRange>{{0, 12, 0}, {12, 24, 1}}));
}

TEST(PenStream, PlacesBeyondTheFormatStopAtItsEdge) {
  PenStream stream = write_pen(design_of({{{{{5000, -5000}}}}}));
  EXPECT_EQ(hex(ByteView(stream.bytes).first(4)), "F8 7F 00 80");
  // No stitch says which way the lock should go: down to the right.
  EXPECT_EQ(records(write_pen(design_of({{{{{10, -20}, {10.2, -20}}}}}))),
            "10,-20 15,-15 10,-20 15,-15 10,-20 15,-15 10,-20 15,-15 10,-20/5,0");
}

}  // namespace
}  // namespace purnel

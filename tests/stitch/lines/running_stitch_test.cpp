#include "stitch/lines/running_stitch.h"

#include <gtest/gtest.h>

#include "stitch/lines/join_strokes.h"

namespace purnel {
namespace {

TEST(RunningStitch, FurtherPassesGoBackTheWayTheyCame) {
  Polyline line = {{0, 0}, {5, 0}, {5, 8}};
  Polyline there_and_back_and_there = {{0, 0}, {5, 0}, {5, 8}, {5, 0}, {0, 0}, {5, 0}, {5, 8}};
  EXPECT_EQ(running_stitch(line, false, 10, 3), there_and_back_and_there);
  EXPECT_EQ(running_stitch(line, false, 10, 0), line);
  EXPECT_EQ(running_stitch(line, true, 10), (Polyline{{0, 0}, {5, 0}, {5, 8}, {0, 0}}));
  EXPECT_EQ(running_stitch(Polyline{{0, 0}, {5, 0}}, true, 10).size(), 2U);
  EXPECT_EQ(running_stitch(Polyline{{1, 1}}, true, 10, 9), (Polyline{{1, 1}}));
}

TEST(JoinStrokes, OneWayThroughAllThatTouches) {
  struct Case {
    const char* what;
    std::vector<Polyline> lines;
    std::vector<Polyline> paths;
  };
  const Case cases[] = {
      {"nothing", {{}, {{3, 3}}}, {}},
      {"starts at the left", {{{9, 0}, {5, 5}, {0, 0}}}, {{{0, 0}, {5, 5}, {9, 0}}}},
      {"a plus sign",
       {{{0, 0}, {100, 0}}, {{50, -50}, {50, 50}}},
       {{{0, 0}, {50, 0}, {100, 0}, {50, 0}, {50, -50}, {50, 0}, {50, 50}}}},
      {"an end beside the middle of a line; the shorter branch first",
       {{{0, 0}, {100, 0}}, {{60, 2}, {60, 20}}},
       {{{0, 0}, {60, 0}, {60, 20}, {60, 2}, {100, 0}}}},
      {"a loop", {{{0, 0}, {50, 0}, {50, 50}, {0, 4}}}, {{{0, 0}, {50, 0}, {50, 50}, {0, 4}}}},
      {"apart", {{{0, 0}, {9, 0}}, {{0, 20}, {9, 20}}}, {{{0, 0}, {9, 0}}, {{0, 20}, {9, 20}}}},
      {"lines that follow one another",
       {{{0, 0}, {40, 0}}, {{90, 0}, {43, 0}}},
       {{{0, 0}, {40, 0}, {90, 0}}}},
  };
  for (const Case& c : cases) EXPECT_EQ(join_strokes(c.lines, 5), c.paths) << c.what;
}

}  // namespace
}  // namespace purnel

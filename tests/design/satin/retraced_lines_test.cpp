/*
 * Feeds single lines to without_retraced_stretches and compares the lengths of the lines that come
 * back. A stretch drawn twice has to come out once, either as a line of its own or as the whole
 * result.
 */
#include "design/satin/retraced_lines.h"

#include <gtest/gtest.h>

#include "geom/polyline.h"

namespace purnel {
namespace {

TEST(RetracedLines, WhatAPenWalksBackOverIsALineOfItsOwn) {
  struct Case {
    const char* name;
    LinePath line;
    std::vector<double> lengths;  // what is left of the line first; a closed one doesn't count its last edge
  };
  // In the Y, the stem of 200 is walked up and down, so the two arms of 141.4 stay as one line of
  // 283. The hook goes back only 30, less than the 40 passed below, so it stays whole: 200 + 30 +
  // 100.
  const Case cases[] = {
      {"one way", {{{0, 0}, {200, 0}, {200, 200}}}, {400}},
      {"there and back", {{{0, 0}, {90, 0}, {200, 0}, {100, 0}, {0, 0}}}, {200}},
      {"Y", {{{0, 0}, {100, 100}, {100, 300}, {100, 100}, {200, 0}}}, {283, 200}},
      {"T, drawn past its stem", {{{0, 0}, {200, 0}, {100, 0}, {100, 300}}}, {400, 100}},
      {"a tail on a square", {{{0, 0}, {200, 0}, {200, 200}, {0, 200}, {0, 0}, {-90, 0}}, true}, {600, 90}},
      {"begun at its tip", {{{-90, 0}, {0, 0}, {200, 0}, {200, 200}, {0, 200}, {0, 0}}, true}, {600, 90}},
      {"a hook shorter than the line is wide", {{{0, 0}, {200, 0}, {170, 0}, {170, 100}}}, {330}}};
  for (const Case& each : cases) {
    std::vector<LinePath> lines = without_retraced_stretches({&each.line, 1}, 40);
    ASSERT_EQ(lines.size(), each.lengths.size()) << each.name;
    for (std::size_t i = 0; i < lines.size(); ++i)
      EXPECT_NEAR(polyline_length(lines[i].points), each.lengths[i], 1) << each.name << ", line " << i;
    EXPECT_EQ(lines[0].closed, each.line.closed) << each.name;
  }
}

}  // namespace
}  // namespace purnel

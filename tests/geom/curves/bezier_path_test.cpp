#include "geom/curves/bezier_path.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace purnel {
namespace {

std::string rewritten(std::string_view data) {
  return bezier_path_to_svg_data(parse_svg_path_data(data));
}

TEST(PathData, ReadsTheWholeGrammar) {
  const std::pair<const char*, const char*> cases[] = {
      {"M0 0 L10 0 L10 10 L0 10 Z", "M0 0 L10 0 L10 10 L0 10 Z"},
      {"m1-2.5.5.5 3e1-4E-1", "M1 -2.5 L1.5 -2 L31.5 -2.4"},
      {"M1,2 , 3,4\t5\n,\r6", "M1 2 L3 4 L5 6"},
      {"M10 10 20 10h5H0v5V0", "M10 10 L20 10 L25 10 L0 10 L0 15 L0 0"},
      {"M0 0C1 2 3 4 5 6S9 8 10 10s1 1 2 2", "M0 0 C1 2 3 4 5 6 C7 8 9 8 10 10 C11 12 11 11 12 12"},
      {"M0 0L5 0S9 8 10 10", "M0 0 L5 0 C5 0 9 8 10 10"},  // nothing to mirror after a line
      {"M0 0Q3 3 6 0t6 0", "M0 0 C2 2 4 2 6 0 C8 -2 10 -2 12 0"},
      {"M0 0h9v9zl-5 5", "M0 0 L9 0 L9 9 Z M0 0 L-5 5"},
      {"M1 1M2 2L3 3", "M2 2 L3 3"},
      {"M0 0h9v9h-9v-9zz", "M0 0 L9 0 L9 9 L0 9 Z"},
      {"M0 0L9 9L", "M0 0 L9 9"},
      {"M0 0L9 9 5 x", "M0 0 L9 9"},
      {"M0 0 9 9z5 5", "M0 0 L9 9 Z"},
      {"M5 5z", "M5 5 Z"},
      {"M0 0C0 5 9 5 9 0C9 -5 0 -5 0 0Z", "M0 0 C0 5 9 5 9 0 C9 -5 0 -5 0 0 Z"},
  };
  for (auto [data, out] : cases) {
    EXPECT_EQ(rewritten(data), out) << data;
  }
}

TEST(PathData, WhatCannotBeDrawnIsEmpty) {
  for (const char* data : {"", " ", "M5 5", "L5 5 6 6", "M5,,5 6 6", "M0 0L", "M0 0L1e39 0", "M0 0L1e999 0",
                           "M-3e38 0L3e38 0", "#M0 0L1 1"}) {
    EXPECT_TRUE(parse_path_commands(data).empty()) << data;
    EXPECT_TRUE(parse_svg_path_data(data).empty()) << data;
  }
}

/// The farthest that the drawn arc strays from a circle.
double stray(const char* data, Point center, double radius) {
  double most = 0;
  for (const FlatSubpath& subpath : flatten_bezier_path(parse_svg_path_data(data))) {
    for (Point point : subpath.points) most = std::max(most, std::abs(distance(point, center) - radius));
  }
  return most;
}

TEST(PathData, ArcsTakeTheSideAndTheWayRoundThatTheirFlagsSay) {
  EXPECT_LT(stray("M10 0A10 10 0 0 1 0 10", {0, 0}, 10), 0.003);
  EXPECT_LT(stray("M10 0A10 10 0 1 0 0 10", {0, 0}, 10), 0.003);
  EXPECT_LT(stray("M10 0A10 10 0 0 0 0 10", {10, 10}, 10), 0.003);
  EXPECT_LT(stray("M10 0a10 10 0 11-10 10", {10, 10}, 10), 0.003);  // compact flags
  EXPECT_LT(stray("M10 0A1 1 0 0 1 -10 0", {0, 0}, 10), 0.003);     // too small: grown
  EXPECT_LT(stray("M5000 0A5000 5000 0 0 1 0 5000", {0, 0}, 5000), 0.1);

  // Half an ellipse turned by 90°: as wide as its second radius.
  std::vector<PathCommand> turned = parse_path_commands("M0 0A10 5 90 0 1 0 20");
  ASSERT_EQ(turned.size(), 3U);
  EXPECT_NEAR(turned[1].to.x, 5, 1e-9);
  EXPECT_NEAR(turned[1].to.y, 10, 1e-9);
  EXPECT_EQ(turned[2].to, (Point{0, 20}));

  EXPECT_EQ(rewritten("M0 0A0 5 0 0 1 9 9"), "M0 0 L9 9");
  EXPECT_EQ(rewritten("M0 0A1e30 1e30 0 0 1 9 9"), "M0 0 L9 9");
  EXPECT_EQ(rewritten("M0 0L5 5A5 5 0 0 1 5 5"), "M0 0 L5 5");
  EXPECT_EQ(rewritten("M0 0L5 5A5 5 0 2 1 9 5"), "M0 0 L5 5");
}

TEST(BezierPath, AClosingCurveKeepsItsShape) {
  BezierPath path = parse_svg_path_data("M0 0L9 0C9 5 0 5 0 0Z");
  ASSERT_EQ(path.size(), 1U);
  ASSERT_EQ(path[0].nodes.size(), 2U);
  EXPECT_EQ(path[0].nodes[0].h_in, (Point{0, 5}));
  EXPECT_TRUE(path[0].closed);
}

TEST(BezierPath, TransformingKeepsEmptySubpathsAndFlags) {
  BezierPath path = {{{}, true}, {{{{1, 2}, {1, 2}, {3, 4}}}, true}};
  BezierPath moved = transform_bezier_path(path, {2, 0, 0, 2, 10, 0});
  EXPECT_EQ(moved, (BezierPath{{{}, true}, {{{{12, 4}, {12, 4}, {16, 8}}}, true}}));
  EXPECT_EQ(bezier_path_to_svg_data(path), "M1 2 Z");
  EXPECT_TRUE(flatten_bezier_path(path).empty());
}

TEST(BezierPath, FlattenedRingsDoNotRepeatTheirFirstPoint) {
  std::vector<FlatSubpath> flat = flatten_bezier_path(parse_svg_path_data("M0 0L9 0L9 9ZM0 0C3 0 6 0 9 0"));
  ASSERT_EQ(flat.size(), 2U);
  EXPECT_TRUE(flat[0].closed);
  EXPECT_EQ(flat[0].points, (Polyline{{0, 0}, {9, 0}, {9, 9}}));
  EXPECT_EQ(flat[1].points, (Polyline{{0, 0}, {9, 0}}));
}

}  // namespace
}  // namespace purnel

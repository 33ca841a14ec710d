#include "geom/curves/bezier_corners.h"

#include <gtest/gtest.h>

#include "geom/curves/cubic_length.h"
#include "geom/curves/measured_path.h"

namespace purnel {
namespace {

constexpr std::string_view square = "M0 0 L10 0 L10 10 L0 10 Z";

std::string rounded(std::string_view data, const CornerRadii& radii) {
  return bezier_path_to_svg_data(round_bezier_corners(parse_svg_path_data(data), radii));
}

TEST(BezierCorners, BecomeArcsAsLargeAsTheirSidesAllow) {
  EXPECT_EQ(rounded(square, {{2, 2, 2, 2}}),
            "M2 0 L8 0 C9.105 0 10 0.895 10 2 L10 8 C10 9.105 9.105 10 8 10 L2 10 C0.895 10 0 9.105 0 8 L0 2 "
            "C0 0.895 0.895 0 2 0 Z");
  EXPECT_EQ(rounded(square, {{0, 100}}), "M0 0 L0 0 C5.523 0 10 4.477 10 10 L10 10 L0 10 Z");
  EXPECT_EQ(rounded(square, {{-1, 100, 100}}),
            "M0 0 L5 0 C7.761 0 10 2.239 10 5 L10 5 C10 7.761 7.761 10 5 10 L0 10 Z");
  EXPECT_EQ(rounded("M0 0 L10 0 L20 10", {{0, 5}}),
            "M0 0 L7.929 0 C9.255 0 10.527 0.527 11.464 1.464 L20 10");
}

TEST(BezierCorners, AreNotWhereThePathEndsRunsOnOrTurnsBack) {
  // The last one is a little out of line, but smooth.
  for (std::string_view data : {"M0 0 L5 0 L9 0 L2 0", "M0 0 C0 5 5 9 9 9 C19 9.005 20 5 20 0"})
    EXPECT_EQ(rounded(data, {{900, 900, 900, 900}}), data);
  EXPECT_EQ(rounded(square, {}), square);
}

TEST(BezierCorners, MeetACurvedSideWithoutAKink) {
  const BezierPath path = parse_svg_path_data("M-30 0 L0 0 C0 10 5 25 20 30");
  const BezierSubpath result = round_bezier_corners(path, {{0, 6}}).at(0);
  ASSERT_EQ(result.nodes.size(), 4u);
  EXPECT_TRUE(is_smooth_node(result.nodes[2]));
  EXPECT_NEAR(cubic_arc_length(segment_from(result, 2), 1e-9),
              cubic_arc_length(segment_from(path[0], 1), 1e-9) - 6, 1e-3);
}

}  // namespace
}  // namespace purnel

#include "geom/curves/fit_subpath.h"

#include <gtest/gtest.h>

#include <numbers>

#include "geom/curves/bezier_corners.h"
#include "geom/curves/measured_path.h"
#include "geom/segment.h"
#include "support/polar_ring.h"

namespace purnel {
namespace {

std::string fitted(const Polyline& points, bool closed) {
  std::optional<BezierSubpath> subpath = fit_bezier_subpath(points, closed, 0.1, 40);
  return subpath ? bezier_path_to_svg_data({*subpath}) : "none";
}

/// Steps of 10 that turn by these angles.
Polyline walk(std::initializer_list<double> turns) {
  Polyline points = {{0, 0}, {10, 0}};
  double heading = 0;
  for (double turn : turns) {
    heading += turn * std::numbers::pi / 180;
    points.push_back(points.back() + 10 * Point{std::cos(heading), std::sin(heading)});
  }
  return points;
}

TEST(FitSubpath, MakesLinesOfStraightRuns) {
  EXPECT_EQ(fitted({{0, 0}, {0, 0}, {9, 3}}, false), "M0 0 L9 3");
  EXPECT_EQ(fitted({{0, 0}, {9, 3}, {0, 0}}, true), "none");
  EXPECT_EQ(fitted({{1, 1}, {1, 1}}, false), "none");
  EXPECT_EQ(fitted({{4, 0}, {9, 0}, {9, 2}, {9, 7}, {9, 9}, {0, 9}, {0, 0}, {1, 0}, {4, 0}}, true),
            "M9 0 L9 9 L0 9 L0 0 Z");
}

TEST(FitSubpath, FindsCornersThatStandOut) {
  auto corners = [](const Polyline& points) {
    const std::vector<BezierNode> nodes = fit_bezier_subpath(points, false, 0.1, 40).value().nodes;
    return std::count_if(nodes.begin() + 1, nodes.end() - 1,
                         [](const BezierNode& node) { return !is_smooth_node(node); });
  };
  EXPECT_EQ(corners(walk({15, 15, 30, 15, 15})), 1);
  EXPECT_EQ(corners(walk({15, 25, 30, 15, 15})), 0);
  EXPECT_EQ(corners(walk({80, 80})), 2);
}

TEST(FitSubpath, FollowsAFlowerWithFewSmoothNodes) {
  const Ring flower = polar_ring(1000, [](double angle) { return 100 + 20 * std::sin(5 * angle); });
  const BezierSubpath fit = fit_bezier_subpath(flower, true, 0.1, 40).value();
  EXPECT_LE(fit.nodes.size(), 30u);
  EXPECT_TRUE(std::ranges::all_of(fit.nodes, is_smooth_node));
  Ring curve;
  for (std::size_t i = 0; i < fit.nodes.size(); ++i) {
    for (int step = 0; step < 100; ++step) curve.push_back(segment_from(fit, i).at(step / 100.0));
  }
  for (Point point : flower) ASSERT_LT(distance_to_ring(point, curve), 0.105);
  for (Point point : curve) ASSERT_LT(distance_to_ring(point, flower), 0.12);
}

}  // namespace
}  // namespace purnel

#include "geom/curves/geom_corners.h"

#include <gtest/gtest.h>

#include <numbers>

#include "geom/curves/cubic_length.h"
#include "geom/polyline.h"

namespace purnel {
namespace {

Ring points_of(const GeomSubpath& subpath) {
  Ring points;
  for (const GeomNode& node : subpath.all_nodes()) points.push_back(node.point);
  return points;
}

TEST(GeomCorners, GiveARectangleQuarterCircles) {
  const GeomSubpath ring = GeomPath::rounded_rect({0, 0}, {40, 20}, {4, 4, 4, 4}).subpaths.at(0);
  EXPECT_EQ(points_of(ring), (Ring{{4, 0}, {36, 0}, {40, 4}, {40, 16}, {36, 20}, {4, 20}, {0, 16}, {0, 4}}));
  EXPECT_TRUE(ring.is_line_segment(0));
  EXPECT_EQ(ring.node(1).h_out, (Point{36 + 4 * 0.5522847498307936, 0}));
  EXPECT_NEAR(ring.signed_area(), 800 - (4 - std::numbers::pi) * 16, 0.02);
}

TEST(GeomCorners, ShareASideOnlyWhenBothNeedIt) {
  auto rounded = [](std::vector<double> radii) {
    return points_of(round_geom_corners(GeomPath::rect({0, 0}, {10, 10}), radii).subpaths.at(0));
  };
  EXPECT_EQ(rounded({0, 99, 99}), (Ring{{0, 0}, {5, 0}, {10, 5}, {10, 5}, {5, 10}, {0, 10}}));
  EXPECT_EQ(rounded({-3, 99}), (Ring{{0, 0}, {0, 0}, {10, 10}, {10, 10}, {0, 10}}));
  EXPECT_EQ(rounded({0, 99, 2}), (Ring{{0, 0}, {2, 0}, {10, 8}, {10, 8}, {8, 10}, {0, 10}}));
}

TEST(GeomCorners, CountRadiiThroughSubpathsAndSpareSmoothNodesAndEnds) {
  GeomPath path = GeomPath::ellipse({0, 0}, {9, 5});
  path.subpaths.push_back(GeomPath::rect({0, 0}, {10, 10}).subpaths.at(0));
  path.subpaths[1].closed = false;
  const GeomPath rounded = round_geom_corners(path, std::vector<double>{1, 1, 1, 1, 2, 3, 0, 2});
  EXPECT_EQ(rounded.subpaths.at(0), path.subpaths[0]);
  EXPECT_EQ(points_of(rounded.subpaths.at(1)), (Ring{{0, 0}, {7, 0}, {10, 3}, {10, 10}, {0, 10}}));
}

TEST(GeomCorners, MeetACurvedSideWithoutAKink) {
  const std::vector<GeomNode> nodes = {
      GeomNode::corner({-30, 0}), {{0, 0}, {0, 0}, {0, 10}}, {{20, 30}, {5, 25}, {20, 30}}};
  const GeomPath path = {{GeomSubpath::from_nodes(nodes)}};
  const GeomSubpath rounded = round_geom_corners(path, std::vector<double>{0, 6}).subpaths.at(0);
  ASSERT_EQ(rounded.node_count(), 4u);
  const GeomNode& joint = rounded.node(2);
  EXPECT_NEAR(dot(unit(joint.point - joint.h_in), unit(joint.h_out - joint.point)), 1, 1e-12);
  const double whole = cubic_arc_length(path.subpaths[0].segment(1), 1e-9);
  EXPECT_NEAR(cubic_arc_length(rounded.segment(2), 1e-9), whole - 6, 1e-6);
  EXPECT_NEAR(whole, polyline_length(path.subpaths[0].flattened(1e-5)) - 30, 1e-4);
}

}  // namespace
}  // namespace purnel

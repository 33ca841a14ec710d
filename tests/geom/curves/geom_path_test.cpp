#include "geom/curves/geom_path.h"

#include <gtest/gtest.h>

#include <numbers>

namespace purnel {
namespace {

GeomSubpath numbered_nodes(int count) {
  std::vector<GeomNode> nodes;
  for (int i = 0; i < count; ++i) nodes.push_back(GeomNode::corner({1.0 * i, 0}));
  return GeomSubpath::from_nodes(nodes);
}

TEST(GeomPath, NodesKeepTheirOrderAcrossChunks) {
  for (auto [nodes, chunks] : {std::pair{0, 0u}, {1, 1u}, {256, 1u}, {257, 2u}, {600, 3u}}) {
    EXPECT_EQ(numbered_nodes(nodes).chunk_count(), chunks) << nodes;
  }
  GeomSubpath subpath = numbered_nodes(600);
  EXPECT_EQ(subpath.chunk_mut(1)[44].point.x, 300);
  subpath.rotate_start(500);
  EXPECT_EQ(subpath.node(99).point.x, 599);
  EXPECT_EQ(subpath.node(599).point.x, 499);
}

TEST(GeomPath, ACopySharesNodesButNeverAChange) {
  GeomPath source{{numbered_nodes(600), numbered_nodes(3)}};
  GeomPath copy = source;
  EXPECT_EQ(&copy.subpaths[0].node(300), &source.subpaths[0].node(300));
  EXPECT_EQ(source.transformed({.e = 5}).subpaths[0].node(300), GeomNode::corner({305, 0}));
  copy.subpaths[1].reverse();
  EXPECT_EQ(source, (GeomPath{{numbered_nodes(600), numbered_nodes(3)}}));
}

TEST(GeomPath, AreaFollowsCurvesAndDirection) {
  GeomSubpath rect = GeomPath::rect({10, 20}, {0, 0}).subpaths[0];
  EXPECT_DOUBLE_EQ(rect.signed_area(), 200);
  rect.rotate_start(2);
  rect.closed = false;
  EXPECT_DOUBLE_EQ(rect.signed_area(), 200);

  GeomSubpath ellipse = GeomPath::ellipse({1, 2}, {21, 12}).subpaths[0];
  EXPECT_NEAR(ellipse.signed_area(), 50 * std::numbers::pi, 0.05);
  ellipse.reverse();
  EXPECT_NEAR(ellipse.signed_area(), -50 * std::numbers::pi, 0.05);
}

TEST(GeomPath, WalksAsLinesAndCubics) {
  using enum GeomElement::Kind;
  auto kinds = [](const GeomPath& path) {
    std::vector<GeomElement> elements;
    path.subpaths[0].to_elements(elements);
    std::vector<GeomElement::Kind> result;
    for (const GeomElement& element : elements) result.push_back(element.kind);
    return result;
  };
  EXPECT_EQ(kinds(GeomPath::ellipse({0, 0}, {4, 2})), (std::vector{Move, Cubic, Cubic, Cubic, Cubic, Close}));
  GeomPath triangle = GeomPath::regular_polygon({5, 5}, 2, 0, 0);
  EXPECT_EQ(kinds(triangle), (std::vector{Move, Line, Line, Line, Close}));
  EXPECT_LT(distance(triangle.subpaths[0].node(0).point, {5, 3}), 1e-12);
}

}  // namespace
}  // namespace purnel

/*
 * Checks that closed outlines are recognised as polygons, rectangles and ellipses, and that near
 * misses are refused. The first cases hand ready-made paths to detect_primitive, whose second
 * argument allows for small flaws. The last two trace a painted badge with primitive shapes
 * switched on, since an exact shape may replace an outline only if the neighbour's edge can follow
 * it.
 */
#include "tracer/primitives/detect_primitive.h"

#include <gtest/gtest.h>

#include "tracer/outlines/painted_layers.h"
#include "tracer/primitives/primitive_path.h"

namespace purnel {
namespace {

constexpr Point centre = {70, 60};

template <class Kind>
Kind detected(const GeomPath& path) {
  // A missing result or another kind of shape throws here, so callers need to compare only the
  // measurements.
  const Kind shape = std::get<Kind>(detect_primitive(path.subpaths.at(0), false).value());
  EXPECT_LT(distance(shape.centre, centre), 1e-6);
  return shape;
}

TEST(DetectPrimitive, CountsAPolygonsSides) {
  // Four sides are left out because a square is reported as a rectangle, as the next case shows.
  for (unsigned sides : {3, 5, 6, 7, 9, 12}) {
    const auto polygon = detected<RegularPolygon>(GeomPath::regular_polygon(centre, 40, sides, 10));
    EXPECT_EQ(polygon.sides, sides);
    EXPECT_NEAR(polygon.radius, 40, 1e-6);
    EXPECT_NEAR(polygon.rotation, 10, 1e-6);
  }
}

TEST(DetectPrimitive, CallsASquareARectangle) {
  GeomPath path = GeomPath::regular_polygon(centre, 30, 4, 20);
  // Without a straight segment to tell its angle, only the search for polygons finds it.
  for (bool has_straight_segments : {true, false}) {
    for (GeomNode& node : path.subpaths[0].chunk_mut(0)) {
      // The shift is about 3e-7 for a radius of 30: enough to make the segment no longer exactly
      // straight, too little to change the measurements.
      if (!has_straight_segments) node.h_out = node.point + 1e-8 * (node.point - centre);
    }
    const auto square = detected<Rectangle>(path);
    // The side is 30 · √2 = 42.426. With a corner at 20 degrees the sides stand at 65, which for a
    // square is the same as 65 − 90 = −25.
    EXPECT_NEAR(square.width, 42.426, 0.0005);
    EXPECT_NEAR(square.height, 42.426, 0.0005);
    EXPECT_NEAR(square.rotation, -25, 1e-5);
    EXPECT_EQ(square.corner_radius, 0);
  }
}

TEST(DetectPrimitive, MeasuresEllipsesAndRoundCorners) {
  const auto ellipse = detected<Ellipse>(primitive_to_path(Ellipse{60, 30, 30, centre}));
  EXPECT_NEAR(ellipse.radius_x, 60, 0.05);
  EXPECT_NEAR(ellipse.radius_y, 30, 0.05);
  EXPECT_NEAR(ellipse.rotation, 30, 1e-6);
  // Radii of 50.4 and 49.6 are close enough to become one, and a circle then drops its rotation of
  // 30.
  const auto circle = detected<Ellipse>(primitive_to_path(Ellipse{50.4, 49.6, 30, centre}));
  EXPECT_EQ(circle.radius_x, circle.radius_y);
  EXPECT_EQ(circle.rotation, 0);
  const auto rounded = detected<Rectangle>(primitive_to_path(Rectangle{40, 20, 6, 10, centre}));
  EXPECT_NEAR(rounded.width, 40, 0.2);
  EXPECT_NEAR(rounded.corner_radius, 6, 0.5);
  EXPECT_NEAR(rounded.rotation, 10, 1e-6);
}

TEST(DetectPrimitive, RefusesAStarASpeckAndWhatIsOnlyNearlyRight) {
  GeomSubpath star = GeomPath::regular_polygon(centre, 40, 10, 0).subpaths[0];
  // Every second corner of a ten-sided polygon moves to 0.4 of its distance from the centre, which
  // leaves a star with five points. It is refused even with flaws allowed.
  for (std::size_t i = 1; i < 10; i += 2)
    star.chunk_mut(0)[i] = GeomNode::corner(centre + 0.4 * (star.node(i).point - centre));
  EXPECT_FALSE(detect_primitive(star, true));
  EXPECT_FALSE(detect_primitive(GeomPath::rect({0, 0}, {4.4, 4.4}).subpaths[0], false));

  std::vector<GeomNode> nodes = GeomPath::rect({0, 0}, {80, 40}).subpaths[0].all_nodes();
  // The dent is 4 wide and 0.7 deep in a side 80 long. It decides between the two settings of the
  // second argument.
  nodes.insert(nodes.begin() + 1,
               {GeomNode::corner({38, 0}), GeomNode::corner({40, 0.7}), GeomNode::corner({42, 0})});
  const GeomSubpath dented = GeomSubpath::from_nodes(nodes, true);
  EXPECT_FALSE(detect_primitive(dented, false));
  EXPECT_TRUE(detect_primitive(dented, true));
}

/// A black disc with a red ellipse in it; `blue` is painted over both.
std::vector<TracedShape> traced_badge(Point middle, const std::function<bool(Point)>& blue) {
  PaintedLayers layers(80, 70, [&](Point at) -> Label {
    const Point way = at - middle;
    // The first match wins, so blue covers the ellipse and the ellipse covers the disc. The last
    // comparison is itself the label: 1 in the disc, 0 outside.
    return blue(at) ? 3 : length({way.x / 16, way.y / 9}) < 1 ? 2 : length(way) < 28;
  });
  layers.options.primitive_shapes = true;
  // The order is disc, ellipse, sheet, which the cases below index by number.
  return {layers.trace(1).value().at(0), layers.trace(2).value().at(0), layers.trace(0).value().at(0)};
}

TEST(ExactShapes, AreTheSameForARegionAndTheHoleItLiesIn) {
  const std::vector<TracedShape> shapes = traced_badge({40.3, 35.2}, [](Point) { return false; });
  const TracedShape &disc = shapes[0], &ellipse = shapes[1];
  EXPECT_FALSE(disc.primitive);
  EXPECT_NEAR(std::get<Ellipse>(ellipse.primitive.value()).radius_x, 16, 0.1);
  GeomSubpath hole = disc.outline.subpaths.at(1);
  hole.reverse();
  // The nodes must be identical, not merely close, once the hole is turned to run the same way as
  // the ellipse.
  EXPECT_EQ(hole, ellipse.outline.subpaths.at(0));
}

TEST(ExactShapes, NeverPartNeighbours) {
  // Three things keep the ellipse a plain outline: a hole of its own, a third region that touches
  // its edge from outside, and the edge of the sheet, which it crosses at 15.9 − 16 = −0.1.
  const auto with_dot = traced_badge({40, 35}, [](Point at) { return distance(at, {40, 35}) < 3; });
  const auto with_junctions = traced_badge({40, 35}, [](Point at) {
    return lies_in(at, {52, 39}, {60, 45}) && length({(at.x - 40) / 16, (at.y - 35) / 9}) >= 1;
  });
  const auto on_the_border = traced_badge({15.9, 35}, [](Point) { return false; });
  for (const std::vector<TracedShape>& shapes : {with_dot, with_junctions, on_the_border})
    EXPECT_FALSE(shapes[1].primitive);
  EXPECT_NEAR(with_dot[0].outline.subpaths.at(1).signed_area(),
              -with_dot[1].outline.subpaths.at(0).signed_area(), 1e-9);
}

}  // namespace
}  // namespace purnel

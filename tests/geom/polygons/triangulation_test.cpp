/*
 * Triangulates sampled rings and checks the mesh by its counts, its area and the links between
 * neighbouring triangles. A shape without holes must give a tree of triangles, and one with a
 * single hole a closed loop.
 */
#include "geom/polygons/triangulation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "geom/ring.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

TEST(Triangulation, FillsTheShapeWithOneTreeOfTriangles) {
  Triangulation mesh = triangulate_rings(Shape{letter_f()});
  EXPECT_EQ(mesh.points.size(), 437U);
  ASSERT_EQ(mesh.triangles.size(), 435U);
  double area = 0;
  std::size_t links = 0;
  for (std::size_t i = 0; i < mesh.triangles.size(); ++i) {
    const Triangle& triangle = mesh.triangles[i];
    auto [a, b, c] = triangle.corners;
    area += std::abs(signed_area(Ring{mesh.points[a], mesh.points[b], mesh.points[c]}));
    links += triangle.links();
    // Neighbours must know each other: if i names other, other must have a slot for i.
    for (std::optional<std::size_t> other : triangle.neighbours)
      EXPECT_TRUE(!other || mesh.triangles[*other].slot_to(i));
  }
  EXPECT_NEAR(area, std::abs(signed_area(letter_f())), 1e-6);
  // A tree of 435 triangles has 434 links, and each is counted from both of its ends.
  EXPECT_EQ(links, 2 * 434U);
}

TEST(Triangulation, SamplesNearlyOnOneCircleMakeNoTrianglesThatOverlap) {
  Shape rings = {circle_ring(600, 2000), circle_ring(480, 2000)};
  // Rounding to a grid puts the samples slightly off their circles, so that which of them share a
  // circle is decided by tiny differences.
  for (Ring& ring : rings)
    for (Point& point : ring) point = Point{std::round(point.x * 1e4), std::round(point.y * 1e4)} / 1.6e4;
  Triangulation mesh = triangulate_rings(rings);
  EXPECT_EQ(mesh.triangles.size(), 4000U);
  EXPECT_EQ(std::ranges::count(mesh.triangles, 2U, &Triangle::links), 4000);
}

TEST(Triangulation, RingsThatGiveNoSamplesStillCount) {
  Triangulation mesh =
      triangulate_rings(Shape{{{5, 5}, {9, 9}}, rectangle(20, 0, 1.4, 1.5), rectangle(0, 0, 1.5, 1.5)});
  ASSERT_EQ(mesh.points.size(), 4U);
  // Origins count the rings as they were passed in, so the two that gave no samples still take up
  // the numbers 0 and 1.
  EXPECT_EQ(mesh.origins[0].ring, 2U);
  ASSERT_EQ(mesh.triangles.size(), 2U);
  EXPECT_EQ(mesh.triangles[0].links(), 1U);
}

TEST(Triangulation, AnEndlessOutlineHasNoTriangles) {
  EXPECT_TRUE(triangulate_rings(Shape{rectangle(0, 0, 90'000, 20)}).triangles.empty());
}

}  // namespace
}  // namespace purnel

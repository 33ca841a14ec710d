/*
 * Checks which shape is chosen to hold another, mostly with squares laid inside one another on a
 * 100 × 100 picture. `containers` turns the answers into plain indices in the order of the shapes.
 * Unstacked, the tightest enclosing shape wins; stacked, the order of drawing limits the choice as
 * well.
 */
#include "tracer/containment/find_containers.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TracedShape shape_of(GeomPath outline) {
  TracedShape shape;
  shape.outline = std::move(outline);
  return shape;
}

TracedShape square(double from, double to) {
  return shape_of(GeomPath::rect({from, from}, {to, to}));
}

/// −1 for none.
std::vector<int> containers(const std::vector<TracedShape>& shapes, bool stacked) {
  std::vector<int> indices;
  for (const auto& container : find_containers(shapes, {100, 100}, stacked)) {
    indices.push_back(container ? static_cast<int>(*container) : -1);
  }
  return indices;
}

TEST(FindContainers, TakesTheSmallestButNeverTheWholePicture) {
  const std::vector shapes = {square(1, 99),  square(30, 40), square(10, 90),
                              square(20, 60), square(92, 95), {}};
  // Square 1 lies in 0, 2 and 3, and the smallest of them, 3, wins. Square 0 nearly fills the
  // picture and holds nothing, so 2 and 4 have no container.
  EXPECT_EQ(containers(shapes, false), (std::vector{-1, 3, -1, 2, -1, -1}));
  // Stacked, a container must come earlier in the list: 2 and 3 both come after 1, which is left
  // with none.
  EXPECT_EQ(containers(shapes, true), (std::vector{-1, -1, -1, 2, -1, -1}));
}

TEST(FindContainers, GoesByTheOutlineWithHalfAPixelOfSlack) {
  const TracedShape disc = shape_of(GeomPath::ellipse({10, 10}, {90, 90}));
  // Both squares lie in the disc's box. The corner (23, 23) is 38.2 from the centre, within the
  // radius of 40, but (20, 20) is 42.4 away.
  EXPECT_EQ(containers({disc, square(23, 50), square(20, 49)}, false), (std::vector{-1, 0, -1}));
  // Sticking out by 0.3 at the 9.7 side is allowed, by 0.6 at 90.6 is not.
  EXPECT_EQ(containers({square(10, 90), square(9.7, 20), square(80, 90.6)}, false), (std::vector{-1, 0, -1}));
}

TEST(FindContainers, PutsNothingInStrokesOrOpenOutlines) {
  TracedShape stroke = square(20, 80), open = square(30, 70);
  stroke.kind = TracedShape::Kind::Stroke;
  open.outline.subpaths[0].closed = false;
  EXPECT_EQ(containers({square(10, 90), stroke, open, square(40, 50)}, false), (std::vector{-1, 0, 0, 0}));
}

TEST(FindContainers, NeverMovesAStackedShapeUnderAnother) {
  // In the second the last would be drawn before the third, which overlaps it.
  const std::vector shapes = {square(5, 95), square(10, 50), square(40, 80), square(35, 45), square(15, 20)};
  // Square 3 fits into 1, but joining it would put 3 before 2. Square 4 touches neither 2 nor 3
  // and may join.
  EXPECT_EQ(containers(shapes, true), (std::vector{-1, 0, 0, 0, 1}));
  EXPECT_EQ(containers(shapes, false), (std::vector{-1, 0, 0, 1, 1}));
}

TEST(FindContainers, GivesUpAboveTwentyThousandShapes) {
  std::vector shapes = {square(5, 95)};
  for (int i = 1; i < 20'000; ++i) {
    // Squares of 0.25 at steps of 0.5 do not overlap, so the big square is the only container for
    // each.
    const Point corner = {10 + i % 150 * 0.5, 10 + i / 150 * 0.5};
    shapes.push_back(shape_of(GeomPath::rect(corner, corner + Point{0.25, 0.25})));
  }
  EXPECT_EQ(std::ranges::count(containers(shapes, true), 0), 19'999);
  shapes.push_back(square(6, 7));
  EXPECT_EQ(containers(shapes, true), std::vector(20'001, -1));
}

}  // namespace
}  // namespace purnel

#include "design/order/covering/joined_rims.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "design/drawing.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"

namespace purnel {
namespace {

/// As a drawing has it, with no word on how it is to be sewn.
DesignObject drawn_fill(double x, double y, double width, double height, Rgb thread) {
  DesignObject fill = area(StitchKind::Fill, {rectangle(x, y, width, height)}, thread);
  fill.unasked_kind = StitchKind::Fill;
  return fill;
}

/// What is sewn of each object.
std::vector<Shape> sewn(const std::vector<DesignObject>& objects) {
  std::vector<std::size_t> order(objects.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  std::vector<Shape> shapes;
  for (const CutOutline& cut : cut_outlines(objects, order, std::vector<bool>(objects.size()), {}))
    shapes.push_back(cut.left ? cut.left->rings : objects[shapes.size()].outline.rings);
  return shapes;
}

TEST(JoinedRims, StepsOfAHairAreSewnInAFewBands) {
  for (bool are_striped : {false, true}) {
    std::vector<DesignObject> steps;
    for (int i = 0; i < 60; ++i) {
      Rgb shade{static_cast<std::uint8_t>(250 - i), 0, 0};
      steps.push_back(drawn_fill(0, 0.6 * i, 400, 200 - 0.6 * i, are_striped && i % 2 == 0 ? blue : shade));
    }
    steps.push_back(drawn_fill(0, 36, 400, 164, blue));
    std::vector<Shape> shapes = sewn(steps);
    EXPECT_NEAR(shape_area(union_shapes(shapes)), 400 * 200, 1);
    auto bands = std::ranges::count_if(shapes, [](const Shape& shape) { return !shape.empty(); });
    EXPECT_GE(bands, 4) << are_striped;
    EXPECT_LE(bands, are_striped ? 40 : 6);
  }
}

TEST(JoinedRims, AGradientInStepsIsSewnInAFewBands) {
  for (int count : {30, 80}) {
    std::vector<DesignObject> steps;
    for (int i = 0; i < count; ++i) {
      double way = 1.0 * i / count;
      Rgb colour{255, static_cast<std::uint8_t>(200 - 130 * way), 100};
      steps.push_back(drawn_fill(500 * way, 0, 500 * (1 - way), 300, colour));
    }
    std::vector<Shape> shapes = sewn(steps);
    EXPECT_NEAR(shape_area(union_shapes(shapes)), 500 * 300, 1);
    auto bands = std::ranges::count_if(shapes, [](const Shape& shape) { return !shape.empty(); });
    EXPECT_GE(bands, 6) << count;
    EXPECT_LE(bands, 12) << count;
  }
}

TEST(JoinedRims, OnlyANarrowRimOfNearlyTheSameColourIsLeftToItsNeighbour) {
  const Rgb ground{200, 0, 0}, shade{180, 0, 0}, hardly_other{195, 0, 0}, blurred = mixed(ground, blue, 0.5);
  auto named = [](DesignObject fill) {
    fill.unasked_kind.reset();
    return fill;
  };
  struct Case {
    const char* what;
    DesignObject fill;
    bool is_sewn;
  };
  for (const Case& c : {
           Case{"0.8 mm of a shade", drawn_fill(100, 92, 200, 100, shade), false},
           Case{"1.2 mm of a shade", drawn_fill(100, 88, 200, 100, shade), true},
           Case{"2.8 mm that no eye tells from the ground", drawn_fill(100, 72, 200, 100, hardly_other),
                false},
           Case{"3.2 mm of that", drawn_fill(100, 68, 200, 100, hardly_other), true},
           Case{"0.8 mm of another colour", drawn_fill(100, 92, 200, 100, blue), true},
           Case{"0.05 mm of another colour", drawn_fill(100, 99.5, 200, 100, blue), false},
           Case{"0.3 mm in which the colours beside it blur", drawn_fill(97, 97, 206, 206, blurred), false},
           Case{"0.5 mm of that", drawn_fill(95, 95, 210, 210, blurred), true},
           Case{"0.3 mm of a colour between others", drawn_fill(97, 97, 206, 206, {0, 200, 0}), true},
           Case{"a fill that was asked for", named(drawn_fill(100, 92, 200, 100, shade)), true},
           Case{"a narrow shape that lies open", drawn_fill(100, 92, 200, 10, shade), true},
       }) {
    std::vector<Shape> shapes =
        sewn({drawn_fill(0, 0, 400, 400, ground), c.fill, drawn_fill(100, 100, 200, 200, blue)});
    EXPECT_EQ(!shapes[1].empty(), c.is_sewn) << c.what;
    EXPECT_NEAR(shape_area(union_shapes(shapes)), 400 * 400, 1) << c.what;
  }
}

TEST(JoinedRims, TheSoftEdgeOfAPictureIsSewnOnlyWhereASeamWouldOpen) {
  const Rgb dark{40, 40, 40}, middle{120, 120, 120}, pale{200, 200, 200};
  DesignObject beside = drawn_fill(0, 0, 400, 400, pale);
  beside.outline.fill_rule = FillRule::EvenOdd;
  beside.outline.rings.push_back(rectangle(97, 97, 206, 206));
  for (bool is_on_cloth : {true, false}) {
    std::vector<DesignObject> drawn{drawn_fill(98, 98, 204, 204, pale), drawn_fill(99, 99, 202, 202, middle),
                                    drawn_fill(100, 100, 200, 200, dark)};
    if (!is_on_cloth) drawn = {beside, drawn_fill(97, 97, 206, 206, middle), drawn.back()};
    std::vector<Shape> shapes = sewn(drawn);
    EXPECT_EQ(shapes[1].empty(), is_on_cloth);
    EXPECT_EQ(shapes[0].empty(), is_on_cloth);
  }
}

TEST(JoinedRims, ATipOnBareClothKeepsItsColour) {
  const Rgb grey{200, 200, 200}, black{};
  // It lies on the blue one with less than a thread's width, and half of it under the black one.
  std::vector<Shape> shapes = sewn({drawn_fill(0, 0, 100.5, 100, blue), drawn_fill(100, 0, 18, 8, grey),
                                    drawn_fill(109, -50, 200, 100, black)});
  EXPECT_FALSE(shapes[1].empty());
}

}  // namespace
}  // namespace purnel

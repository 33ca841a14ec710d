#include <gtest/gtest.h>

#include "design/drawing.h"
#include "design/order/covering/cut_outlines.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"

namespace purnel {
namespace {

DesignObject traced(Shape rings, Rgb thread) {
  DesignObject fill = area(StitchKind::Fill, std::move(rings), thread);
  fill.unasked_kind = StitchKind::Fill;
  return fill;
}

Ring grown_square(double by) {
  return rectangle(600 - by, 100 - by, 200 + 2 * by, 200 + 2 * by);
}

TEST(TracedGrounds, AColourIsNotSewnBelowADarkerShapeRoundWhichItWouldShowAsAHair) {
  const Rgb gold{208, 164, 28}, blurred{120, 120, 120}, black{};
  const Ring body = rectangle(0, 0, 400, 400);
  struct Case {
    const char* name;
    double rim;
    Rgb between;
    bool stays;
  };
  for (const Case& c : {Case{"a hair outside a soft edge", 2, blurred, false},
                        Case{"a rim outside a soft edge", 8, blurred, true},
                        Case{"a hair outside another colour", 2, {0, 0, 200}, true}}) {
    std::vector<DesignObject> objects{traced({body, grown_square(1 + c.rim)}, gold),
                                      traced({grown_square(1)}, c.between), traced({grown_square(0)}, black)};
    std::vector<std::size_t> order{0, 1, 2};
    std::vector<CutOutline> cuts = cut_outlines(objects, order, std::vector<bool>(objects.size()), {});
    ASSERT_TRUE(cuts[0].left) << c.name;
    const Shape& sewn = cuts[0].left->rings;
    EXPECT_EQ(box_around(sewn).max.x > 500, c.stays) << c.name;
    EXPECT_NEAR(shape_area(intersect_shapes(sewn, FillRule::EvenOdd, Shape{body})), shape_area(Shape{body}),
                1);
  }
}

}  // namespace
}  // namespace purnel

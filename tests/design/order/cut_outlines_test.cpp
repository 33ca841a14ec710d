#include "design/order/cut_outlines.h"

#include <gtest/gtest.h>

#include <functional>
#include <numeric>

#include "design/compile.h"
#include "design/drawing.h"
#include "geom/box.h"
#include "geom/ring.h"

namespace purnel {
namespace {

DesignObject fill(double x, double y, double width, double height, Rgb thread = blue) {
  return area(StitchKind::Fill, {rectangle(x, y, width, height)}, thread);
}

Shape left_of_first(const std::vector<DesignObject>& objects) {
  std::vector<std::size_t> order(objects.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  return cut_outlines(objects, order, std::vector<bool>(objects.size()), {})[0].left.value().rings;
}

double area_of(const Shape& rings) {
  double sum = 0;
  for (const Ring& ring : rings) sum += signed_area(ring);
  return std::abs(sum);
}

TEST(CutOutlines, HalfAMillimetreStaysUnderTheEdgeOfWhatCovers) {
  EXPECT_NEAR(area_of(left_of_first({fill(0, 0, 100, 100), fill(0, 0, 100, 100)})), 100 * 100 - 90 * 90, 0.1);
  // Twenty stripes cover as one shape does.
  std::vector objects{fill(0, 0, 300, 100)};
  for (int i = 0; i < 20; ++i) objects.push_back(fill(50 + 10 * i, -50, 10, 200));
  EXPECT_NEAR(area_of(left_of_first(objects)), 2 * 55 * 100, 0.1);
}

TEST(CutOutlines, StripesTooThinToBeSewnHideNothing) {
  std::vector objects{fill(0, 0, 300, 100), fill(200, -50, 200, 200)};
  for (int i = 0; i < 60; ++i) objects.push_back(fill(20 + 2 * i, -50, 2, 200));
  EXPECT_NEAR(area_of(left_of_first(objects)), 205 * 100, 0.1);
}

TEST(CutOutlines, SliversGoAndDrawnSpecksStay) {
  DesignObject under = area(StitchKind::Fill, {rectangle(0, 0, 100, 20), rectangle(200, 0, 10, 10)});
  Shape left = left_of_first({under, fill(-50, -50, 145 + 3, 100)});
  ASSERT_EQ(left.size(), 1U);
  EXPECT_EQ(box_around(left), (Box{{200, 0}, {210, 10}}));
}

TEST(CutOutlines, OnlyWhatReallyHidesAFillTakesItAway) {
  using Change = std::function<void(DesignObject&, DesignObject&, PlanSettings&)>;
  auto is_sewn = [](const Change& change) {
    std::vector objects{fill(20, 20, 30, 30, red), fill(0, 0, 70, 200)};
    PlanSettings settings;
    change(objects[0], objects[1], settings);
    StitchedDesign design = compile_design("", objects, settings);
    EXPECT_NE(design.object_flags[0], design.object_stitch_counts[0] > 0);
    return design.object_stitch_counts[0] > 0;
  };
  EXPECT_FALSE(is_sewn([](auto&, auto&, auto&) {}));
  EXPECT_FALSE(is_sewn([](auto&, auto& over, auto&) { over.params.kind = StitchKind::Satin; }));
  EXPECT_TRUE(is_sewn([](auto&, auto&, auto& settings) { settings.remove_overlaps = false; }));
  EXPECT_TRUE(is_sewn([](auto& under, auto&, auto&) { under.params.kind = StitchKind::Satin; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.spacing = 3; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.fade = 50; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.hide = true; }));
  EXPECT_TRUE(is_sewn([](auto&, auto& over, auto&) { over.params.pull = 1e7; }));
  EXPECT_TRUE(is_sewn([](auto& under, auto&, auto&) {
    auto path = std::make_shared<EditedPath>();
    path->rings = {{{20, 20}, {40, 20}}};
    under.edited = path;
  }));
}

}  // namespace
}  // namespace purnel

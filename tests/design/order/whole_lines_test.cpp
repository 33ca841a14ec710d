#include "design/order/whole_lines.h"

#include <gtest/gtest.h>

#include "design/drawing.h"

namespace purnel {
namespace {

constexpr Rgb brown{120, 60, 20};

DesignObject fill(double x, double y, double width, double height, Rgb thread = blue) {
  return area(StitchKind::Fill, {rectangle(x, y, width, height)}, thread);
}

DesignObject drawn_line(Polyline points) {
  DesignObject line = lines(StitchKind::Run, {std::move(points)}, brown);
  line.unasked_kind = StitchKind::Run;
  line.outline.width = 4;
  return line;
}

TEST(WholeLines, ComeAfterTheFillsThatEndAtTheirSide) {
  const DesignObject skin = fill(0, 0, 300, 300, red);
  DesignObject outline = drawn_line(rectangle(0, 0, 300, 300));
  outline.outline.lines[0].closed = true;
  const DesignObject shade = fill(2, 150, 296, 148), patch = fill(50, 50, 100, 100);
  DesignObject hairline = outline;
  hairline.outline.width = 0.1;
  hairline.has_fill = true;
  DesignObject kept = patch;
  kept.params.keep = true;
  using Order = std::vector<std::size_t>;
  struct Case {
    const char* what;
    std::vector<DesignObject> objects;
    Order order;
  };
  for (const Case& c : {
           Case{"a shade flush inside of it", {skin, outline, shade, patch}, {0, 2, 1, 3}},
           Case{"two of them", {skin, outline, shade, patch, fill(2, 2, 296, 148)}, {0, 2, 3, 4, 1}},
           Case{"a shade over half of it", {skin, outline, fill(0, 150, 300, 150)}, {0, 2, 1}},
           Case{"a shade inside of a hairline", {skin, hairline, shade}, {0, 1, 2}},
           Case{"a fill just below it", {drawn_line({{20, -2}, {80, -2}}), fill(0, 0, 100, 100)}, {1, 0}},
           Case{"the same, drawn the other way",
                {drawn_line({{80, -2}, {20, -2}}), fill(0, 0, 100, 100)},
                {1, 0}},
           Case{"a fill across it", {skin, outline, fill(200, 150, 200, 100)}, {0, 1, 2}},
           Case{"a fill across it after a shade",
                {skin, outline, shade, fill(200, 20, 200, 100)},
                {0, 2, 1, 3}},
           Case{"a fill that a line ends at", {skin, drawn_line({{50, 20}, {50, 50}}), patch}, {0, 1, 2}},
           Case{"a crack between two fills",
                {drawn_line({{50, 20}, {50, 90}}), fill(-50, 0, 100, 100), fill(50, 0, 100, 100)},
                {0, 1, 2}},
           Case{"a thin line across it below the shade",
                {skin, outline, lines(StitchKind::Run, {{{-50, 20}, {50, 20}}}), shade},
                {0, 1, 2, 3}},
           Case{"what stays in its place before the shade", {skin, outline, kept, shade}, {0, 1, 2, 3}},
       })
    EXPECT_EQ(order_with_whole_lines(c.objects), c.order) << c.what;
}

TEST(WholeLines, AnOutlineInItsFillsColourStaysWithThatUnlessItShowsAlone) {
  const DesignObject sign = fill(0, 0, 300, 300, brown), bar = fill(100, 2, 30, 296);
  DesignObject outline = drawn_line(rectangle(0, 0, 300, 300));
  outline.outline.lines[0].closed = true;
  DesignObject other = outline;
  other.thread_rgb = red;
  struct Case {
    const char* what;
    std::vector<DesignObject> objects;
    bool is_moved;
  };
  for (const Case& c : {
           Case{"round a bar", {sign, outline, bar}, false},
           Case{"drawn before its fill", {outline, sign, bar}, false},
           Case{"beside the next stripe of a flag", {sign, outline, fill(0, 300, 300, 300)}, false},
           Case{"round another half", {sign, outline, fill(0, 150, 300, 150)}, true},
           Case{"in another colour", {sign, other, bar}, true},
       })
    EXPECT_EQ(order_with_whole_lines(c.objects).back() != 2, c.is_moved) << c.what;
}

}  // namespace
}  // namespace purnel

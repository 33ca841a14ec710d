/*
 * Paints shapes from point predicates and checks which parts the tracer turns into strokes along
 * their centre lines and which stay regions. `traced` runs the whole trace, with the line width as
 * the limit for what is thin, and `ends_of` reads a stroke's two ends for comparison with the pen
 * that painted it. The last two tests call `trace_thin_parts` directly, to see which pixels it
 * takes and where it stops.
 */
#include "tracer/centre_lines/thin_parts.h"

#include <gtest/gtest.h>

#include <numeric>

#include "geom/segment.h"
#include "tracer/outlines/painted_layers.h"

namespace purnel {
namespace {

using Cap = TracedShape::Cap;

std::vector<TracedShape> traced(const PaintedLayers::Painter& painter, double line_width, int samples = 8) {
  PaintedLayers layers(90, 70, painter, samples);
  layers.options.centre_lines = true;
  layers.options.line_width = line_width;
  return layers.trace(1).value();
}

/// Of a shape's only line, from left to right.
Segment ends_of(const TracedShape& shape) {
  EXPECT_EQ(shape.kind, TracedShape::Kind::Stroke);
  EXPECT_EQ(shape.outline.subpaths.size(), 1u);
  const std::vector<GeomNode> nodes = shape.outline.subpaths.at(0).all_nodes();
  const Point first = nodes.front().point, last = nodes.back().point;
  // The direction of tracing is left open, so the end with the smaller x comes first. A pen to be
  // compared with it has to be given in the same order.
  return first.x < last.x ? Segment{first, last} : Segment{last, first};
}

TEST(CentreLines, GiveBackThePensWayWidthAndCap) {
  for (Segment pen :
       {Segment{{12.2, 30.3}, {75.6, 30.3}}, Segment{{15, 12}, {70, 50}}, Segment{{40, 60}, {50, 10}}}) {
    for (Cap cap : {Cap::Round, Cap::Square}) {
      const auto shapes = traced(
          [&](Point at) {
            // The square pen is an oblong about the segment's middle, 3 to either side and 3
            // beyond each end; the round one is whatever lies nearer than 3 to the segment. Both
            // are 6 wide and equally long, so only the corners tell the caps apart.
            const Point along = unit(pen.to - pen.from), way = at - (pen.from + pen.to) / 2;
            if (cap == Cap::Round) return distance_to_segment(at, pen.from, pen.to) < 3;
            return std::abs(cross(along, way)) < 3 &&
                   std::abs(dot(along, way)) < distance(pen.from, pen.to) / 2 + 3;
          },
          10);
      ASSERT_EQ(shapes.size(), 1u);
      EXPECT_EQ(shapes[0].cap, cap);
      EXPECT_NEAR(shapes[0].stroke_width, 6, 0.2);
      EXPECT_LT(distance(ends_of(shapes[0]).from, pen.from), 0.7);
      EXPECT_LT(distance(ends_of(shapes[0]).to, pen.to), 0.7);
    }
  }
}

TEST(CentreLines, SmoothAHardEdgedHairlineThatHangsTogetherByCorners) {
  // The line is 1 high and rises 0.37 per column, so each column holds one pixel, and neighbours
  // touch only by a corner where the row changes. Columns 5 to 84 make the weight of 80 below.
  const auto shapes = traced(
      [](Point at) { return at.x > 5 && at.x < 85 && std::abs(at.y - 10 - 0.37 * at.x) <= 0.5; }, 3, 1);
  ASSERT_EQ(shapes.size(), 1u);
  EXPECT_EQ(shapes[0].outline.node_count(), 2u);
  EXPECT_EQ(shapes[0].weight, 80u);
}

TEST(CentreLines, TakeATailButNotAStubFromAnArea) {
  auto with_tail = [](double length) {
    return traced(
        [=](Point at) {
          return distance(at, {25, 35}) < 15 || lies_in(at, {25, 34}, {40 + length, 37});
        },
        5);
  };
  const std::vector<TracedShape> shapes = with_tail(30);
  ASSERT_EQ(shapes.size(), 2u);
  EXPECT_EQ(shapes[0].kind, TracedShape::Kind::Region);
  // The disc alone has 15² × π ≈ 707, so the tail must be gone from the region.
  EXPECT_NEAR(shapes[0].outline.subpaths.at(0).signed_area(), 707, 12);
  EXPECT_LT(ends_of(shapes[1]).from.x, 41.5);  // reaches into the body
  // The tail is 3 wide and ends at x = 70; its line stops half a width earlier, at 68.5, and the
  // cap covers the rest.
  EXPECT_NEAR(ends_of(shapes[1]).to.x, 68.5, 0.3);
  EXPECT_EQ(with_tail(4).size(), 1u);
}

TEST(CentreLines, LeaveWhatIsTooWideOrHasNoLengthToTheOutlines) {
  auto bar = [](Point at) { return at.y < 5; };  // along the picture's border
  EXPECT_EQ(traced(bar, 5).at(0).kind, TracedShape::Kind::Stroke);
  // A limit of 5 still takes in the bar 5 wide, 4.9 no longer does. Zero, negative, infinite and
  // undefined limits give no strokes at all, where an infinite one might be thought to take
  // everything.
  for (double line_width : {4.9, 0.0, -1.0, HUGE_VAL, std::nan("")})
    EXPECT_EQ(traced(bar, line_width).at(0).kind, TracedShape::Kind::Region);
  // Narrow enough for a limit of 9, but a 5 × 5 square is no longer than it is wide.
  EXPECT_EQ(traced(
                [](Point at) {
                  return lies_in(at, {9, 9}, {14, 14});
                },
                9)
                .at(0)
                .kind,
            TracedShape::Kind::Region);
}

TEST(CentreLines, TakeTheirWidthFromTheAreaWhenTheColoursAreTooAlike) {
  PaintedLayers layers(90, 70, [](Point at) { return lies_in(at, {10, 10}, {70, 15}); });
  // One colour everywhere leaves no contrast to measure an edge by. What remains is the area: 60 ×
  // 5 = 300 pixels, which must be taken in full.
  for (std::size_t pixel = 0; pixel < 90 * 70; ++pixel) layers.set_colour(pixel % 90, pixel / 90, {9, 9, 9});
  const LayerCentreLines lines = trace_thin_parts(layers.context, 1);
  EXPECT_DOUBLE_EQ(lines.shapes.at(0).stroke_width, 5);
  EXPECT_EQ(std::accumulate(lines.taken.begin(), lines.taken.end(), 0), 300);
}

TEST(CentreLines, EndWhenTheirBoxesHaveUsedUpTheBudget) {
  // A hundred frames within each other, whose boxes have 5.4 million cells.
  PaintedLayers layers(
      400, 400,
      [](Point at) { return std::fmod(std::max(std::abs(at.x - 200), std::abs(at.y - 200)), 2) > 1; }, 1);
  const std::size_t lines = trace_thin_parts(layers.context, 1).shapes.size();
  // Of the hundred frames more than 30 must come back but fewer than 50: the search stops part way
  // and keeps the lines found until then.
  EXPECT_GT(lines, 30u);
  EXPECT_LT(lines, 50u);
}

}  // namespace
}  // namespace purnel

/*
 * Paints small pictures from functions, traces them and checks the outlines to a fraction of a
 * pixel. Two cases run a whole trace through black_ring; the others work on a PaintedLayers
 * object, whose options and context they change between runs. Those changes carry over to the next
 * run, so a case that counts anchors has to set the count back itself. The layer step returns an
 * optional: no value stands for a refusal or for too many anchors, an empty list for a layer
 * without shapes.
 */
#include "tracer/outlines/trace_layer.h"

#include <gtest/gtest.h>

#include "painted_layers.h"
#include "tracer/curves/chains.h"
#include "tracer/outlines/layer_contours.h"
#include "tracer/trace_image.h"

namespace purnel {
namespace {

/// The one black ring that a whole trace in two colours finds.
std::vector<GeomNode> black_ring(const RgbaImage& picture) {
  TraceOptions options;
  options.colour_count = 2;
  std::vector<TracedShape> shapes = trace_image(picture, options, 60'000).shapes;
  // The sheet around the figure is traced as a shape too, so whatever is not pure black is
  // dropped. The expectations below only report a wrong count and go on; at(0) then throws on an
  // empty list instead of reading past its end.
  std::erase_if(shapes, [](const TracedShape& shape) { return shape.colour != Rgb{0, 0, 0}; });
  EXPECT_EQ(shapes.size(), 1u);
  EXPECT_EQ(shapes.at(0).outline.subpaths.size(), 1u);
  return shapes.at(0).outline.subpaths.at(0).all_nodes();
}

TEST(TraceLayer, PutsARectanglesCornersBetweenThePixels) {
  PaintedLayers layers(60, 50, [](Point at) { return lies_in(at, {10.25, 12.75}, {42.5, 33.5}); });
  std::vector<GeomNode> nodes = black_ring(layers.picture);
  ASSERT_EQ(nodes.size(), 4u);
  // Each value is a multiple of 1/1024 near the painted edge. For the left edge, a quarter of 255
  // rounds to level 64, 64/255 is 0.25098, and the nearest multiple is 257/1024 = 0.2509765625.
  double left = 10.2509765625, right = 42.498046875, top = 12.7490234375, bottom = 33.498046875;
  for (Point corner : Ring{{left, top}, {right, top}, {right, bottom}, {left, bottom}}) {
    EXPECT_TRUE(std::ranges::any_of(nodes,
                                    [&](const GeomNode& node) {
                                      // Equality with a fresh corner at the same point rules out a
                                      // smooth node as well as handles pulled away from it. The
                                      // order of the nodes in the ring is left open.
                                      return distance(node.point, corner) < 1e-9 &&
                                             node == GeomNode::corner(node.point);
                                    }))
        << corner.x << ' ' << corner.y;
  }
}

TEST(TraceLayer, MakesACircleOfAHardEdgedDisc) {
  PaintedLayers layers(
      60, 50,
      [](Point at) {
        return distance(at, {30, 29}) <= 15;
      },
      1);
  std::vector<GeomNode> nodes = black_ring(layers.picture);
  ASSERT_EQ(nodes.size(), 4u);
  for (const GeomNode& node : nodes) {
    EXPECT_EQ(node.kind, NodeKind::Smooth);
    // The four nodes must agree on one radius, which comes out 0.09 short of the painted 15.
    EXPECT_NEAR(distance(node.point, {30, 29}), 14.910, 0.0005);
  }
}

TEST(TraceLayer, GivesNeighboursTheSameEdge) {
  for (unsigned seed = 0; seed < 24; ++seed) {
    PaintedLayers layers(64, 64, confetti(seed), seed % 3 ? 4 : 1);
    CubicChain segments;
    double area = 0;
    for (std::size_t layer = 0; layer < 4; ++layer) {
      std::vector<TracedShape> shapes = layers.trace(layer).value();
      for (const TracedShape& shape : shapes) {
        for (const GeomSubpath& ring : shape.outline.subpaths) {
          area += ring.signed_area();
          for (std::size_t i = 0; i < ring.segment_count(); ++i) segments.push_back(ring.segment(i));
        }
      }
    }
    // Holes count as negative area, so edges shared by two regions cancel and the sum is the whole
    // sheet. A gap and an overlap of equal size would cancel too, which is why the segments are
    // compared one by one below.
    EXPECT_NEAR(area, 64 * 64, 1e-6) << seed;
    for (const FitCubic& cubic : segments) {
      // A segment along the edge of the sheet has no neighbour to match. The comparison is exact,
      // so such an edge must lie at precisely 0 or 64.
      auto is_on_border = [](double from, double to) { return from == to && (from == 0 || from == 64); };
      if (is_on_border(cubic.start.x, cubic.end.x) || is_on_border(cubic.start.y, cubic.end.y)) continue;
      EXPECT_TRUE(std::ranges::any_of(segments,
                                      [&](const FitCubic& other) {
                                        // The neighbour runs along the shared edge in the opposite
                                        // direction: its start is this end, and its point at 0.25
                                        // is this one's at 0.75. The inner point shows that the
                                        // curves agree and not just their ends.
                                        return distance(other.at(0.25), cubic.at(0.75)) < 1e-9 &&
                                               distance(other.start, cubic.end) < 1e-9;
                                      }))
          << "seed " << seed << " at " << cubic.start.x << ", " << cubic.start.y;
    }
  }
}

Label frame_with_hole(Point at) {
  return lies_in(at, {2, 2}, {18, 18}) && !lies_in(at, {6, 6}, {12, 12});
}

TEST(TraceLayer, ClosesHolesBelowTheSpeckArea) {
  PaintedLayers layers(20, 20, frame_with_hole);
  // The hole is 6 × 6 = 36 pixels. It stays open while the speck area is 36 and closes at 37, so
  // the limit itself still counts as large enough.
  layers.options.speck_area = 36;
  GeomPath outline = layers.trace(1).value().at(0).outline;
  ASSERT_EQ(outline.subpaths.size(), 2u);
  // The sampled area is twice the real one: 16 × 16 = 256 for the frame's outer ring, and a
  // negative 36 for the hole.
  EXPECT_NEAR(sampled_signed_area(outline.subpaths[0]), 2 * 256, 1e-6);
  EXPECT_NEAR(sampled_signed_area(outline.subpaths[1]), -2 * 36, 1e-6);
  layers.options.speck_area = 37;
  EXPECT_EQ(layers.trace(1).value().at(0).outline.subpaths.size(), 1u);
}

TEST(TraceLayer, AllowsExactlyTheAnchorLimit) {
  // Both coordinates must have a last digit from 2 to 9, which gives 20 × 20 squares of 8 × 8
  // pixels in layer 1. Layer 0 is the connected grid between them.
  PaintedLayers layers(
      200, 200, [](Point at) { return int(at.x) % 10 > 1 && int(at.y) % 10 > 1; }, 1);
  auto trace_with_limit = [&](std::size_t layer, std::uint64_t limit) {
    // The count adds up in the shared context, so without this reset a run would start with the
    // anchors of the one before.
    layers.context.anchors = 0;
    layers.context.anchor_limit = limit;
    return layers.trace(layer);
  };
  // One region of many holes, and more regions than go into one batch.
  for (std::size_t layer : {0, 1}) {
    trace_with_limit(layer, 1'000'000);
    // The first run has room to spare and only measures. Its count must then pass as the limit,
    // while one less must fail.
    std::uint64_t needed = layers.context.anchors;
    EXPECT_EQ(trace_with_limit(layer, needed).value().size(), layer == 0 ? 1u : 400u);
    EXPECT_EQ(layers.context.anchors, needed);
    EXPECT_FALSE(trace_with_limit(layer, needed - 1));
    EXPECT_FALSE(trace_with_limit(layer, needed / 2));
  }
}

TEST(TraceLayer, PaintsRegionsButNotStrokesWithTheLayersGradient) {
  PaintedLayers layers(20, 20, frame_with_hole);
  // The list is indexed by layer: none for layer 0, a ramp for layer 1.
  layers.context.gradients = {std::nullopt,
                              LinearGradient{{{0, {0, 0, 0}}, {1, {9, 9, 9}}}, {0, 0}, {20, 0}}};
  EXPECT_EQ(layers.trace(1).value().at(0).gradient, layers.context.gradients[1]);
  layers.options.centre_lines = true;
  layers.options.fill_regions = false;
  TracedShape stroke =
      parallel_map_shapes(layers.context, 1, contours_of_layer(layers.context, {1, 1}))->at(0);
  EXPECT_EQ(stroke.kind, TracedShape::Kind::Stroke);
  EXPECT_EQ(stroke.stroke_width, 1);
  EXPECT_FALSE(stroke.gradient);
}

TEST(TraceLayer, StartsNoLayerOnceProgressIsRefused) {
  PaintedLayers layers(20, 20, frame_with_hole);
  int calls = 0;
  // The counter is 1 at the first call, and 1 < 0 is false, so the first report is already
  // refused. Over both entries below there must be no second one.
  TraceProgress refuse = [&](std::size_t, std::size_t) { return ++calls < 0; };
  LayerJobs jobs{layers.context, refuse, 2};
  EXPECT_TRUE(trace_layer(jobs, {0, 2}).value().empty());
  EXPECT_FALSE(trace_layer(jobs, {1, 1}));
  EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace purnel

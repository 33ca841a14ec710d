/*
 * Checks where an outline is placed between pixel borders, first as an offset on a single pixel
 * side and then as whole pieces of outline. The row helper paints labels and colours separately,
 * so a test can give a pixel any grey without moving the label border. The later tests trace
 * painted shapes whose true edges are known and look for those edges, for cuts between neighbours
 * and for the mark of a blur.
 */
#include "tracer/outlines/subpixel_edges.h"

#include <gtest/gtest.h>

#include "painted_layers.h"
#include "tracer/outlines/edge_offset.h"
#include "tracer/outlines/layer_contours.h"

namespace purnel {
namespace {

/// The offset of the side before x = 5 in a row of ten grey levels, black where `labels` says 1.
double offset_in_row(const std::vector<int>& levels, const char* labels, TraceMode mode = TraceMode::Color,
                     std::uint8_t threshold = 128) {
  PaintedLayers layers(10, 1, [&](Point at) { return Label(labels[int(at.x)] - '0'); });
  // Columns beyond the given levels keep the plain black or white of their label.
  for (std::size_t x = 0; x < levels.size(); ++x) layers.set_colour(x, 0, RealRgb{1, 1, 1} * levels[x]);
  layers.options.mode = mode;
  layers.options.threshold = threshold;
  EdgeLine line(layers.context, {4, 0}, {1, 0});
  // Seen from the pixel on the other side, the same border must give exactly the opposite offset,
  // or two neighbouring shapes would not meet.
  EXPECT_EQ(edge_offset(layers.context, line),
            -edge_offset(layers.context, {layers.context, {5, 0}, {-1, 0}}));
  return edge_offset(layers.context, line);
}

TEST(EdgeOffset, FollowsCoverage) {
  EXPECT_EQ(offset_in_row({}, "1111100000"), 0);
  // 204 / 255 = 0.8 white leaves 0.2 of the pixel black, which moves the edge outwards.
  EXPECT_NEAR(offset_in_row({0, 0, 0, 0, 0, 204}, "1111100000"), 0.2, 1e-9);
  // Here the last black pixel is 0.4 white, so the edge moves inwards.
  EXPECT_NEAR(offset_in_row({0, 0, 0, 0, 102}, "1111100000"), -0.4, 1e-9);
  // Two pixels of 45 % black would add up to 0.9; the expected offset stops at half a pixel.
  EXPECT_EQ(offset_in_row({0, 0, 0, 0, 0, 140, 140}, "1111100000"), 0.5);
  // A hairline 0.6 wide lies in the middle of its pixel; a wide region's edge would be 0.4 in.
  EXPECT_NEAR(offset_in_row({255, 255, 255, 255, 102}, "0000100000"), -0.2, 1e-9);
}

TEST(EdgeOffset, MovesWithTheThresholdOfBlackAndWhite) {
  std::vector<int> ramp = {0, 0, 0, 0, 85, 170};
  EXPECT_NEAR(offset_in_row(ramp, "1111100000", TraceMode::BlackAndWhite, 128), 0, 0.01);
  // 153 / 255 = 0.6 is 0.1 above the middle; at a slope of 4/9 per pixel that moves the edge 0.225
  // towards the light side.
  EXPECT_NEAR(offset_in_row(ramp, "1111100000", TraceMode::BlackAndWhite, 153), 0.1 / (4.0 / 9), 1e-9);
}

std::vector<EdgePiece> pieces_of(const PaintedLayers& layers, std::size_t layer) {
  // Uses the outer ring of the first contour and ignores holes; at() throws if the layer has no
  // pixels.
  return subpixel_edges(layers.context, contours_of_layer(layers.context, {layer, layer}).at(0).outer);
}

TEST(SubpixelEdges, AreCutWhereTheNeighbourChanges) {
  PaintedLayers layers(20, 20, [](Point at) -> Label {
    return lies_in(at, {5, 5}, {15, 15}) ? 3 : at.x < 10.25 ? 0 : 1;
  });
  std::vector<EdgePiece> pieces = pieces_of(layers, 3);
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_NEAR(pieces[0].points.front().x, 10.25, 0.005);
  // The shared ends must be equal, not merely near, so that the pieces close into a ring without a
  // gap.
  EXPECT_EQ(pieces[0].points.back(), pieces[1].points.front());
  EXPECT_EQ(pieces[1].points.back(), pieces[0].points.front());
  // Three borders, black twice and blue.
  EXPECT_EQ(pieces_of(layers, 0).size(), 6u);

  layers.options.stacked = true;
  pieces = pieces_of(layers, 3);
  // White and black both rank below blue, so when stacked their border no longer cuts its outline.
  ASSERT_EQ(pieces.size(), 1u);
  EXPECT_TRUE(pieces[0].closed && pieces[0].on_grid && !pieces[0].soft);
  EXPECT_EQ(pieces[0].points, (Ring{{5, 5}, {15, 5}, {15, 15}, {5, 15}}));
}

TEST(SubpixelEdges, FindACornerWhosePixelWentToTheNeighbour) {
  PaintedLayers layers(20, 20, [](Point at) { return lies_in(at, {5.375, 5.375}, {15, 15}); });
  // The shape covers 5 of 8 samples each way, 25 of 64 in all, so the pixel is labelled as
  // background. The sharp corner must be recovered from its colour.
  ASSERT_EQ(layers.quantised.labels[5 * 20 + 5], 0);
  EXPECT_TRUE(std::ranges::any_of(pieces_of(layers, 1).at(0).points, [](Point point) {
    return distance(point, {5.375, 5.375}) < 0.01;
  }));
}

TEST(SubpixelEdges, KnowABlurFromAnEdge) {
  PaintedLayers layers(60, 60, [](Point at) { return distance(at, {30, 30}) < 15; });
  EXPECT_FALSE(pieces_of(layers, 1).at(0).soft);
  for (int i = 0; i < 3600; ++i) {
    // The grey rises from 0 at the centre to 255 at a distance of 30. The labels still describe
    // the disc of radius 15, where the level is half, so only the sharpness of the edge has
    // changed.
    double level = std::clamp(distance({i % 60 + 0.5, i / 60 + 0.5}, {30, 30}) / 30, 0.0, 1.0) * 255;
    layers.set_colour(i % 60, i / 60, {level, level, level});
  }
  EXPECT_TRUE(pieces_of(layers, 1).at(0).soft);
}

}  // namespace
}  // namespace purnel

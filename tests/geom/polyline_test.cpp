/*
 * Checks the helpers that place points along a line: even samples with directions, subdivision,
 * thinning, and the flattening of cubic curves. Much of it pins down how a length is rounded to a
 * number of pieces and what comes of lines without length.
 */
#include "geom/polyline.h"

#include <gtest/gtest.h>

#include <limits>

namespace purnel {
namespace {

TEST(Polyline, SamplesLieEvenlyAndAVertexBelongsToTheSegmentThatEndsThere) {
  Polyline corner = {{0, 0}, {4, 0}, {4, 4}};
  // 8 / 4.2 = 1.9 is rounded to two pieces of 4, so the middle sample falls exactly on the corner.
  std::vector<PathSample> samples = resample_polyline(corner, 4.2);
  ASSERT_EQ(samples.size(), 3U);
  EXPECT_EQ(samples[1].point, (Point{4, 0}));
  EXPECT_EQ(samples[1].direction, (Point{1, 0}));
  EXPECT_EQ(samples[2].point, (Point{4, 4}));
  EXPECT_EQ(samples[2].direction, (Point{0, 1}));

  Polyline straight = {{0, 0}, {10, 0}};
  EXPECT_EQ(resample_polyline(straight, 3).size(), 4U);
  EXPECT_EQ(resample_polyline(straight, 4).size(), 4U);  // 2.5 rounds up
  EXPECT_EQ(resample_polyline(straight, 100).size(), 2U);
  EXPECT_TRUE(resample_polyline(Polyline(5, Point{3, 3}), 1).empty());
}

TEST(Polyline, SubdividingLeavesOutSegmentsWithoutLength) {
  Polyline line = {{0, 0}, {0, 0}, {9, 0}};
  // Here the count is rounded up, not to the nearest: 9 / 4 = 2.25 gives three pieces, none longer
  // than 4.
  EXPECT_EQ(subdivide_polyline(line, 4), (Polyline{{0, 0}, {3, 0}, {6, 0}, {9, 0}}));
  // A spacing that makes no sense divides nothing, but the segment without length still goes.
  EXPECT_EQ(subdivide_polyline(line, -1), (Polyline{{0, 0}, {9, 0}}));
  EXPECT_EQ(subdivide_polyline(line, std::numeric_limits<double>::quiet_NaN()), (Polyline{{0, 0}, {9, 0}}));
}

TEST(Polyline, ThinningKeepsBothEnds) {
  const std::pair<Polyline, Polyline> cases[] = {
      {{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3.5, 0}}, {{0, 0}, {3.5, 0}}},  // (2, 0) goes again for the end
      {{{0, 0}, {2, 0}, {4, 0}, {7, 0}}, {{0, 0}, {2, 0}, {4, 0}, {7, 0}}},
      {{{0, 0}, {1, 0}, {0, 0}}, {{0, 0}}},
      {{{0, 0}, {1, 0}}, {{0, 0}, {1, 0}}},
  };
  // The pair is copied, since drop_close_points changes the line in place and cases is const.
  for (auto [line, thinned] : cases) {
    drop_close_points(line, 2);
    EXPECT_EQ(line, thinned);
  }
}

std::size_t pieces_of(Point p1, Point p2, Point p3, double tolerance) {
  Polyline points;
  // The start is not among the points added, so their number is the number of pieces.
  flatten_cubic({0, 0}, p1, p2, p3, tolerance, points);
  EXPECT_EQ(points.back(), p3);
  return points.size();
}

TEST(Polyline, CurvesGetAsManyPiecesAsTheirBendAsksFor) {
  EXPECT_EQ(pieces_of({1, 1}, {2, 2}, {3, 3}, 0.3), 1U);
  EXPECT_EQ(pieces_of({1, 1}, {2, 2}, {3, 3}, 0), 1U);
  EXPECT_EQ(pieces_of({0, 10}, {10, 10}, {10, 0}, 0.3), 6U);  // √(0.75 · √200 / 0.3) = 5.9
  // With no tolerance a bent curve would need endlessly many pieces; the count stops at 1024.
  EXPECT_EQ(pieces_of({0, 10}, {10, 10}, {10, 0}, 0), 1024U);
}

}  // namespace
}  // namespace purnel

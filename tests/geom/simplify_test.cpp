/*
 * Checks which points simplification drops from rings and lines, and which short or flat rings it
 * keeps or removes.
 */
#include "geom/simplify.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(Simplify, RingsKeepTheirCornersAndFlatOnesAreDropped) {
  Ring square = {{0, 0}, {5, 0}, {10, 0}, {10, 5}, {10, 10}, {5, 10}, {0, 10}, {0, 5}};
  EXPECT_EQ(simplify_ring(square, 0.1), (Ring{{0, 0}, {10, 0}, {10, 10}, {0, 10}}));
  Ring seven(square.begin(), square.end() - 1);
  // Seven points come back untouched, even with a tolerance larger than the whole ring.
  EXPECT_EQ(simplify_ring(seven, 100), seven);
  Ring flat;
  for (int i = 0; i < 8; ++i) flat.push_back({1.0 * i, 2.0 * i});
  EXPECT_TRUE(simplify_rings({{flat, seven}}, 0.1) == Shape{seven});
}

TEST(Simplify, ALineLosesWhatLiesWithinTheTolerance) {
  Polyline line = {{0, 0}, {5, 0.5}, {10, 0}, {10, 10}};
  // (5, 0.5) lies exactly 0.5 from the line between its neighbours, and a distance equal to the
  // tolerance is dropped.
  EXPECT_EQ(simplify_polyline(line, 0.5), (Polyline{{0, 0}, {10, 0}, {10, 10}}));
  EXPECT_EQ(simplify_polyline(line, 0.1), line);
  // A closed one is split at its farthest point.
  Polyline closed = {{0, 0}, {5, 0}, {10, 0}, {5, 0}, {0, 0}};
  EXPECT_EQ(simplify_polyline(closed, 0.1), (Polyline{{0, 0}, {10, 0}, {0, 0}}));
}

}  // namespace
}  // namespace purnel

/*
 * Shrinks 300 random convex rings both with ConvexInset and with the general offset_shape, and
 * requires the same outline within 0.02, or that both leave nothing.
 */
#include "geom/polygons/convex_inset.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/segment.h"

namespace purnel {
namespace {

TEST(ConvexInset, GivesWhatTheGeneralOffsetGives) {
  std::mt19937 random(3);
  std::size_t vanished = 0;
  for (int trial = 0; trial < 300; ++trial) {
    // Points of an ellipse, at uneven steps.
    Ring ring;
    double height = 50 + static_cast<double>(random() % 400);
    std::size_t widest_step = 10 + random() % 190;
    // Steps run from 0.02 to at most 2 rad, so even the coarsest ring has four corners (at 0, 2, 4
    // and 6).
    for (double angle = 0; angle < 6.2; angle += 0.01 * static_cast<double>(2 + random() % widest_step)) {
      ring.push_back({300 * std::cos(angle), height * std::sin(angle)});
    }
    if (trial % 2) std::reverse(ring.begin(), ring.end());
    double depth = static_cast<double>(1 + random() % 250);

    Ring fast = ConvexInset::of(ring).value().shrunk_by(depth);
    Shape general = offset_shape({{ring}}, FillRule::NonZero, -depth);
    ASSERT_EQ(fast.empty(), general.empty()) << trial;
    vanished += fast.empty();
    if (fast.empty()) continue;
    EXPECT_GT(signed_area(fast) * signed_area(ring), 0);
    // Both directions are needed: a corner missing from fast would go unnoticed if just the points
    // of fast were measured.
    for (Point point : fast) ASSERT_LT(distance_to_ring(point, general[0]), 0.02) << trial;
    for (Point point : general[0]) ASSERT_LT(distance_to_ring(point, fast), 0.02) << trial;
  }
  EXPECT_GT(vanished, 20U);
  EXPECT_LT(vanished, 150U);
  // (4, 4) lies inside the line from (10, 0) to (0, 10), which makes a dent, so there is no inset
  // to be had.
  EXPECT_FALSE(ConvexInset::of({{0, 0}, {10, 0}, {4, 4}, {0, 10}}));
}

}  // namespace
}  // namespace purnel

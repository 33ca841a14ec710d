/*
 * Fits cubics, lines and arcs to sampled outlines and judges the result by tolerance, end points,
 * area and counts. The outlines come from known forms, such as a sampled circle or a square that
 * was blurred on purpose, so it is clear what should come back. `restore_ring` reports what it
 * found in a `RestoreStats` that the caller owns, and the sign of an area shows whether the
 * direction was kept.
 */
#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "tracer/curves/fit_cubics.h"
#include "tracer/curves/fit_edges.h"
#include "tracer/curves/lines_and_arcs.h"
#include "tracer/curves/nearness.h"
#include "tracer/curves/polygons.h"
#include "tracer/curves/restore.h"
#include "tracer/curves/sampling.h"
#include "tracer/curves/smoothing.h"

namespace purnel {
namespace {

const TraceTuning usual = make_trace_tuning({});

Ring circle_points(double radius, double turns = 1) {
  Ring ring = sample_cubics(arc_to_cubics({30, 30}, radius, 1, 1 + turns * 2 * std::numbers::pi), 0.5);
  // A full turn ends on its first point, which a ring must not repeat. For half a turn the closing
  // side runs straight across, which makes the half disc; negative turns run the other way round.
  ring.pop_back();
  return ring;
}

TEST(FitCubics, StaysWithinTheToleranceOfAWaveAndOfNoise) {
  std::mt19937 random(5);
  for (double noise : {0.0, 2.0}) {
    Polyline run;
    for (int i = 0; i < 400; ++i)
      run.push_back({i * 0.25, 8 * std::sin(i / 30.0) + random() % 100 * noise / 100});
    CubicChain chain;
    fit_cubics(run, tangents_over(run, 1), 0.1, chain);
    EXPECT_EQ(chain.front().start, run.front());
    EXPECT_EQ(chain.back().end, run.back());
    // The extra 0.001 allows for measuring against samples of the chain instead of the chain
    // itself.
    EXPECT_TRUE(all_points_near(run, sample_cubics(chain, 0.01), 0.101));
    // 400 points have 399 gaps, so even noise may cost no more than one cubic per gap.
    EXPECT_LT(chain.size(), noise > 0 ? 400u : 16u);
  }
}

TEST(RestoreRing, SharpensTheRoundedCornersOfATurnedSquare) {
  Ring square = {{16, 0}, {28, 16}, {12, 28}, {0, 12}};
  Ring blurred = smooth_ring(resample_ring(square, 0.25)->points, 1.6);
  RestoreStats stats;
  CubicChain chain = restore_ring(blurred, usual, stats).value();
  ASSERT_EQ(chain.size(), 4u);
  EXPECT_EQ(stats.corners_restored, 4u);
  EXPECT_EQ(stats.lines, 4u);
  // Each side must start within 0.01 of a true corner, although the blur had rounded all four
  // away.
  for (const FitCubic& side : chain) EXPECT_TRUE(all_points_near(Polyline{side.start}, square, 0.01));
}

TEST(RestoreRing, KeepsTheDirectionOfACircle) {
  for (double turns : {1, -1}) {
    for (bool primitives : {true, false}) {
      TraceTuning tuning = usual;
      tuning.primitives = primitives;
      RestoreStats stats;
      CubicChain chain = restore_ring(circle_points(10, turns), tuning, stats).value();
      EXPECT_EQ(stats.circles, primitives);
      // The area is ±314. Without primitives the circle is only approximated by fitted curves, so
      // the tolerance is wider.
      EXPECT_NEAR(chain_area(chain, {}), turns * 100 * std::numbers::pi, primitives ? 1 : 8);
    }
  }
}

TEST(RestoreRing, FindsAnArcAndALineInAHalfDisc) {
  RestoreStats stats;
  EXPECT_LE(restore_ring(circle_points(20, 0.5), usual, stats).value().size(), 4u);
  EXPECT_EQ(stats.arcs_fitted, 1u);
  EXPECT_EQ(stats.lines, 1u);
}

TEST(RestoreRing, CountsOnlyTheAttemptThatStands) {
  Ring oval = circle_points(10);
  // Stretching x makes an ellipse with half axes of 20 and 10, hence the area 200π below.
  for (Point& point : oval) point.x *= 2;
  TraceTuning tuning = usual;
  // So wide a limit lets a circle pass as an arc fit for the oval, but no circle stands in the
  // end, and `circles` must be 0 again.
  tuning.arc_deviation = 100;
  RestoreStats stats;
  EXPECT_NEAR(chain_area(restore_ring(oval, tuning, stats).value(), {}), 200 * std::numbers::pi, 10);
  EXPECT_EQ(stats.circles + stats.fallbacks, 0u);

  tuning.check_distance = 0.001;
  EXPECT_TRUE(restore_ring(oval, tuning, stats));
  // This ring runs out and back over itself and encloses nothing; the next has a coordinate that
  // is not a number. Neither has a result. `stats` is not reset between these calls, so its counts
  // run on.
  EXPECT_FALSE(restore_ring(Ring{{0, 0}, {5, 0}, {5, 5}, {5, 0}}, tuning, stats));
  EXPECT_FALSE(restore_ring(Ring{{0, 0}, {5, 0}, {5, std::nan("")}}, tuning, stats));
  EXPECT_EQ(stats.fallbacks, 2u);
}

TEST(FitEdges, TakesStraightSidesWhereTheCurveStrays) {
  const Polyline roof = {{0, 0}, {20, 20}, {30, 10.1}, {40, 0}};
  TraceTuning tuning = usual;
  tuning.break_angle = 180;
  tuning.line_deviation = 100;
  tuning.corner_mode = false;
  const Polyline corners = {{0, 0}, {20, 20}, {40, 0}};
  // (30, 10.1) is only 0.07 off the side from (20, 20) to (40, 0) and is dropped, while the ridge
  // must stay although the settings above hardly ask for a corner there.
  EXPECT_EQ(fit_open_polyline(roof, tuning, true), sides_through(corners));
}

TEST(FitPolygon, KeepsASpikeThatRunsAlongItsChord) {
  // The points lie on one line, so the tip has no distance from the endless line through the ends.
  // It lies 5 beyond the chord's end at x = 10 and must be kept for that.
  const Polyline spike = {{0, 0}, {15, 0}, {10, 0}};
  EXPECT_EQ(fit_open_polygon(spike, 1), sides_through(spike));
}

TEST(FitEdges, LeavesTheSmallestSpeckAnArea) {
  for (double tolerance : {0.08, 0.25, 2.0}) {
    TraceTuning tuning = usual;
    tuning.fit_tolerance = tolerance;
    tuning.break_angle = 180;
    for (double radius : {0.05, 0.3, 0.6, 1.0}) {
      Ring speck = circle_points(radius, -1);
      CubicChain ring = fit_closed_ring(speck, tuning).value();
      // An open run only comes back to its start if the first point is given again at the end.
      speck.push_back(speck.front());
      CubicChain loop = fit_open_polyline(speck, tuning, true);
      EXPECT_EQ(loop.front().start, speck.front());
      for (const CubicChain& chain : {ring, loop}) {
        // The speck runs with negative area. Staying strictly below zero means that it neither
        // collapses nor turns round, even at radius 0.05 under a tolerance of 2.
        EXPECT_LT(segments_to_subpath(chain, true).value().signed_area(), 0) << tolerance << ' ' << radius;
      }
    }
  }
}

}  // namespace
}  // namespace purnel

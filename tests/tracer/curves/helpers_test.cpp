/*
 * Checks helpers for curves: sampling, smoothing, nearness, arcs and snapping to the axes. Quick
 * searches are compared with slower and simpler ones, by all pairs or by dense sampling, and the
 * other answers are small enough to work out by hand. The tests share no state.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>
#include <random>

#include "geom/polyline.h"
#include "tracer/curves/lines_and_arcs.h"
#include "tracer/curves/nearness.h"
#include "tracer/curves/sampling.h"
#include "tracer/curves/smoothing.h"
#include "tracer/curves/snap_axes.h"

namespace purnel {
namespace {

TEST(Sampling, GivesTheSpacingThatItUsed) {
  Ring square = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  Resampled ring = resample_ring(square, 1).value();
  // The spacing asked for is only a wish: at 1 the perimeter of 4 would have four points, so it is
  // halved to give eight. The last one lies a step before the start and does not repeat it.
  EXPECT_EQ(ring.spacing, 0.5);
  EXPECT_EQ(ring.points.back(), (Point{0, 0.5}));
  EXPECT_FALSE(resample_ring(square, 4));
  // 1.24 is nearest to two steps of 0.5, so each becomes 0.62. The doubled first point adds no
  // length and must not cause an extra sample.
  EXPECT_EQ(resample_at_equal_steps(Polyline{{0, 0}, {0, 0}, {1.24, 0}}, 0.5)->points,
            (Polyline{{0, 0}, {0.62, 0}, {1.24, 0}}));
  EXPECT_FALSE(resample_at_equal_steps(Polyline{{1, 1}, {1, 1}}, 0.5));
  EXPECT_EQ(sample_cubics(CubicChain{FitCubic::straight({0, 0}, {1, 0})}, 0.25).size(), 9u);
}

TEST(Smoothing, KeepsAStraightLineAndDrawsARingToItsMiddle) {
  Polyline line = {{0, 0}, {1, 2}, {2, 4}, {3, 6}, {4, 8}};
  Polyline smooth = smooth_polyline(line, 2);
  // The ends count too; a plain mean with their neighbours would draw them inwards.
  for (std::size_t i = 0; i < line.size(); ++i) EXPECT_LT(distance(smooth.at(i), line[i]), 1e-12);
  // (1, 1) is the mean of the three corners.
  for (Point point : smooth_ring(Ring{{0, 0}, {3, 0}, {0, 3}}, 10)) EXPECT_LT(distance(point, {1, 1}), 0.01);
}

TEST(Nearness, AgreesWithComparingAllPairs) {
  std::mt19937 random(3);
  Polyline targets(500), near;
  auto anywhere = [&] { return Point{random() % 1000 / 10.0 - 50, random() % 1000 / 10.0 - 50}; };
  std::ranges::generate(targets, anywhere);
  for (int i = 0; i < 300; ++i) {
    Point point = anywhere();
    bool expected = std::ranges::any_of(targets, [&](Point target) { return distance(point, target) <= 3; });
    near.push_back(point);
    EXPECT_EQ(all_points_near(near, targets, 3), expected) << i;
    // `near` keeps only points known to be near, so each answer hangs on the point added last. A
    // far one left in would make every later answer false.
    if (!expected) near.pop_back();
  }
  // With a reach of 0 the answer is false, even though each point coincides with itself.
  EXPECT_FALSE(all_points_near(targets, targets, 0));
}

TEST(Nearness, FindsTheNearestPlaceOnALoopingCubic) {
  FitCubic loop = {{0, 0}, {30, 20}, {-20, 20}, {10, 0}};
  Polyline dense = sample_cubics(CubicChain{loop}, 0.01);
  for (Point point : {Point{5, 12}, {4, 3}, {-5, -5}, {9, 9}, {5, 30}}) {
    EXPECT_NEAR(max_nearest_distance(Polyline{point}, loop), nearest_place(dense, point).distance, 1e-4);
  }
}

TEST(Arcs, AreFoundAgainFromTheirPoints) {
  for (double start = -3; start < 3; start += 0.1) {
    // A full turn takes four arcs from any start; rounding in start + 2π must not add a fifth.
    EXPECT_EQ(arc_to_cubics({}, 1, start, start + 2 * std::numbers::pi).size(), 4u);
  }
  Polyline points = sample_cubics(arc_to_cubics({3, 4}, 10, 2, -3), 0.5);
  FittedCircle circle = fit_circle(points).value();
  EXPECT_LT(distance(circle.centre, {3, 4}), 0.01);
  EXPECT_NEAR(circle.radius, 10, 0.01);
  // The arc runs backwards from 2 to −3, more than half a turn, so the end must not come out a
  // whole turn off.
  EXPECT_NEAR(arc_sweep(points, {3, 4}).end, -3, 1e-9);
  EXPECT_FALSE(fit_circle(Polyline{{0, 0}, {1, 1}, {2, 2}}));
}

TEST(SnapAxes, LevelsOnlyWhatIsNearlyLevel) {
  // Over 10, a rise of 0.3 is levelled and one of 4 is too steep. 3.4 over 80 is only about 2.4
  // degrees and still stays.
  for (auto [end, level] : {std::pair{Point{10, 0.3}, true}, {{10, 4}, false}, {{80, 3.4}, false}}) {
    CubicChain chain = {FitCubic::straight({0, 0}, end), FitCubic::straight(end, {5, 9}),
                        FitCubic::straight({5, 9}, {0, 0})};
    snap_axis_segments(chain, true, false);
    // Both ends move to the mean height, 0.15, and the neighbours move along, so the ring stays
    // joined, also from its last segment to its first.
    EXPECT_EQ(chain[2].end.y, level ? 0.15 : 0);
    EXPECT_EQ(chain[1].start.y, level ? 0.15 : end.y);
  }
  CubicChain open = {FitCubic::straight({0, 0}, {10, 0.3}), FitCubic::straight({10, 0.3}, {10.2, 9})};
  snap_axis_segments(open, false, true);
  // Here the chain's outer ends keep their places: the first segment takes its height from (0, 0),
  // the second its x from (10.2, 9), and the joint moves to (10.2, 0).
  EXPECT_EQ(open,
            (CubicChain{FitCubic::straight({0, 0}, {10.2, 0}), FitCubic::straight({10.2, 0}, {10.2, 9})}));
}

}  // namespace
}  // namespace purnel

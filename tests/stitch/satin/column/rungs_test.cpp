/*
 * Checks how rungs are laid between the two rails of a column. A column is first turned into a
 * parameter, u, that runs along the mean length of its rails and is pinned at the sync pairs.
 * Sampling then steps along it, square or with a lean. The tests use straight strips 20 wide,
 * whose numbers can be worked out by hand, and two shapes with corners.
 */
#include "stitch/satin/column/rungs.h"

#include <gtest/gtest.h>

#include <cmath>

namespace purnel {
namespace {

// Both rails start at x = 0 and run the same way, so lengths along them equal x.
Column strip(double length_a, double length_b, std::vector<SyncPair> syncs = {}) {
  return {{{0, 0}, {length_a, 0}}, {{0, 20}, {length_b, 20}}, std::move(syncs)};
}

// The rails are 10 and 30 long, so u runs from 0 to 20. The pair 8 and 12 sits at their mean, u =
// 10, and u = 5 is half way to it: 4 and 6. A u beyond the end, such as 99, stops at the ends of
// the rails.
TEST(Rungs, BothRailsAreWalkedInProportionBetweenSyncPairs) {
  struct Case {
    std::vector<SyncPair> syncs;
    double u;
    SyncPair expected;
  };
  for (const Case& c : {Case{{}, 10, {5, 15}},                                     // half way
                        Case{{{8, 12}}, 10, {8, 12}},                              // on the pair
                        Case{{{8, 12}}, 5, {4, 6}},                                // before it
                        Case{{{8, 12}, {7, 20}, {10, 25}, {9, 30}}, 10, {8, 12}},  // bad pairs don't count
                        Case{{}, 99, {10, 30}}}) {
    Column column = strip(10, 30, c.syncs);
    SyncPair found = lengths_at(*column_param(column), c.u);
    EXPECT_NEAR(found.along_a, c.expected.along_a, 1e-9);
    EXPECT_NEAR(found.along_b, c.expected.along_b, 1e-9);
  }
  // A pair must go forward on both rails and stay short of their ends. {4, 9} goes back on rail a
  // and {10, 12} is already at its end, so both drop out. The start and the end are added as
  // anchors.
  Column column = strip(10, 30, {{5, 5}, {4, 9}, {9, 9}, {10, 12}});
  EXPECT_EQ(column_param(column)->anchors, (std::vector<SyncPair>{{0, 0}, {5, 5}, {9, 9}, {10, 30}}));
}

TEST(Rungs, SamplingStepsOnTheMeanAndSewingOnTheLongerRail) {
  Column column = strip(10, 30);
  EXPECT_EQ(sample_rungs(column, 4).size(), 6U);            // 20 / 4 steps
  // 30 / 4 is 7.5, rounded up to 8 steps and so 9 rungs, which keeps each step on the longer rail
  // at 4 or less.
  EXPECT_EQ(sample_leaned_rungs(column, 4, 0).size(), 9U);  // 30 / 4 steps
  for (const Rung& rung : sample_leaned_rungs(column, 4, 0)) EXPECT_NEAR(rung.b.x, 3 * rung.a.x, 1e-9);
  // Rails without length still give a first and a last rung, but a rail of a single point gives
  // none.
  EXPECT_EQ(sample_rungs({{{1, 1}, {1, 1}}, {{2, 2}, {2, 2}}}, 4).size(), 2U);
  EXPECT_TRUE(sample_rungs({{{1, 1}}, {{2, 2}, {3, 3}}}, 4).empty());
}

TEST(Rungs, LeanIsClockwiseFromEitherEndAndEndsInTheCorners) {
  for (const Column& column : {strip(100, 100), reverse_column(strip(100, 100))}) {
    // The lean is in radians, here 45°. Half the width of 20 times its tangent is the reach of 10
    // at either end.
    std::vector<Rung> rungs = sample_leaned_rungs(column, 5, std::atan(1));
    ASSERT_EQ(rungs.size(), 25U);  // 100 and twice the reach of 10 in steps of 5
    // The middle rung spans the full width at 45°, so its ends are 20 apart along the strip.
    // Reversing the column turns it by half a circle and leaves the sign as it is.
    EXPECT_NEAR(rungs[12].a.x - rungs[12].b.x, 20, 1e-9);
    EXPECT_EQ(rungs.front().a, column.rail_a.front());
    EXPECT_EQ(rungs.front().b, column.rail_b.front());
    EXPECT_EQ(rungs.back().a, column.rail_a.back());
    EXPECT_EQ(rungs.back().b, column.rail_b.back());
  }
}

TEST(Rungs, LeaveNoGapOutsideACornerWhenTheyLean) {
  // The sync pair ties the outer corner, 100 along rail a, to the inner one, 60 along rail b.
  Column bend{{{0, 0}, {100, 0}, {100, 100}}, {{0, 40}, {60, 40}, {60, 100}}, {{100, 60}}};
  Column ring{{{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}},
              {{40, 40}, {60, 40}, {60, 60}, {40, 60}, {40, 40}},
              {{100, 20}, {200, 40}, {300, 60}},
              true};
  for (const Column& column : {bend, ring}) {
    // Both directions are tried, since a lean shifts the two ends of a rung opposite ways past the
    // corner.
    for (double lean : {-0.5, 0.5}) {
      std::vector<Rung> rungs = sample_leaned_rungs(column, 4, lean);
      for (std::size_t i = 1; i < rungs.size(); ++i) {
        // The steps are 4, and the rest is room for rounding.
        EXPECT_LT(distance(rungs[i - 1].a, rungs[i].a), 4.001) << i;
        EXPECT_LT(distance(rungs[i - 1].b, rungs[i].b), 4.001) << i;
      }
    }
  }
}

TEST(Rungs, HostileLengthsStayWithinMemory) {
  // Taken literally, this would be 2 * 10^12 steps. The count is held to a million steps, which
  // have one rung more.
  EXPECT_LE(sample_rungs(strip(1e12, 1e12), 0.5).size(), 1'000'001U);
}

TEST(Rungs, SlantIsMeasuredFromSquare) {
  Column square = strip(100, 100);
  // The slant is in degrees, unlike the lean above. Rail b moved along by 20 at a distance of 20
  // gives 45, and an empty set gives 0 instead of a division by nothing.
  EXPECT_NEAR(mean_rung_slant({&square, 1}), 0, 1e-6);
  Column leaning{{{0, 0}, {100, 0}}, {{20, 20}, {120, 20}}};
  EXPECT_NEAR(mean_rung_slant({&leaning, 1}), 45, 1e-6);
  EXPECT_EQ(mean_rung_slant({}), 0);
}

}  // namespace
}  // namespace purnel

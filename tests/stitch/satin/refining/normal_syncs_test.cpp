/*
 * Covers sync pairs that are worked out from the geometry of the rails: fans at sharp corners, and
 * pairs that face each other squarely along the sides. Swapping the rails must swap the two
 * numbers of a pair.
 */
#include "stitch/satin/refining/normal_syncs.h"

#include <gtest/gtest.h>

#include "stitch/satin/column/rungs.h"

namespace purnel {
namespace {

using Pairs = std::vector<SyncPair>;

TEST(CornerSyncs, FanFromTheInnerCornerOnEitherRail) {
  Polyline inner{{0, 20}, {80, 20}, {80, 100}}, outer{{0, 0}, {100, 0}, {100, 100}};
  // The inner corner is at 80; the pairs sit 0.25 to either side of it and reach (80, 0) and (100,
  // 20), the points straight across.
  EXPECT_EQ(corner_sync_pairs({inner, outer}), (Pairs{{79.75, 80}, {80.25, 120}}));
  EXPECT_EQ(corner_sync_pairs({outer, inner}), (Pairs{{80, 79.75}, {120, 80.25}}));
}

TEST(CornerSyncs, NeedASharpCornerThatANearRailRunsRound) {
  const Column cases[] = {{{{0, 20}, {80, 20}, {160, 68}}, {{0, 0}, {86, 0}, {170, 50}}},  // 0.54 rad
                          {{{0, 60}, {50, 20}, {100, 60}}, {{0, 0}, {100, 0}}},  // the other rail is straight
                          {{{0, 100}, {80, 100}, {80, 200}}, {{0, 0}, {180, 0}, {180, 200}}}};  // 10 mm away
  for (const Column& column : cases) EXPECT_EQ(corner_sync_pairs(column), Pairs{});
}

TEST(NormalSyncs, SquareTheRungsOfAColumnWithASlantedEnd) {
  Column column{{{0, 0}, {200, 0}}, {{40, 20}, {200, 20}}};
  ASSERT_GT(mean_rung_slant({&column, 1}), 30);
  column.syncs = normal_sync_pairs(column);
  ASSERT_GT(column.syncs.size(), 25u);
  // Rail b starts at x = 40, so facing points differ by 40: 100 on a meets 60 on b.
  for (SyncPair pair : column.syncs) EXPECT_NEAR(pair.along_a - pair.along_b, 40, 1e-9);
}

}  // namespace
}  // namespace purnel

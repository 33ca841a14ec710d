/*
 * Covers what happens to a finished pair of rails near its ends and along its length. Resync and
 * trimming repair ends where a rail runs along the end instead of the side, automatic pairs tie
 * facing points, and splitting cuts a column at a rung. Sync pairs are distances along the two
 * rails, so whatever shortens a rail's start must also shift the pairs behind it.
 */
#include <gtest/gtest.h>

#include "stitch/satin/column/split_column.h"
#include "stitch/satin/refining/auto_syncs.h"
#include "stitch/satin/refining/folded_ends.h"
#include "stitch/satin/refining/refine_columns.h"
#include "stitch/satin/refining/resync.h"

namespace purnel {
namespace {

const Column strip = {{{0, 0}, {200, 0}}, {{0, 40}, {200, 40}}};
const Shape strip_shape = {{{0, 0}, {200, 0}, {200, 40}, {0, 40}}};

TEST(Resync, ACapBecomesTheEndRung) {
  // Rail a starts in the other rail's corner and first runs across the end.
  Column capped = {{{0, 40}, {0, 0}, {200, 0}}, {{0, 40}, {200, 40}}, {{140, 100}}};
  for (bool at_end : {false, true}) {
    // The same cap is tried at the far end by reversing the column, and reversed back so that one
    // set of expectations serves both.
    Column mended = resync_column(at_end ? reverse_column(capped) : capped, strip_shape).value();
    if (at_end) mended = reverse_column(mended);
    EXPECT_EQ(mended.rail_a, strip.rail_a);
    EXPECT_EQ(mended.rail_b, strip.rail_b);
    ASSERT_EQ(mended.syncs.size(), 2U);
    EXPECT_NEAR(mended.syncs[0].along_a, 60, 2.01);  // one and a half widths from the end
    EXPECT_NEAR(mended.syncs[0].along_b, mended.syncs[0].along_a, 1e-9);
    // The given pair was at 140 on rail a; without the cap of 40 it is at 100, facing the 100 on
    // rail b.
    EXPECT_NEAR(mended.syncs[1].along_a, 100, 1e-9);
  }
}

TEST(Resync, LeavesOtherEndsAlone) {
  EXPECT_FALSE(resync_column(strip, strip_shape));
  Column ring = strip;
  ring.closed = true;
  EXPECT_FALSE(resync_column(ring, strip_shape));
  // Both rails start in the middle of the end and cover half of it, so neither holds the whole
  // cap.
  Column half_caps = {{{0, 20}, {0, 0}, {200, 0}}, {{0, 20}, {0, 40}, {200, 40}}};
  EXPECT_FALSE(resync_column(half_caps, strip_shape));
}

TEST(AutoSyncs, RailsAreTiedWhereTheyFaceEachOther) {
  std::vector<SyncPair> pairs = auto_sync_pairs(strip);
  ASSERT_EQ(pairs.size(), 39U);  // every 5, the ends left out
  for (SyncPair pair : pairs) EXPECT_NEAR(pair.along_a, pair.along_b, 1e-6);
  // Rails 97 apart get no pairs at all, unlike those 40 apart.
  EXPECT_TRUE(auto_sync_pairs({{{0, 0}, {200, 0}}, {{0, 97}, {200, 97}}}).empty());
}

TEST(AutoSyncs, DrawnPairsStayAndKeepTheirDistance) {
  Column column = strip;
  column.syncs = {{100, 104}};
  Column synced = add_auto_syncs(column);
  EXPECT_GT(synced.syncs.size(), 30U);
  for (SyncPair pair : synced.syncs) {
    // The drawn pair itself must be skipped, since its distance to itself is 0.
    if (pair == column.syncs[0]) continue;
    EXPECT_GE(std::abs(pair.along_a - 100), 10);
    EXPECT_GE(std::abs(pair.along_b - 104), 10);
  }
}

TEST(FoldedEnds, RunsInOppositeDirectionsAreCutOff) {
  // Both rails leave (0, 0) along the end and come back to their own last points.
  Column folded = {{{0, 0}, {0, 30}, {50, 30}, {0.5, 30.5}},
                   {{0, 0}, {0, -30}, {50, -30}, {0.5, -30.5}},
                   {{10, 10}, {50, 50}}};
  Column trimmed = trim_folded_ends(folded);
  EXPECT_EQ(trimmed.rail_a.front(), (Point{0, 30}));
  EXPECT_EQ(trimmed.rail_b.front(), (Point{0, -30}));
  // Cutting 30 off both rails loses the pair at 10 and moves the one at 50 to 20.
  EXPECT_EQ(trimmed.syncs, (std::vector<SyncPair>{{20, 20}}));

  // Here rail b leaves nearly at a right angle to rail a, not against it, so nothing is cut.
  folded.rail_b = {{0, 0}, {-30, -5}, {50, -30}, {-30.5, -5.5}};
  EXPECT_EQ(trim_folded_ends(folded).rail_a, folded.rail_a);
}

TEST(SplitColumn, BothPiecesMeetOnTheRungNearestToThePoint) {
  Column column = strip;
  column.syncs = {{50, 50}, {100, 100}, {150, 150}};
  // The point lies well off the strip, but the rung at 100 is still the nearest. That pair becomes
  // the shared end of both pieces and is in neither list; the one at 150 restarts as 50.
  auto [first, second] = split_column_at(column, {101, 90}, 12).value();
  EXPECT_EQ(first.rail_a, (Polyline{{0, 0}, {100, 0}}));
  EXPECT_EQ(second.rail_b, (Polyline{{100, 40}, {200, 40}}));
  EXPECT_EQ(first.syncs, (std::vector<SyncPair>{{50, 50}}));
  EXPECT_EQ(second.syncs, (std::vector<SyncPair>{{50, 50}}));
  // A cut at 8 would leave a piece shorter than the 12 asked for.
  EXPECT_FALSE(split_column_at(column, {8, 0}, 12));
  // Before the start there is nothing to cut off, even with a minimum of 0.
  EXPECT_FALSE(split_column_at(column, {-50, 0}, 0));
  column.closed = true;
  EXPECT_FALSE(split_column_at(column, {100, 0}, 0));
}

TEST(ShareEnds, AnEndMayAlsoComeToAPoint) {
  EXPECT_TRUE(columns_share_ends(strip, strip));
  Column longer = {{{-5, 0}, {205, 0}}, {{-5, 40}, {205, 40}}};
  EXPECT_FALSE(columns_share_ends(strip, longer));
  Column pointed = {{{0, 20}, {50, 0}, {150, 0}, {200, 20}}, {{0, 21}, {50, 40}, {150, 40}, {200, 21}}};
  // The tips are 1 wide and about 20 from the corners of the longer column, yet they count as
  // shared.
  EXPECT_TRUE(columns_share_ends(pointed, longer));
}

}  // namespace
}  // namespace purnel

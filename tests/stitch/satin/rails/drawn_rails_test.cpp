/*
 * Checks how lines drawn by a user become a satin column. Two of the paths are taken as rails,
 * either named by the settings or picked by how they look together. The second rail is turned to
 * run the same way as the first, and other lines that cross both become sync pairs. Without names,
 * paths that don't look like a pair give no column, while named rails are used as they are. A pair
 * that doesn't exist is treated as if none were given.
 */
#include "stitch/satin/rails/drawn_rails.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>

#include "support/arcs.h"

namespace purnel {
namespace {

// Open unless told otherwise. Whether a path is closed decides between a strip and a ring.
LinePath line(Polyline points, bool closed = false) {
  return {std::move(points), closed};
}

LinePath circle(double radius, double start, int direction) {
  return {circle_ring(radius, 60, start, direction), true};
}

// The longer line becomes rail a although it was drawn second, and the other is reversed to run
// along with it.
TEST(DrawnRails, TwoLinesAreTheRailsWhicheverWayTheyRun) {
  std::vector<LinePath> paths = {line({{90, 20}, {0, 20}}), line({{0, 0}, {100, 0}})};
  Column column = column_from_rails(paths, std::nullopt).value();
  EXPECT_EQ(column.rail_a, (Polyline{{0, 0}, {100, 0}}));
  EXPECT_EQ(column.rail_b, (Polyline{{0, 20}, {90, 20}}));
  EXPECT_TRUE(column.syncs.empty());
}

TEST(DrawnRails, LinesThatDontLookLikeAPairMustBeNamed) {
  // Rails of 100 and 30 are too unlike, and 151 is too far apart for rails of 100.
  std::vector<LinePath> unequal = {line({{0, 0}, {100, 0}}), line({{0, 20}, {30, 20}})};
  std::vector<LinePath> apart = {line({{0, 0}, {100, 0}}), line({{0, 151}, {100, 151}})};
  for (const std::vector<LinePath>& paths : {unequal, apart}) {
    EXPECT_FALSE(column_from_rails(paths, std::nullopt));
    EXPECT_FALSE(column_from_rails(paths, RailPair{0, 5}));  // no such line: as if none were named
    // The order of the names counts: the first one named is rail a.
    EXPECT_EQ(column_from_rails(paths, RailPair{1, 0}).value().rail_a, paths[1].points);
  }
}

TEST(DrawnRails, LinesAcrossBothRailsAreRungs) {
  // The first rung is longer than the rails, the second ends on them, the third crosses rail a three times.
  std::vector<LinePath> paths = {line({{30, -90}, {40, 90}}), line({{0, 0}, {100, 0}}),
                                 line({{0, 20}, {100, 20}}), line({{60, 0}, {70, 20}}),
                                 line({{80, -5}, {80, 5}, {82, -5}, {82, 25}})};
  Column column = column_from_rails(paths, std::nullopt).value();
  EXPECT_EQ(column.rail_a, paths[1].points);
  ASSERT_EQ(column.syncs.size(), 3U);
  // The first rung goes from y = -90 to 90, so it meets y = 0 half way, at x = 35. It meets y = 20
  // at 110 / 180 of its length, where x is 35 + 10 / 9.
  EXPECT_NEAR(column.syncs[0].along_a, 35, 1e-9);
  EXPECT_NEAR(column.syncs[0].along_b, 35 + 10.0 / 9, 1e-9);
  EXPECT_EQ(column.syncs[1], (SyncPair{60, 70}));
  // The zigzag meets rail a at 80, 81 and 82. The crossing that pairs with rail b is the one next
  // to it along the line, at 82.
  EXPECT_EQ(column.syncs[2], (SyncPair{82, 82}));
}

TEST(DrawnRails, CrossedRungsKeepTheFirst) {
  // The first rung meets the rails at about 31 and 59, the second at about 50 and 40. Syncs have
  // to go forward on both rails, so only one of them can stay.
  std::vector<LinePath> paths = {line({{0, 0}, {100, 0}}), line({{0, 20}, {100, 20}}),
                                 line({{30, -1}, {60, 21}}), line({{50, -1}, {40, 21}})};
  EXPECT_EQ(column_from_rails(paths, RailPair{0, 1}).value().syncs.size(), 1U);
}

TEST(DrawnRails, RingsRunTheSameWayAndStartOnARung) {
  // The inner ring starts elsewhere and runs the other way, so it must be both turned round and
  // given a new start.
  std::vector<LinePath> paths = {circle(100, 0, 1), circle(60, 1, -1)};
  Column plain = column_from_rails(paths, std::nullopt).value();
  EXPECT_TRUE(plain.closed);
  EXPECT_LT(distance(plain.rail_a.front(), plain.rail_b.front()), 40.3);
  // Close starts alone don't prove that the rings run the same way. Points further on would be far
  // apart if they ran against each other.
  EXPECT_LT(distance(plain.rail_a[15], plain.rail_b[15]), 60);
  EXPECT_EQ(plain.rail_b.front(), plain.rail_b.back());

  paths.push_back(line({{0, 50}, {0, 110}}));
  paths.push_back(line({{0, -50}, {0, -110}}));
  Column tied = column_from_rails(paths, std::nullopt).value();
  EXPECT_NEAR(tied.rail_a.front().x, 0, 1e-9);
  EXPECT_NEAR(tied.rail_b.front().x, 0, 1e-9);
  // The rungs lie on opposite sides of the centre, so a positive product means that both rails
  // start on the same one.
  EXPECT_GT(tied.rail_b.front().y * tied.rail_a.front().y, 0);
  // The rung at the start gives no pair, as the start is already tied.
  ASSERT_EQ(tied.syncs.size(), 1U);  // the other rung, half way round
  // Half of each circle. The ring is made of straight pieces and is slightly shorter, hence the
  // tolerance of 1.
  EXPECT_NEAR(tied.syncs[0].along_a, M_PI * 100, 1);
  EXPECT_NEAR(tied.syncs[0].along_b, M_PI * 60, 1);
}

TEST(DrawnRails, ATracedDrawingIsDoneInAMoment) {
  std::vector<LinePath> paths;
  for (int i = 0; i < 20'000; ++i) {
    // Integer division gives the row and the remainder the column, so the short lines fill a
    // square of about 141 by 142, spaced 20 apart.
    Point start{i % 141 * 20.0, i / 141 * 20.0};
    paths.push_back(line({start, start + Point{12, 3}, start + Point{15, 18}}));
  }
  // The longest two lie in opposite corners.
  paths.front().points.push_back({-30, -30});
  paths.back().points.push_back({2900, 2900});
  auto start = std::chrono::steady_clock::now();
  EXPECT_FALSE(column_from_rails(paths, std::nullopt));
  // Looking at each pair of 20,000 lines would mean about 200 million comparisons. The limit
  // guards against a search that grows that way.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

TEST(DrawnRails, SettingsNameRailsFromOne) {
  Params params;
  EXPECT_FALSE(named_rails(params));
  // One line named twice, or only one rail named, counts as no names at all. A 0 has to be caught
  // before 1 is taken off, since there is no line before the first.
  for (auto pair : {std::pair{1U, 1U}, {0U, 2U}, {2U, 0U}}) {
    params.rails = pair;
    EXPECT_FALSE(named_rails(params));
  }
  params.rails = {3, 1};
  // Settings count lines from one and RailPair from zero, so each number goes down by one and the
  // order stays.
  EXPECT_EQ(named_rails(params), (RailPair{2, 0}));
}

TEST(DrawnRails, StrokesThatOnlyShareAPathAreNoColumn) {
  LinePath top = line({{0, 0}, {200, 0}}), low = line({{0, 100}, {200, 100}});
  LinePath falling = line({{0, 0}, {100, 100}}), rising = line({{0, 100}, {100, 0}});
  LinePath ring = circle(50, 0, 1), next_ring = ring;
  // With a radius of 50 and a shift of 120 the rings stand 20 apart, and neither lies inside the
  // other.
  for (Point& point : next_ring.points) point.x += 120;
  struct Case {
    const char* name;
    std::vector<LinePath> paths;
    bool is_column;
  };
  // An extra line need not be a usable rung: one that meets a single rail, or neither, leaves the
  // pair standing. A crossing in the middle rules a pair out, but the last case, where the tip
  // goes just 1 past the other rail, is forgiven.
  for (const Case& each : std::initializer_list<Case>{
           {"three stripes", {top, low, line({{0, 200}, {200, 200}})}, false},
           {"a line between", {top, low, line({{50, 20}, {50, 80}})}, true},
           {"a rung that reaches one rail", {top, low, line({{50, -60}, {50, 10}})}, true},
           {"a rung a hair off the end", {top, low, line({{-0.01, 0}, {-0.01, 100}})}, true},
           {"a cross", {falling, rising}, false},
           {"a star", {falling, rising, line({{20, 10}, {20, 90}})}, false},
           {"two dashes", {top, line({{210, 0}, {350, 0}})}, false},
           {"a corner", {top, line({{200, 0}, {200, 150}})}, false},
           {"two rings in a row", {ring, next_ring}, false},
           {"a ring and a line", {ring, line({{-50, 60}, {150, 60}})}, false},
           {"a tip drawn too far", {top, line({{0, 40}, {200, -1}})}, true}}) {
    EXPECT_EQ(column_from_rails(each.paths, std::nullopt).has_value(), each.is_column) << each.name;
    // Naming the first two paths overrides the judgement of their looks, so even the cross and the
    // corner give a column.
    EXPECT_TRUE(column_from_rails(each.paths, RailPair{0, 1})) << each.name;
  }
}

}  // namespace
}  // namespace purnel

/*
 * Checks the way from a shape to its skeleton: cells thinned to lines, joints and segments built
 * from them, then short spurs and near forks tidied away. The first tests look at bare cells, the
 * next at whole skeletons, and the last ones prune small graphs made by hand. Segments and joints
 * that pruning drops stay in their lists marked as not alive, so indices hold and lengths are
 * counted for living segments only.
 */
#include "stitch/satin/skeleton/grid/skeleton.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/satin/skeleton/grid/pruning.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

// Keeps the order of the segments, on which the tests that compare single lengths rely.
std::vector<double> living_lengths(const std::vector<SkeletonSegment>& segments) {
  std::vector<double> lengths;
  for (const SkeletonSegment& segment : segments)
    if (segment.alive) lengths.push_back(polyline_length(segment.points));
  return lengths;
}

// The bar has three rows of eight cells, with centres from x = 0.5 to 7.5. Thinning also eats the
// ends, so only 1.5 to 5.5 remain of the middle row.
TEST(SkeletonCells, ABarThinsToItsMiddleRowAndASmallBlockToNothing) {
  SkeletonGrid bar = skeleton_cells({rectangle(0, 0, 8, 3)}, 1);
  Polyline centres;
  for (std::size_t cell : set_cells(bar)) centres.push_back(bar.centre(cell));
  EXPECT_EQ(centres, (Polyline{{1.5, 1.5}, {2.5, 1.5}, {3.5, 1.5}, {4.5, 1.5}, {5.5, 1.5}}));
  EXPECT_TRUE(set_cells(skeleton_cells({rectangle(0, 0, 2, 2)}, 1)).empty());
}

// The slit lies between y = 5.1 and 5.2, where no cell has its centre at 4.5 or 5.5. In cells the
// chamber is therefore a closed pocket, and it must be filled as if the bar were solid. The same 4
// × 3 gap given as a ring of its own must still change the result.
TEST(SkeletonCells, OnlyAHoleKeepsItsPocket) {
  // The slit that leads to the chamber falls between two rows of cells.
  Ring slit = {{0, 0},  {40, 0}, {40, 11}, {0, 11}, {0, 5.2},  {18, 5.2},
               {18, 7}, {22, 7}, {22, 4},  {18, 4}, {18, 5.1}, {0, 5.1}};
  Ring bar = rectangle(0, 0, 40, 11);
  std::vector<std::size_t> solid = set_cells(skeleton_cells({bar}, 1));
  EXPECT_EQ(set_cells(skeleton_cells({slit}, 1)), solid);
  EXPECT_NE(set_cells(skeleton_cells({bar, rectangle(18, 4, 4, 3)}, 1)), solid);
}

TEST(Skeleton, OfATIsThreeSegments) {
  std::optional<Skeleton> skeleton = build_skeleton(Shape{letter_t()});
  ASSERT_TRUE(skeleton);
  // Three free ends and the fork where the arms meet.
  EXPECT_EQ(skeleton->joints.size(), 4u);
  std::vector<double> lengths = living_lengths(skeleton->segments);
  ASSERT_EQ(lengths.size(), 3u);
  EXPECT_NEAR(lengths[0], 90.39, 0.005);
  EXPECT_NEAR(lengths[1], 87.70, 0.005);
  EXPECT_NEAR(lengths[2], 126.61, 0.005);
}

// The corner's joint is expected last in the list, within 4 of the middle of the bend at (10, 10).
// An even arc turns just as surely, but stays one segment.
TEST(Skeleton, IsSplitAtACornerButNotInABend) {
  std::optional<Skeleton> bent = build_skeleton(Shape{letter_l()});
  ASSERT_TRUE(bent);
  EXPECT_EQ(living_lengths(bent->segments).size(), 2u);
  EXPECT_TRUE(bent->joints.back().corner);
  EXPECT_LT(distance(bent->joints.back().point, {10, 10}), 4);
  EXPECT_EQ(living_lengths(build_skeleton(Shape{arc_band(60, 20, 3)}).value().segments).size(), 1u);
}

// The outline comes the wrong way round with its first point repeated, and must end with four
// points and a positive area. The second ring has only two different points and is dropped. The
// hole comes the same way round as a plain rectangle and must be turned to a negative area.
TEST(Skeleton, CleansAndTurnsItsRings) {
  Ring outline = reversed_polyline(rectangle(0, 0, 200, 40));
  outline.push_back(outline.front());
  std::optional<Skeleton> skeleton =
      build_skeleton(Shape{outline, {{5, 5}, {6, 6}, {6, 6}}, rectangle(90, 15, 20, 10)});
  ASSERT_TRUE(skeleton);
  ASSERT_EQ(skeleton->rings.size(), 2u);
  EXPECT_EQ(skeleton->rings[0].size(), 4u);
  EXPECT_GT(signed_area(skeleton->rings[0]), 0);
  EXPECT_LT(signed_area(skeleton->rings[1]), 0);
}

TEST(Skeleton, FollowsAThinStrokeBesideAWideOneOnAFinerGrid) {
  // The first grid's cells of 0.2 mm lose the middle of the hairline.
  Ring flag = {{0, 0}, {300, 0}, {300, 30.2}, {400, 30.2}, {400, 33.2}, {300, 33.2}, {300, 60}, {0, 60}};
  Skeleton skeleton = build_skeleton(Shape{flag}).value();
  // The joint farthest to the right is the free end of the hairline, whose middle is at (30.2 +
  // 33.2) / 2 = 31.7.
  EXPECT_NEAR(
      std::ranges::max(skeleton.joints, {}, [](const SkeletonJoint& joint) { return joint.point.x; }).point.y,
      31.7, 0.35);
}

TEST(Skeleton, IsRefusedWhereItWouldSayNothingOrCostTooMuch) {
  // A spine 10 thick with teeth 10 wide, one every 20. The number of teeth drives the count of
  // segments, their height the length of the outline.
  auto comb = [](int teeth, double height) {
    Ring ring = {{teeth * 20.0, -10}, {0, -10}};
    for (double x = 0; x < teeth * 20; x += 20)
      ring.insert(ring.end(), {{x, height}, {x + 10, height}, {x + 10, 0}, {x + 20, 0}});
    return ring;
  };
  // The two combs reach different limits: 800 short teeth have an outline of about 80 000, while
  // 110 long ones have about 224 000 with far fewer segments.
  const std::pair<const char*, Shape> cases[] = {
      {"no rings", {}},
      {"a point", {{{1, 1}, {1, 1}, {1, 1}}, rectangle(0, 0, 100, 20)}},
      {"too wide", {rectangle(0, 0, 400, 101)}},
      {"a bare loop", {circle_ring(40), circle_ring(25)}},
      {"not a number", {{{0, 0}, {100, 0}, {100, std::nan("")}, {0, 20}}}},
      {"a hole far away", {rectangle(0, 0, 100, 20), rectangle(1e12, 0, 1, 1)}},
      {"too many segments", {comb(800, 30)}},
      {"too much outline", {comb(110, 1000)}}};
  for (const auto& [name, shape] : cases) EXPECT_FALSE(build_skeleton(shape)) << name;
  // Just inside the limits, a height of 100 instead of 101 and 700 teeth instead of 800 pass, so
  // it is the size that is refused above and not the kind of shape.
  EXPECT_TRUE(build_skeleton(Shape{rectangle(0, 0, 400, 100)}));
  EXPECT_TRUE(build_skeleton(Shape{comb(700, 30)}));
}

/// Straight segments between joints of radius 10.
SkeletonGraph pruned(const Polyline& joints,
                     std::initializer_list<std::pair<std::size_t, std::size_t>> links) {
  SkeletonGraph graph;
  for (Point point : joints) graph.joints.push_back({point, 10});
  for (auto [a, b] : links) graph.segments.push_back({{joints[a], joints[b]}, a, b});
  // A bar from y = −10 to 10, so that the radius of 10 fits the joints on its axis.
  Shape rings = {rectangle(-100, -10, 200, 20)};
  prune_skeleton(graph, Boundary(rings));
  return graph;
}

TEST(Pruning, RemovesASpurAndJoinsWhatIsLeft) {
  // Joint 0 is a fork with arms of 50 and 60 and a spur of the given size. A spur of 8 stays and
  // one of 7.9 goes.
  auto with_spur = [](double size) {
    return pruned({{0, 0}, {-50, 0}, {60, 0}, {0, size}}, {{0, 1}, {2, 0}, {3, 0}});
  };
  EXPECT_EQ(living_lengths(with_spur(8).segments), (std::vector<double>{50, 60, 8}));
  SkeletonGraph graph = with_spur(7.9);
  EXPECT_EQ(living_lengths(graph.segments), std::vector<double>{110});
  // Without the spur the fork only joins two segments, so they become one of 50 + 60 = 110. The
  // second was stored from joint 2 to the fork and is turned round, so that the points run from
  // joint 1 to joint 2.
  EXPECT_EQ(graph.segments.back().points, (Polyline{{-50, 0}, {0, 0}, {60, 0}}));
  EXPECT_EQ(graph.segments.back().joint_a, 1u);
  EXPECT_EQ(graph.segments.back().joint_b, 2u);
}

// The forks at x = −3 and 3 become one at their middle, held by joint 0, and the link between them
// disappears. The four arms are led on to the new place: the last one keeps its old end (3, 0) as
// a point and gains (0, 0).
TEST(Pruning, MakesOneCrossingOfTwoNearForks) {
  SkeletonGraph graph = pruned({{-3, 0}, {3, 0}, {-50, 50}, {-50, -50}, {50, 50}, {50, -50}},
                               {{0, 1}, {0, 2}, {3, 0}, {1, 4}, {5, 1}});
  EXPECT_EQ(graph.joints[0].point, Point());
  EXPECT_FALSE(graph.joints[1].alive);
  EXPECT_EQ(segments_at_joint(graph.segments, 0).size(), 4u);
  EXPECT_EQ(graph.segments[4].points, (Polyline{{50, -50}, {3, 0}, {0, 0}}));
}

}  // namespace
}  // namespace purnel

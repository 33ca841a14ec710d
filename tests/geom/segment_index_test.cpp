/*
 * Holds SegmentIndex against plain loops over the same segments, for crossing pairs, distances and
 * a ray. The index may report segments that are merely near, so the callbacks test for crossings
 * themselves, and what is compared is the crossings found.
 */
#include "geom/segment_index.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>

#include "geom/segment.h"
#include "support/polar_ring.h"

namespace purnel {
namespace {

Ring curl(double size, Point center) {
  return polar_ring(
      700, [size](double angle) { return size * (1 + 0.4 * std::sin(7 * angle)); }, center);
}

// Whatever is left out must not have mattered.
TEST(SegmentIndex, AnswersAsIfItLookedAtEverySegment) {
  Ring ring = curl(300, {0, 0}), other_ring = curl(200, {250, 40});
  SegmentIndex index, other;
  index.add_ring(ring);
  // A line is not closed, so the same 700 points make one segment fewer than a ring.
  other.add_line(other_ring);
  ASSERT_EQ(index.size(), 700U);
  ASSERT_EQ(other.size(), 699U);

  auto crosses = [](const Segment& a, const Segment& b) {
    auto splits = [](const Segment& line, const Segment& s) {
      Point along = line.to - line.from;
      // The ends of s must lie strictly on opposite sides; a mere touch gives 0 and does not
      // count. Both segments must split each other, or one could pass beyond the end of the other.
      return cross(along, s.from - line.from) * cross(along, s.to - line.from) < 0;
    };
    return splits(a, b) && splits(b, a);
  };
  std::set<std::pair<std::size_t, std::size_t>> expected, found;
  for (std::size_t i = 0; i < index.size(); ++i)
    for (std::size_t j = 0; j < other.size(); ++j)
      if (crosses(index[i], other[j])) expected.insert({i, j});
  index.near_segments(other, [&](std::size_t i, std::size_t j) {
    if (crosses(index[i], other[j])) found.insert({i, j});
    return true;
  });
  EXPECT_GT(expected.size(), 4U);
  EXPECT_EQ(found, expected);

  for (Point point : {Point{0, 0}, Point{250, 3}, Point{-900, 400}, ring[8]})
    EXPECT_EQ(index.distance_to(point), distance_to_ring(point, ring));

  double reach = std::numeric_limits<double>::infinity();
  std::set<std::size_t> hit;
  // The curl reaches no further than 1.4 · 300 = 420 from the origin, so a segment that ends at
  // 950 does for the endless ray.
  Segment ray{{-50, 20}, {950, 20}};
  index.near_ray(ray.from, {1, 0}, reach, [&](std::size_t i) {
    if (crosses(ray, index[i])) hit.insert(i);
  });
  std::size_t all = 0;
  for (std::size_t i = 0; i < index.size(); ++i) all += crosses(ray, index[i]);
  EXPECT_GT(all, 0U);
  EXPECT_EQ(hit.size(), all);
  EXPECT_TRUE(std::isinf(SegmentIndex().distance_to({0, 0})));
}

}  // namespace
}  // namespace purnel

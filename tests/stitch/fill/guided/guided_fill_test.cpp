/*
 * Checks fills whose rows follow a guide line, either along it or across it. Most tests measure
 * the finished runs instead of comparing points: how much of the thread keeps a constant distance
 * or angle, how far it strays from the shape, and how much stays bare. Others ask the frame and
 * the chord profile directly which guides they accept, since a guide that is refused there still
 * has to give a usable fill.
 */
#include "stitch/fill/guided/guided_fill.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geom/box.h"
#include "geom/segment_index.h"
#include "geom/winding.h"
#include "stitch/fill/guided/chord_profile.h"
#include "stitch/fill/guided/frame_rows.h"
#include "support/arcs.h"
#include "support/plain_rows.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

constexpr double quarter = std::numbers::pi / 2;

Polyline arc(double radius, double from, double to) {
  return arc_line(radius, from, to, 200);
}

// Goes along the outer arc and back along the inner one, so that the points form one outline
// without crossing.
Shape band(double inner, double outer, double from, double to) {
  Ring ring = arc(outer, from, to);
  for (Point point : arc(inner, to, from)) ring.push_back(point);
  return {ring};
}

/// The share of the thread whose stitches have about the same `measure` at both ends.
template <class Measure>
double share_level_in(const std::vector<Polyline>& runs, Measure measure) {
  double level = 0, all = 0;
  for (const Polyline& run : runs) {
    for (std::size_t i = 1; i < run.size(); ++i) {
      double size = distance(run[i - 1], run[i]);
      all += size;
      // A stitch is level if the measure changes by less than 3% of its length. Steps from one row
      // to the next count as not level, so the share stays a little below 1.
      if (std::abs(measure(run[i]) - measure(run[i - 1])) < 0.03 * size) level += size;
    }
  }
  // Without any stitches this is 0/0, and the NaN fails EXPECT_GT as well.
  return level / all;
}

TEST(GuidedFill, AStraightGuideGivesThePlainFillOnTheSameGrid) {
  Shape shape = {rectangle(1, 1, 200, 100)};
  FillSettings settings = plain_rows();
  settings.origin = {-13, -7.5};
  std::vector<Polyline> plain = fill_rows(shape, FillRule::NonZero, settings).runs;
  // The plain fill is already done. This other angle shows that the guide sets the direction and
  // not the settings, while both fills keep the same origin.
  settings.angle = 1;
  std::vector<Polyline> guided =
      guided_fill_rows(shape, FillRule::NonZero, settings, Polyline{{50, 30}, {120, 30}}, GuidedRows::Along);
  ASSERT_EQ(guided.size(), 1U);
  ASSERT_EQ(guided[0].size(), plain.at(0).size());
  for (std::size_t i = 0; i < plain[0].size(); ++i) EXPECT_LT(distance(guided[0][i], plain[0][i]), 1e-6) << i;
}

TEST(GuidedFill, RowsBendWithTheGuideAndUnderlayFansOut) {
  Shape shape = band(200, 400, 0.2, 2.9);
  // The guide reaches past both ends of the band, which runs from 0.2 to 2.9.
  Polyline guide = arc(300, 0, 3.1);
  auto along = guided_fill_rows(shape, FillRule::NonZero, plain_rows(), guide, GuidedRows::Along);
  EXPECT_GT(share_level_in(along, [](Point p) { return length(p); }), 0.98);
  // The outer side is stretched by a third; half of that is made up for.
  double longest = 0;
  for (const Polyline& run : along) {
    for (std::size_t i = 1; i < run.size(); ++i) longest = std::max(longest, distance(run[i - 1], run[i]));
  }
  // At radius 400 against the guide's 300, a stitch of 30 would become 40. Dividing by 7/6 brings
  // it to about 34.3.
  EXPECT_NEAR(longest, 30 * (4.0 / 3) / (7.0 / 6), 0.5);

  auto across = guided_fill_rows(shape, FillRule::NonZero, plain_rows(), guide, GuidedRows::Across);
  // The angle times the guide's radius is the length along the guide, which stays the same on a
  // row that runs straight out from the centre.
  EXPECT_GT(share_level_in(across, [](Point p) { return 300 * std::atan2(p.y, p.x); }), 0.96);
}

TEST(GuidedFill, TheFrameRefusesWhatWouldFoldOrTear) {
  auto is_taken = [](const Shape& shape, const Polyline& guide) {
    return guide_frame_rows(shape, FillRule::NonZero, plain_rows(), guide, 0, 2).has_value();
  };
  // At radius 80 rows are squeezed to about 0.27 of their length on the guide, which is still
  // taken. At 40 it would be 0.13, which isn't.
  EXPECT_TRUE(is_taken(band(80, 400, 0.2, 1.4), arc(300, 0, quarter)));
  EXPECT_FALSE(is_taken(band(40, 400, 0.2, 1.4), arc(300, 0, quarter)));
  // This disc contains the centre of the bend, where all directions across the guide meet.
  EXPECT_FALSE(is_taken({arc(320, 0, 6.28)}, arc(300, 0, 6.2)));
  // The shortest guide that is taken lies between 19.9 and 20.1 long.
  EXPECT_TRUE(is_taken({rectangle(0, 0, 50, 50)}, {{0, 0}, {20.1, 0}}));
  EXPECT_FALSE(is_taken({rectangle(0, 0, 50, 50)}, {{0, 0}, {19.9, 0}}));
}

TEST(GuidedFill, WhateverTheGuideRowsStayOnTheShapeAndCoverIt) {
  struct Case {
    const char* name;
    Shape shape;
    Polyline guide;
  };
  Ring hole = rectangle(60, 60, 80, 80);
  std::ranges::rotate(hole, hole.begin() + 2);
  // These guides bend, turn back or lie far off, so the nearest point on them can jump between
  // neighbouring points of the shape.
  const Case cases[] = {
      {"no foot on the guide", {rectangle(10, 210, 80, 80)}, {{600, 760}, {550, 670}, {530, 800}}},
      {"far outside a corner", {rectangle(-40, -540, 80, 80)}, {{-50, 50}, {0, 0}, {50, 50}}},
      {"round the centre of a bend", {rectangle(-50, -50, 90, 80)}, arc(80, -2.5, 2.5)},
      {"a hole nearer to the way back",
       {rectangle(0, 0, 200, 200), hole},
       {{0, 0}, {600, 0}, {600, 210}, {0, 210}}}};
  FillSettings settings = plain_rows();
  settings.spacing = 2.5;
  settings.pull = 2;
  for (const auto& [name, shape, guide] : cases) {
    SCOPED_TRACE(name);
    SegmentIndex edges, thread;
    for (const Ring& ring : shape) edges.add_ring(ring);
    // With the even-odd rule the inner ring is a hole whichever way round it runs.
    WindingIndex inside(shape, FillRule::EvenOdd);
    // `astray` is the farthest that a stitch point lies outside the shape, and `bare` is the
    // largest distance from a point inside to the nearest thread.
    double astray = 0, bare = 0;
    for (const Polyline& run :
         guided_fill_rows(shape, FillRule::EvenOdd, settings, guide, GuidedRows::Along)) {
      thread.add_line(run);
      for (Point point : run)
        if (!inside.contains(point)) astray = std::max(astray, edges.distance_to(point));
    }
    Box box = box_around(shape);
    // Tests the inside on a grid with steps of 3. The inner loop sets x anew for each line of the
    // grid.
    for (Point point = box.min; point.y < box.max.y; point.y += 3) {
      for (point.x = box.min.x; point.x < box.max.x; point.x += 3)
        if (inside.contains(point)) bare = std::max(bare, thread.distance_to(point));
    }
    EXPECT_LT(astray, 6);
    // That is twice the row spacing of 2.5.
    EXPECT_LT(bare, 5);
  }
}

TEST(GuidedFill, PastTheCentreOfABendRowsAreCopiesOfTheGuide) {
  // At its crests this wave has a radius of about 101, from 1 / (40 * (pi / 200)^2). The shape
  // reaches 300 to either side, well past the centres of those bends.
  auto wave = [](double x) { return 40 * std::sin(x * std::numbers::pi / 200); };
  Polyline guide;
  for (double x = 0; x <= 400; x += 2) guide.push_back({x, wave(x)});
  auto runs = guided_fill_rows({{rectangle(20, -300, 360, 600)}}, FillRule::NonZero, plain_rows(), guide,
                               GuidedRows::Along);
  // On a copy of the guide that is moved straight up or down, the height above the wave is
  // constant.
  EXPECT_GT(share_level_in(runs, [&](Point p) { return p.y - wave(p.x); }), 0.97);

  ChordProfile profile = ChordProfile::of(guide).value();
  // Two of the points lie beyond the ends of the guide, where the way there and back has to match
  // too.
  for (Point point : Polyline{{-90, 5}, {133, -200}, {700, 40}}) {
    EXPECT_LT(distance(profile.unwarp(profile.warp(point)), point), 1e-9);
  }
  // The first piece climbs 18 over a length of 10, and such a guide gives no profile.
  EXPECT_FALSE(ChordProfile::of(Polyline{{0, 0}, {10, 18}, {100, 0}}));
}

TEST(GuidedFill, AGuideThatIsOfNoUseStillGivesItsDirection) {
  Shape shape = {rectangle(0, 0, 300, 300)};
  // A guide of length 10 is too short for the frame, but its upright direction is still used, so x
  // stays constant along the rows.
  auto upright =
      guided_fill_rows(shape, FillRule::NonZero, plain_rows(), Polyline{{0, 0}, {0, 10}}, GuidedRows::Along);
  EXPECT_GT(share_level_in(upright, [](Point p) { return p.x; }), 0.97);
  // Two equal points have no direction at all. Rows across such a guide still come out upright.
  auto crossed =
      guided_fill_rows(shape, FillRule::NonZero, plain_rows(), Polyline{{5, 5}, {5, 5}}, GuidedRows::Across);
  EXPECT_GT(share_level_in(crossed, [](Point p) { return p.x; }), 0.97);
}

TEST(GuidedFill, RowsFollowAGentleBulgeInTheSideOfABand) {
  // The upper side rises from 100 to 104 between x = 400 and 600, while the guide stays straight.
  Shape shape = {{{0, 0}, {1000, 0}, {1000, 100}, {600, 100}, {580, 104}, {420, 104}, {400, 100}, {0, 100}}};
  auto runs = guided_fill_rows(shape, FillRule::NonZero, plain_rows(), Polyline{{0, 50}, {1000, 50}},
                               GuidedRows::Along);
  ASSERT_EQ(runs.size(), 1U);
  double highest = 0;
  for (Point point : runs[0]) highest = std::max(highest, point.y);
  // The top row lies at 98 where the band is plain, and rises by the same 4% as the side, to
  // 101.92.
  EXPECT_NEAR(highest, 98 * 1.04, 1e-6);
}

}  // namespace
}  // namespace purnel

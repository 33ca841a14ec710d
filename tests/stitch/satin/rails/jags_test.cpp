#include "stitch/satin/rails/jags.h"

#include <gtest/gtest.h>

#include <cmath>

#include "geom/angles.h"
#include "geom/polyline.h"
#include "support/arcs.h"

namespace purnel {
namespace {

constexpr double width = 50;
constexpr PenMarks round_pen = {LineCap::Round, LineCap::Round, LineJoin::Round};

/// What is left of a line that was drawn with a round pen.
Polyline smooth(Polyline points, bool closed = false) {
  return without_jags({std::move(points), closed, {}, round_pen}, width).points;
}

/// What the ends of a jagged line and its real corners come to, in degrees. The jags have thousands.
constexpr double few = 200;

/// To both sides together.
double turning(const Polyline& line) {
  double sum = 0;
  for (std::size_t i = 1; i + 1 < line.size(); ++i)
    sum += angle_between(line[i] - line[i - 1], line[i + 1] - line[i]);
  return sum * degrees_per_radian;
}

/// There and back along steps of whole pixels, `pixel` wide and high, with three across for each one down.
Polyline gable(double pixel) {
  Polyline line = {{0, 0}};
  for (double down : {1, -1}) {
    for (int step = 0; step < 40; ++step) {
      line.push_back(line.back() + Point{3 * pixel, 0});
      line.push_back(line.back() + Point{0, down * pixel});
    }
  }
  return line;
}

Polyline battlements(double tooth) {
  Polyline line = {{0, 0}};
  for (int i = 0; i < 40; ++i) {
    line.push_back(line.back() + Point{0, i % 2 == 0 ? tooth : -tooth});
    line.push_back(line.back() + Point{tooth, 0});
  }
  return line;
}

/// Up and down, with no way to speak of from one tooth to the next.
Polyline comb(double tooth) {
  Polyline line;
  for (int i = 0; i < 200; ++i) line.push_back({2.0 * i, i % 2 == 0 ? tooth : 0});
  return line;
}

TEST(Jags, AJagIsNoCorner) {
  const Polyline roof = smooth(gable(3));
  EXPECT_LT(turning(roof), few);
  EXPECT_LT(nearest_place(roof, {360, 120}).distance, 3);

  EXPECT_LT(turning(smooth(battlements(13))), few);
  EXPECT_LT(turning(smooth(comb(24))), few);

  // A walker who stood still for a while, as a satellite saw it.
  Polyline walk = {{0, 0}, {300, 0}};
  for (int i = 0; i < 200; ++i) walk.push_back({300 + 8 * std::sin(i * 2.1), 8 * std::cos(i * 1.3)});
  walk.push_back({600, 0});
  EXPECT_LT(turning(smooth(walk)), few);
}

TEST(Jags, WhatIsLargerThanAJagStays) {
  const Polyline wave = arc_line(40, 0, M_PI, 12);
  Polyline jag_far_away = wave;
  jag_far_away.insert(jag_far_away.end(), {{-40, -400}, {-43, -400}, {-43, -800}});
  const Polyline mended = smooth(jag_far_away);
  EXPECT_EQ(Polyline(mended.begin(), mended.begin() + 13), wave);
  EXPECT_LT(turning(mended), 185);

  // The notches between these are deeper than a thread.
  EXPECT_EQ(smooth(battlements(20)), battlements(20));
  const Polyline step = {{0, 0}, {300, 0}, {300, 15}, {600, 15}};
  EXPECT_EQ(smooth(step), step);
  // Sharp joins show each tooth that isn't too small for thread.
  EXPECT_EQ(without_jags({battlements(9)}, width).points, battlements(9));
  EXPECT_LT(turning(without_jags({battlements(7)}, width).points), few);
}

TEST(Jags, ARingStillBeginsWhereItDid) {
  Ring ring = circle_ring(200, 400);
  for (std::size_t i = 0; i < ring.size(); ++i) ring[i] = ring[i] * (i % 2 == 0 ? 1.02 : 1);
  Ring round = smooth(ring, true);
  EXPECT_LT(distance(round.front(), ring.front()), width / 4);
  round.insert(round.end(), {round[0], round[1]});
  EXPECT_LT(turning(round), 400);
}

TEST(Jags, AScribbleOnOneSpotIsADot) {
  const Polyline spot = {{0, 0}, {9, 2}, {1, 5}, {8, 8}, {0, 0}};
  Polyline short_line = spot;
  short_line.push_back({30, 5});
  for (bool is_round : {false, true}) {
    const PenMarks pen = is_round ? round_pen : PenMarks{.corners = LineJoin::Round};
    const LinePath dot = without_jags({spot, false, {}, pen}, width);
    ASSERT_TRUE(dot.dot);
    EXPECT_EQ(length(dot.dot->direction), 1);
    EXPECT_EQ(dot.points, spot);
    EXPECT_EQ(without_jags({short_line, false, {}, pen}, width).dot.has_value(), is_round);
  }
  Polyline stairs = {{0, 0}};
  for (int i = 0; i < 20; ++i) stairs.push_back(stairs.back() + (i % 2 == 0 ? Point{2, 0} : Point{0, 2}));
  const LinePath line = without_jags({stairs}, width);
  EXPECT_FALSE(line.dot);
  EXPECT_LT(turning(line.points), few);
}

}  // namespace
}  // namespace purnel

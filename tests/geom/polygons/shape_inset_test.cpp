/*
 * Shrinks 300 random sets of one to four rings by four depths, with ShapeInset and with
 * offset_shape, and bounds the area in which the results differ. One ShapeInset serves the four
 * depths of a trial, so shrunk_by must not use it up.
 */
#include "geom/polygons/shape_inset.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "geom/ring.h"

namespace purnel {
namespace {

/// From a smooth blob to a jagged star.
Ring random_ring(std::mt19937& random) {
  auto up_to = [&random](double most) { return most * static_cast<double>(random() % 1000) / 1000; };
  Point centre{up_to(500), up_to(500)};
  double radius = 10 + up_to(300), waves = std::floor(up_to(7)), bays = up_to(0.5);
  double roughness = random() % 2 ? up_to(0.5) : 0, widest_step = 0.05 + up_to(1.5);
  Ring ring;
  for (double angle = 0; angle < 6.2; angle += 0.02 + up_to(widest_step)) {
    // bays and roughness both stay below 0.5, so share stays above 0 and no point passes through
    // the centre to the other side.
    double share = 1 + bays * std::cos(waves * angle) - up_to(roughness);
    ring.push_back(centre + radius * share * Point{std::cos(angle), std::sin(angle)});
  }
  return ring;
}

double area_beyond(const Shape& shape, const Shape& other) {
  double area = 0;
  // Holes run against outlines and so take their area off again.
  for (const Ring& ring : subtract_shapes(shape, FillRule::NonZero, other)) area += signed_area(ring);
  return area;
}

TEST(ShapeInset, GivesWhatTheGeneralOffsetGives) {
  std::mt19937 random(5);
  std::size_t vanished = 0, in_pieces = 0;
  for (int trial = 0; trial < 300; ++trial) {
    Shape rings(1 + random() % 4);
    for (Ring& ring : rings) ring = random_ring(random);
    ShapeInset inset(rings, FillRule::EvenOdd);
    for (double depth : {2.25, 15.0, 50.0, 140.0}) {
      Shape fast = inset.shrunk_by(depth), general = offset_shape(rings, FillRule::EvenOdd, -depth);
      ASSERT_LT(area_beyond(fast, general) + area_beyond(general, fast), 0.5) << trial << " by " << depth;
      vanished += fast.empty();
      in_pieces += fast.size() > 1;
    }
  }
  // Enough of the 1200 results must vanish or fall apart, or the agreement would say little about
  // the hard cases.
  EXPECT_GT(vanished, 100U);
  EXPECT_GT(in_pieces, 300U);
}

}  // namespace
}  // namespace purnel

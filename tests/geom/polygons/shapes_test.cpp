/*
 * Checks the boolean and offset operations on shapes against results made by hand, against areas,
 * and against a point-by-point reading of the fill rule. Input rings may cross, overlap and run
 * either way; normalize_shape turns them into outlines that run one way and holes that run the
 * other, so the winding numbers of a result add up to 1 inside and 0 outside. The random tests
 * lean on that sum. offset_normalized is given shapes that went through normalize_shape first.
 */
#include "geom/polygons/shapes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <random>

#include "base/budget.h"
#include "geom/transform.h"
#include "geom/winding.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

Ring reversed(const Ring& ring) {
  return {ring.rbegin(), ring.rend()};
}

/// Holes count as negative.
double covered_area(const Shape& shape) {
  // Sums the cross products of neighbouring corners, with the modulo closing the ring. A 10 × 10
  // outline with a 6 × 6 hole running against it gives (200 - 72) / 2 = 64.
  double twice = 0;
  for (const Ring& ring : shape) {
    for (std::size_t i = 0; i < ring.size(); ++i) twice += cross(ring[i], ring[(i + 1) % ring.size()]);
  }
  return twice / 2;
}

// The first and third edges cross at (5, 5), which leaves two triangles with the winding numbers 1
// and -1. Both fill rules count both of them as inside.
const Ring bow_tie = {{0, 0}, {10, 10}, {10, 0}, {0, 10}};

TEST(Shapes, CrossingRingsComeOutAsSeparateAreas) {
  for (FillRule rule : {FillRule::NonZero, FillRule::EvenOdd}) {
    std::vector<OverlayPolygon> areas = overlay_shape({{bow_tie}}, rule);
    ASSERT_EQ(areas.size(), 2U);
    EXPECT_EQ(areas[0], (OverlayPolygon{{{0, 0}, {5, 5}, {0, 10}}}));
    // Drawn as (5, 5), (10, 10), (10, 0), this half comes out turned round, so that it runs like
    // the first.
    EXPECT_EQ(areas[1], (OverlayPolygon{{{5, 5}, {10, 0}, {10, 10}}}));
  }
}

TEST(Shapes, HolesRunAgainstOutlinesHoweverTheyWereDrawn) {
  Ring outer = rectangle(0, 0, 10, 10);
  Ring inner = rectangle(2, 2, 6, 6);
  Shape with_hole = {outer, {{2, 2}, {2, 8}, {8, 8}, {8, 2}}};
  EXPECT_EQ(normalize_shape({{outer, inner}}, FillRule::EvenOdd), with_hole);
  EXPECT_EQ(normalize_shape({{reversed(inner), reversed(outer)}}, FillRule::EvenOdd), with_hole);
  // The inner square has the winding number 2 here, which is still not zero, so it disappears into
  // the outline.
  EXPECT_EQ(normalize_shape({{outer, inner}}, FillRule::NonZero), Shape{outer});
}

TEST(Shapes, AHoleThatTouchesItsOutlineStaysAHole) {
  // The hole shares the corner (0, 0) with the outline. It must stay a second ring and not be
  // spliced into the outline there.
  Ring hole = {{0, 0}, {5, 2}, {2, 8}};
  std::vector<OverlayPolygon> areas = overlay_shape({{rectangle(0, 0, 10, 10), hole}}, FillRule::EvenOdd);
  ASSERT_EQ(areas.size(), 1U);
  EXPECT_EQ(areas[0].size(), 2U);
}

TEST(Shapes, RingsThatCountForNothing) {
  double nan = std::numeric_limits<double>::quiet_NaN();
  Ring good = rectangle(0, 0, 10, 10);
  // Ignored are, in turn, a ring of two points, one with a NaN coordinate, one with a side of
  // 200,000 and one with its points on a line. None of them may spoil the good ring.
  Shape shape = {{{1, 1}, {20, 20}},
                 good,
                 {{0, 0}, {nan, 5}, {5, 5}},
                 rectangle(0, 0, 2e5, 5),
                 {{1, 1}, {2, 2}, {3, 3}}};
  EXPECT_EQ(normalize_shape(shape, FillRule::NonZero), Shape{good});
  EXPECT_TRUE(union_shapes({{Shape{{{1, 1}, {20, 20}}}}}).empty());
  // Growing by 5 must not turn a ring of two points into a stroke with an area.
  EXPECT_TRUE(offset_shape({{{{1, 1}, {20, 20}}}}, FillRule::NonZero, 5).empty());
}

TEST(Shapes, UnionDifferenceAndClipping) {
  Shape left = {rectangle(0, 0, 10, 10)};
  Shape right = {rectangle(5, 0, 10, 10)};
  EXPECT_EQ(union_shapes({{left, right}}), Shape{rectangle(0, 0, 15, 10)});
  Shape ring = subtract_shapes(left, FillRule::NonZero, {{rectangle(2, 2, 6, 6)}});
  EXPECT_EQ(ring.size(), 2U);
  // The middle fits back in without a seam, so the result equals the plain square again.
  EXPECT_EQ(union_shapes({{ring, Shape{rectangle(2, 2, 6, 6)}}}), left);
  EXPECT_EQ(subtract_shapes(left, FillRule::NonZero, right), Shape{rectangle(0, 0, 5, 10)});
  // Subtracting nothing still resolves the crossing into two areas.
  EXPECT_EQ(subtract_shapes({{bow_tie}}, FillRule::NonZero, {}).size(), 2U);
  // The limits of 1e9 lie far outside the square, so the cut at x = 5 is the one that counts.
  EXPECT_EQ(clip_shapes_to_rect(left, {{5, -1e9}, {1e9, 1e9}}), Shape{rectangle(5, 0, 5, 10)});
  // Each shape is read by its own rule: EvenOdd makes the first a frame of two rings, and the far
  // square is the third.
  FilledShape doubled = {{rectangle(0, 0, 10, 10), rectangle(2, 2, 6, 6)}, FillRule::EvenOdd};
  EXPECT_EQ(union_filled_shapes({{doubled, {{rectangle(20, 0, 5, 5)}, FillRule::NonZero}}}).size(), 3U);
}

TEST(Shapes, GrowingKeepsCornersAndShrinkingLosesNarrowParts) {
  Shape square = {rectangle(0, 0, 10, 10)};
  EXPECT_EQ(offset_shape(square, FillRule::NonZero, 2), Shape{rectangle(-2, -2, 14, 14)});
  EXPECT_EQ(offset_shape(square, FillRule::NonZero, -2), Shape{rectangle(2, 2, 6, 6)});
  EXPECT_EQ(offset_shape(square, FillRule::NonZero, 5e-10), square);
  // Ten from either side is more than the width of 15 can give.
  EXPECT_TRUE(offset_shape({{rectangle(0, 0, 15, 100)}}, FillRule::NonZero, -10).empty());
  Shape frame = normalize_shape({{rectangle(0, 0, 30, 30), rectangle(10, 10, 10, 10)}}, FillRule::EvenOdd);
  EXPECT_DOUBLE_EQ(covered_area(offset_shape(frame, FillRule::NonZero, 1)), 32 * 32 - 8 * 8);

  // 0.2 rad at the tip: its full point would lie 10 further out.
  Shape spike = {{{0, 0}, {100, -100 * std::tan(0.1)}, {100, 100 * std::tan(0.1)}}};
  Shape grown = offset_shape(spike, FillRule::NonZero, 1);
  ASSERT_EQ(grown.size(), 1U);
  // The first point is taken for the tip; x > -3 shows that it was cut off long before the full
  // point near -10.
  EXPECT_GT(grown[0][0].x, -3);
}

TEST(Shapes, AnOffsetPaysForTheCrossingsOfItsMovedEdges) {
  Ring star;
  for (int i = 0; i < 200; ++i) star.push_back(20 * Point{std::cos(i * 2.5), std::sin(i * 2.5)});
  Shape lace = normalize_shape({&star, 1}, FillRule::EvenOdd);
  // The budget is not passed on: it holds for work done while it is in scope. It therefore comes
  // after normalize_shape, whose work is not to count.
  Budget budget(3e7, "too much");
  EXPECT_THROW(offset_normalized(lace, -15), OverBudget);
}

TEST(Shapes, APageOfHolesIsOffsetHoleByHole) {
  constexpr int side = 50, corners = 24;
  constexpr double pi = std::numbers::pi, size = 20 * side;
  auto disc = [](Point centre, double radius) {
    Ring ring;
    for (int i = 0; i < corners; ++i)
      ring.push_back(centre + radius * Point{std::cos(2 * pi * i / corners), std::sin(2 * pi * i / corners)});
    return ring;
  };
  Shape page = {rectangle(0, 0, size, size)};
  // 2500 discs of radius 6 on a pitch of 20, shifted by up to 1.8 so that neighbours in a row are
  // not quite level.
  for (int i = 0; i < side * side; ++i)
    page.push_back(disc({10.0 + i % side * 20, 10 + i / side * 20 + i % 7 * 0.3}, 6));
  page = normalize_shape(page, FillRule::EvenOdd);

  Budget budget(1e8, "too much");
  for (double d : {3, -1}) {
    // Moving the sides of a regular polygon by d moves its corners by d / cos(π / corners). For d
    // = 3 the corners of a hole end up 6 - 3.026 = 2.974 from its centre, while the page grows to
    // 1006.
    const double outside = size + 2 * d, hole = covered_area({disc({}, 6 - d / std::cos(pi / corners))});
    EXPECT_NEAR(covered_area(offset_normalized(page, d)), outside * outside - side * side * hole, 5);
  }
  EXPECT_TRUE(offset_normalized(page, -9).empty());  // the holes meet
}

TEST(Shapes, ResultsCoverWhatTheRuleSaysExactlyOnce) {
  std::mt19937 random(5);
  // A coarse lattice makes edges meet and overlap all the time.
  for (double step : {5.0, 0.001}) {
    auto coordinate = [&] {
      return static_cast<double>(random() % static_cast<unsigned>(200 / step)) * step;
    };
    auto any_shape = [&] {
      Shape shape(1 + random() % 3);
      for (Ring& ring : shape) {
        for (int i = 0; i < 12; ++i) ring.push_back({coordinate(), coordinate()});
      }
      return shape;
    };
    for (int run = 0; run < 200; ++run) {
      Shape shape = any_shape(), other = any_shape();
      FillRule rule = run % 2 == 0 ? FillRule::NonZero : FillRule::EvenOdd;
      Shape whole = normalize_shape(shape, rule), less = subtract_shapes(shape, rule, other),
            common = intersect_shapes(shape, rule, other);
      // whole is normalized already, so the way that takes this for granted must give the very
      // same polygons as the raw shape does.
      EXPECT_EQ(overlay_normalized(whole), overlay_shape(shape, rule));
      for (int i = 0; i < 20; ++i) {
        // On the lattice of 5 these shifts keep the point off corners and off upright and level
        // edges, where being inside is a matter of convention.
        Point point{coordinate() + 0.017, coordinate() + 0.031};
        auto times_covered = [point](const Shape& result) {
          int winding = 0;
          for (const Ring& ring : result) winding += winding_number(ring, point);
          return winding;
        };
        int inside = shape_contains(shape, rule, point);
        // The second operand is read by NonZero, whatever the rule for the first.
        int in_other = shape_contains(other, FillRule::NonZero, point);
        // Comparing the sum and not just whether it is zero also catches areas covered twice and
        // holes that run like outlines, which both give 2.
        ASSERT_EQ(times_covered(whole), inside) << "run " << run;
        ASSERT_EQ(times_covered(less), inside && !in_other) << "run " << run;
        ASSERT_EQ(times_covered(common), inside && in_other) << "run " << run;
      }
    }
  }
}

/// Of boxes whose corners lie on a lattice of 10, turned as a whole.
void expect_the_same_cells(Shape boxes, double angle, FillRule rule = FillRule::EvenOdd) {
  Transform turn{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
  for (Ring& box : boxes) {
    for (Point& corner : box) corner = turn(corner);
  }
  Shape result = normalize_shape(boxes, rule);
  // The middles of the cells lie 5 away from the nearest lattice line, so the rounding of turned
  // corners cannot put them on the wrong side of an edge.
  for (double x = 5; x < 100; x += 10) {
    for (double y = 5; y < 100; y += 10) {
      Point middle = turn(Point{x, y});
      int winding = 0;
      for (const Ring& ring : result) winding += winding_number(ring, middle);
      ASSERT_EQ(winding, shape_contains(boxes, rule, middle) ? 1 : 0) << "angle " << angle;
    }
  }
}

TEST(Shapes, NothingIsLostWhereManyEdgesMeet) {
  // The library answers these with a ring that crosses itself.
  expect_the_same_cells({rectangle(20, 10, 50, 10), rectangle(0, 20, 50, 40), rectangle(20, 0, 30, 30),
                         rectangle(20, 20, 20, 20), rectangle(20, 0, 10, 10), rectangle(20, 20, 20, 50),
                         rectangle(0, 20, 40, 50), rectangle(10, 10, 30, 40), rectangle(20, 0, 10, 10),
                         rectangle(20, 20, 20, 50)},
                        0);

  // These with a hole that runs like an outline, and touches nothing.
  expect_the_same_cells({rectangle(10, 30, 10, 10), rectangle(0, 30, 40, 20), rectangle(10, 20, 10, 40),
                         rectangle(40, 20, -20, 20), rectangle(80, 0, -50, 30), rectangle(60, 30, -40, 30),
                         rectangle(10, 30, 20, 30), rectangle(10, 20, 10, 10), rectangle(40, 30, -30, 30)},
                        0, FillRule::NonZero);
  // And these with a ring whose slanted edges cross.
  expect_the_same_cells({rectangle(40, 20, -20, 50), rectangle(60, 10, -40, 30), rectangle(10, 10, 10, 10),
                         rectangle(20, 10, -20, 10), rectangle(0, 0, 40, 20)},
                        0.970327, FillRule::NonZero);

  // Turned, a crossing of several edges is rounded to several points.
  std::mt19937 random(7);
  // Boxes start at 0 to 40 and are 10 to 50 long, so they end at 90 at most and stay within the
  // cells that are looked at.
  auto lattice = [&](unsigned least) { return 10.0 * static_cast<double>(least + random() % 5); };
  for (int run = 1; run <= 200; ++run) {
    Shape boxes(8);
    for (Ring& box : boxes) {
      double x = lattice(0), y = lattice(0), width = lattice(1), height = lattice(1);
      box = rectangle(x, y, width, height);
    }
    expect_the_same_cells(boxes, run / 200.0);
  }
}

TEST(Shapes, NothingIsAddedBesideALineThatRunsBackAlongItself) {
  const Ring foot = {{0, 51},          {14.3, 46.8},    {13.31, 46.7187},  {11.825, 46.579},
                     {12.375, 46.631}, {13.79, 46.764}, {12.228, 46.6173}, {12, 0}};
  // The points near y = 46.7 go to and fro along nearly one line, and the slivers between them
  // must not grow into areas. foot runs clockwise and has a negative area, while that of the
  // result is positive, hence std::abs.
  EXPECT_NEAR(covered_area(normalize_shape({{foot}}, FillRule::NonZero)), std::abs(covered_area({foot})),
              0.1);
}

/// Whether two edges lie on each other for a while: nothing may be left of edges inside an area.
bool has_seam(const Shape& shape) {
  std::vector<std::pair<Point, Point>> edges;
  for (const Ring& ring : shape) {
    for (std::size_t i = 0; i < ring.size(); ++i) edges.emplace_back(ring[i], ring[(i + 1) % ring.size()]);
  }
  for (auto [a, b] : edges) {
    for (auto [c, d] : edges) {
      // along has length 1, so the cross products below are distances from the line through a and
      // b, and the dot products are places along it, counted from a.
      Point along = unit(b - a);
      bool is_one_line =
          std::abs(cross(along, c - a)) < 0.001 && std::abs(cross(along, d - a)) < 0.001 && a != c;
      // The common stretch, limited to the edge from a to b. For (0, 0) to (10, 0) and (15, 0) to
      // (5, 0) it runs from 5 to 10, which is a seam.
      double start = std::max(0.0, std::min(dot(along, c - a), dot(along, d - a)));
      double end = std::min(distance(a, b), std::max(dot(along, c - a), dot(along, d - a)));
      if (is_one_line && end - start > 0.1) return true;
    }
  }
  return false;
}

TEST(Shapes, AreasSideBySideBecomeOne) {
  Shape bars = {rectangle(60, 40, 10, 30), rectangle(40, 30, 30, 10), rectangle(20, 30, 30, 20),
                rectangle(20, 70, 40, 30)};
  // The first three bars join into one area. The fourth touches them just at the corner (60, 70),
  // which is not enough to join it, so two rings remain.
  EXPECT_EQ(normalize_shape(bars, FillRule::NonZero).size(), 2U);

  std::mt19937 random(3);
  for (double angle : {0.0, 0.3}) {  // turned, common edges are no longer quite on one line
    Transform turn{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
    for (int run = 0; run < 500; ++run) {
      std::vector<Shape> boxes(2 + random() % 9);
      for (Shape& shape : boxes) {
        auto lattice = [&](unsigned least, unsigned count) { return 10.0 * (least + random() % count); };
        double x = lattice(0, 8), y = lattice(0, 8), width = lattice(1, 4), height = lattice(1, 4);
        shape = {rectangle(x, y, width, height)};
        for (Point& corner : shape[0]) corner = turn(corner);
      }
      ASSERT_FALSE(has_seam(union_shapes(boxes))) << "angle " << angle << " run " << run;
    }
  }
}

}  // namespace
}  // namespace purnel

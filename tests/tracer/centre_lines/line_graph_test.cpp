/*
 * Paints shapes as pixel masks on a 100 × 100 picture and checks what the distance maps, the
 * thinning and the centre line graph make of them. `mask_of` turns a predicate over points into a
 * mask, `strokes` builds on it for broad segments, and `graph_of` takes a mask on to its graph,
 * with distances worked out cell by cell on demand. Several graph tests compare sorted node
 * degrees, so the order in which nodes are stored does not matter to them.
 */
#include "tracer/centre_lines/line_graph.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "geom/segment.h"
#include "tracer/centre_lines/distance_map.h"
#include "tracer/centre_lines/simplify_graph.h"

namespace purnel {
namespace {

/// Of the pixels whose centres are inside, within 100 × 100.
BoxMask mask_of(const std::function<bool(Point)>& inside) {
  std::vector<PixelStretch> members;
  for (std::size_t pixel = 0; pixel < 100 * 100; ++pixel) {
    // Pixel 203 lies in column 3 of row 2, so its centre is (3.5, 2.5); the half is added after
    // the integer division.
    if (inside({pixel % 100 + 0.5, pixel / 100 + 0.5})) members.push_back({pixel, pixel + 1});
  }
  return box_mask(members, 100);
}

BoxMask strokes(std::vector<Segment> segments, double width = 5) {
  return mask_of([&](Point at) {
    return std::ranges::any_of(
        segments, [&](Segment each) { return distance_to_segment(at, each.from, each.to) < width / 2; });
  });
}

CentreLineGraph graph_of(const BoxMask& mask) {
  auto distance_of = [&mask](std::size_t cell) { return inside_distance_at(mask, cell); };
  return build_centre_line_graph(mask, distance_of, 10).value();
}

using Degrees = std::vector<std::size_t>;

Degrees degrees_in_use(const CentreLineGraph& graph) {
  Degrees degrees = node_degrees(graph);
  std::erase(degrees, 0);
  std::ranges::sort(degrees);
  return degrees;
}

TEST(DistanceMap, IsExactWithinItsReach) {
  std::mt19937 random(5);
  for (int round = 0; round < 60; ++round) {
    const int columns = 1 + round % 31, count = columns * 23;
    // Odd rounds reach beyond any distance on the grid, while even ones grow from 0.5 to 7.5, as
    // `round / 8` is an integer division.
    const double reach = round % 2 ? 1e300 : 0.5 + round / 8;
    std::vector<std::uint8_t> cells(count);
    // Every fifth round sets about a quarter of the cells; the others clear only about one in 3 ×
    // round, which makes distances long. Round 0 takes the first way, so the modulus is never
    // zero.
    for (std::uint8_t& cell : cells) cell = round % 5 == 0 ? random() % 4 == 0 : random() % (3 * round) != 0;
    const DistanceMap distances = distance_transform_2d(cells, columns, reach);
    for (int cell = 0; cell < count; ++cell) {
      float nearest = std::numeric_limits<float>::infinity();
      for (int other = 0; other < count; ++other) {
        const int across = cell % columns - other % columns, down = cell / columns - other / columns;
        if (!cells[other]) nearest = std::min(nearest, static_cast<float>(across * across + down * down));
      }
      // Distances are squared, hence the squared reach: within it they must match exactly, beyond
      // it they may be anything not below the true value. 1e300 squared overflows to infinity, so
      // there even the infinite distance of a grid without clear cells has to match.
      ASSERT_TRUE(nearest <= reach * reach ? distances[cell] == nearest : distances[cell] >= nearest)
          << round;
    }
  }
}

TEST(DistanceMap, IsTheSameForASingleCell) {
  const BoxMask mask = mask_of([](Point at) { return at.y > 10 && length(at - Point{40, 20}) < at.x / 2; });
  const DistanceMap distances = inside_distance_map(mask, 100);
  for (std::size_t cell : set_cells(mask)) EXPECT_EQ(inside_distance_at(mask, cell), distances[cell]);
}

TEST(CentreLineGraph, ThinsABarToItsMiddleRow) {
  BoxMask bar = mask_of([](Point at) { return at.x < 40 && at.y < 5; });
  thin_mask(bar);
  std::vector<std::size_t> left, expected;
  for (std::size_t cell : set_cells(bar)) left.push_back(pixel_of_cell(bar, cell, 100));
  // Of the 40 × 5 bar row 2 is left, two pixels shorter at either end. The bar lies against two
  // borders of the picture, which must be thinned like its free sides.
  for (std::size_t column = 2; column <= 37; ++column) expected.push_back(2 * 100 + column);
  EXPECT_EQ(left, expected);
}

TEST(CentreLineGraph, HasOneJunctionForACrossing) {
  const BoxMask plus = mask_of([](Point at) {
    return std::max(at.x, at.y) < 41 && (std::abs(at.x - 20.5) < 2.5 || std::abs(at.y - 20.5) < 2.5);
  });
  // The flat crossing thins to two forks, too far apart to overlap.
  for (const BoxMask& mask : {plus, strokes({{{5, 35}, {95, 65}}, {{5, 65}, {95, 35}}})}) {
    const CentreLineGraph graph = graph_of(mask);
    // Four loose ends and one junction; two forks left apart would give two nodes of degree 3 and
    // a fifth edge between them.
    EXPECT_EQ(degrees_in_use(graph), (Degrees{1, 1, 1, 1, 4}));
    ASSERT_EQ(graph.edges.size(), 4u);
    for (const CentreLineEdge& edge : graph.edges) {
      EXPECT_EQ(edge.points.front(), graph.nodes.at(edge.start.value()).position);
      EXPECT_EQ(edge.points.back(), graph.nodes.at(edge.end.value()).position);
    }
  }
  // These forks lie 16 pixels apart, at x = 40 and x = 56, and have to stay two junctions.
  const BoxMask two_forks =
      strokes({{{20, 10}, {40, 35}}, {{20, 60}, {40, 35}}, {{40, 35}, {56, 35}}, {{56, 10}, {56, 60}}});
  EXPECT_EQ(degrees_in_use(graph_of(two_forks)), (Degrees{1, 1, 1, 1, 3, 3}));
}

TEST(CentreLineGraph, LosesSpursButNotBranches) {
  auto with_arm = [](double arm) {
    return graph_of(strokes({{{10, 20.5}, {60, 20.5}}, {{35.5, 20.5}, {35.5, 20.5 + arm}}}));
  };
  // The arm starts on the bar's middle line and has a round end of 2.5, the bar's own half width,
  // so it sticks out by just its length: 4 is cut off as a spur, 9 stays a branch.
  EXPECT_EQ(degrees_in_use(with_arm(4)), (Degrees{1, 1}));
  EXPECT_EQ(degrees_in_use(with_arm(9)), (Degrees{1, 1, 1, 3}));
}

TEST(CentreLineGraph, ClosesARingWithOrWithoutASpur) {
  for (double spur : {0, 4}) {
    const CentreLineGraph graph = graph_of(mask_of([&](Point at) {
      return std::abs(distance(at, {40, 40.5}) - 25) < 2.5 ||
             distance_to_segment(at, {65, 40.5}, {65 + spur, 40.5}) < 2;
    }));
    ASSERT_EQ(graph.edges.size(), 1u);
    EXPECT_TRUE(graph.edges[0].closed);
    // A plain ring has no place where an edge must end and needs no node. The spur leaves its node
    // behind although its own edge is gone.
    EXPECT_EQ(graph.nodes.empty(), spur == 0);
    // A closed edge does not repeat its first point at the end.
    EXPECT_NE(graph.edges[0].points.front(), graph.edges[0].points.back());
  }
}

}  // namespace
}  // namespace purnel

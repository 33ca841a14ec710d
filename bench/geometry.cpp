/*
 * Times the geometry under the stitching on a blossom-shaped outline: inside tests, needle points,
 * unions, growing and the parsing of path data. Union and growing are measured a second time with
 * Clipper called directly, so the difference shows what the project's own functions add. The paths
 * for Clipper are converted before the loop, which keeps that cost out of the library's figures.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <polyclipping/clipper.hpp>
#include <random>
#include <string>

#include "../tests/support/polar_ring.h"
#include "base/numbers.h"
#include "geom/curves/bezier_path.h"
#include "geom/needle_points.h"
#include "geom/polygons/shapes.h"
#include "geom/winding.h"
#include "keep_memory.h"

namespace purnel {
namespace {

// The fine wave in `blossom` has 211 periods, so this leaves between nine and ten corners for
// each; far fewer would lose the wave.
constexpr std::size_t corners = 2000;

/// A blossom of 100 mm with a fine wave on its edge.
Ring blossom(Point center) {
  auto radius = [](double angle) {
    return 500 * (1 + 0.2 * std::sin(9 * angle) + 0.02 * std::sin(211 * angle));
  };
  return polar_ring(corners, radius, center);
}

void inside_test(benchmark::State& state) {
  WindingIndex index({{blossom({0, 0})}}, FillRule::NonZero);
  std::mt19937 random(1);
  // The blossom covers a little over half of this square, so both answers come up often. The fixed
  // seed repeats the same points in every run.
  std::uniform_real_distribution<double> anywhere(-600, 600);
  std::vector<Point> points(4096);
  for (Point& point : points) point = {anywhere(random), anywhere(random)};
  std::size_t i = 0;
  // Walks through points drawn beforehand, so that the random numbers cost nothing here and the
  // answer keeps changing.
  for (auto _ : state) benchmark::DoNotOptimize(index.contains(points[i++ % points.size()]));
}
BENCHMARK(inside_test);

void needle_points(benchmark::State& state) {
  Polyline line = blossom({0, 0});
  std::size_t count = 0;
  for (auto _ : state) count += stitch_along_polyline(line, static_cast<double>(state.range(0)), 1).size();
  // Counting needle points as items gives points per second, which can be compared between short
  // and long stitches.
  state.SetItemsProcessed(static_cast<std::int64_t>(count));
}
BENCHMARK(needle_points)->Arg(2)->Arg(25);

// Beside each polygon operation stands what the library under it takes alone.

ClipperLib::Paths library_paths(std::span<const Shape> shapes) {
  ClipperLib::Paths paths;
  for (const Shape& shape : shapes) {
    ClipperLib::Path& path = paths.emplace_back();
    // Clipper works on integers, so coordinates are scaled by 10,000: 500 becomes 5,000,000. Only
    // the first ring is taken, which is enough for shapes without holes; a shape must have at
    // least one ring.
    for (Point p : shape[0]) path.emplace_back(std::llround(p.x * 1e4), std::llround(p.y * 1e4));
  }
  return paths;
}

// The centres lie 200 apart and the radius never falls below 390, so the two overlap widely.
const std::vector<Shape> two_blossoms = {{blossom({0, 0})}, {blossom({200, 0})}};

void union_of_two(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(union_shapes(two_blossoms));
}
BENCHMARK(union_of_two)->Unit(benchmark::kMicrosecond);

ClipperLib::Paths library_union(const ClipperLib::Paths& paths) {
  ClipperLib::Clipper library;
  library.AddPaths(paths, ClipperLib::ptSubject, true);
  ClipperLib::Paths result;
  library.Execute(ClipperLib::ctUnion, result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
  return result;
}

void union_of_two_by_library(benchmark::State& state) {
  ClipperLib::Paths paths = library_paths(two_blossoms);
  for (auto _ : state) benchmark::DoNotOptimize(library_union(paths));
}
BENCHMARK(union_of_two_by_library)->Unit(benchmark::kMicrosecond);

void grow(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(offset_shape(two_blossoms[0], FillRule::NonZero, 5));
}
BENCHMARK(grow)->Unit(benchmark::kMicrosecond);

/// A union first, because only simple rings can be grown.
void grow_by_library(benchmark::State& state) {
  ClipperLib::Paths paths = library_paths(std::span(two_blossoms).first(1));
  for (auto _ : state) {
    // Made anew each round, because AddPaths adds to what the object already holds. The 4 is the
    // miter limit.
    ClipperLib::ClipperOffset library(4);
    library.AddPaths(library_union(paths), ClipperLib::jtMiter, ClipperLib::etClosedPolygon);
    ClipperLib::Paths result;
    // The same growth by 5 as in `grow`, in the scaled units: 5 times 10,000.
    library.Execute(result, 5e4);
    benchmark::DoNotOptimize(result);
  }
}
BENCHMARK(grow_by_library)->Unit(benchmark::kMicrosecond);

void path_data(benchmark::State& state) {
  // One curve for each corner. The first two numbers have no space between them, so the parser
  // must split them at the minus sign.
  std::string text = "M0 0";
  for (Point point : blossom({0, 0})) {
    text += "c1.25-2.5 3 4.125 ";
    push_number(text, point.x);
    text += ' ';
    push_number(text, point.y);
  }
  for (auto _ : state) benchmark::DoNotOptimize(parse_path_commands(text));
  state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text.size()));
}
BENCHMARK(path_data)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace purnel

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>
#include <string>

#include "base/numbers.h"
#include "geom/bezier_path.h"
#include "geom/needle_points.h"
#include "geom/shapes.h"
#include "geom/winding.h"

namespace purnel {
namespace {

constexpr std::size_t corners = 2000;

/// A blossom of 100 mm with a fine wave on its edge.
Ring blossom(Point center) {
  Ring ring;
  for (std::size_t i = 0; i < corners; ++i) {
    double angle = 2 * std::numbers::pi * static_cast<double>(i) / corners;
    double radius = 500 * (1 + 0.2 * std::sin(9 * angle) + 0.02 * std::sin(211 * angle));
    ring.push_back(center + radius * Point{std::cos(angle), std::sin(angle)});
  }
  return ring;
}

void inside_test(benchmark::State& state) {
  WindingIndex index({{blossom({0, 0})}}, FillRule::NonZero);
  std::mt19937 random(1);
  std::uniform_real_distribution<double> anywhere(-600, 600);
  std::vector<Point> points(4096);
  for (Point& point : points) point = {anywhere(random), anywhere(random)};
  std::size_t i = 0;
  for (auto _ : state) benchmark::DoNotOptimize(index.contains(points[i++ % points.size()]));
}
BENCHMARK(inside_test);

void needle_points(benchmark::State& state) {
  Polyline line = blossom({0, 0});
  std::size_t count = 0;
  for (auto _ : state) count += stitch_along_polyline(line, static_cast<double>(state.range(0)), 1).size();
  state.SetItemsProcessed(static_cast<std::int64_t>(count));
}
BENCHMARK(needle_points)->Arg(2)->Arg(25);

void union_of_two(benchmark::State& state) {
  std::vector<Shape> shapes = {{blossom({0, 0})}, {blossom({200, 0})}};
  for (auto _ : state) benchmark::DoNotOptimize(union_shapes(shapes));
}
BENCHMARK(union_of_two)->Unit(benchmark::kMicrosecond);

void grow(benchmark::State& state) {
  Shape shape = {blossom({0, 0})};
  for (auto _ : state) benchmark::DoNotOptimize(offset_shape(shape, FillRule::NonZero, 5));
}
BENCHMARK(grow)->Unit(benchmark::kMicrosecond);

void path_data(benchmark::State& state) {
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

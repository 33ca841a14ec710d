/*
 * Times the filling of one large outline with rows of stitches, and the joining of many short
 * strokes into lines. Both inputs are built before the loop, so only the work on them is measured.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "../tests/support/polar_ring.h"
#include "keep_memory.h"
#include "stitch/fill/row_fill.h"
#include "stitch/lines/join_strokes.h"

namespace purnel {
namespace {

/// A blossom that takes 100,000 stitches at the standard density.
void fill(benchmark::State& state) {
  // Nine lobes, with a radius between 1,200 and 1,800.
  Ring ring = polar_ring(2000, [](double angle) { return 1500 * (1 + 0.2 * std::sin(9 * angle)); });
  FillSettings settings;
  settings.angle = 0.5;
  settings.spacing = 2.5;
  settings.len = 30;
  settings.pull = 2;
  settings.min_stitch = 2.999999;
  settings.stagger = 4;
  std::size_t stitches = 0;
  for (auto _ : state) {
    // Reset in each round, so the counter shows the points of one fill and not the sum over all
    // rounds.
    stitches = 0;
    for (const Polyline& run : fill_rows({{ring}}, FillRule::NonZero, settings).runs) stitches += run.size();
  }
  state.counters["stitches"] = static_cast<double>(stitches);
}
BENCHMARK(fill)->Unit(benchmark::kMillisecond);

/// Line art: short strokes, every one of which meets its neighbours.
void join_line_art(benchmark::State& state) {
  // Each grid point adds two strokes, so the side is the root of half the count, rounded down:
  // 20,000 gives 100, while 2,000 gives 31 and thus 1,922 strokes.
  auto side = static_cast<int>(std::sqrt(state.range(0) / 2));
  std::vector<Polyline> lines;
  for (int x = 0; x < side; ++x) {
    for (int y = 0; y < side; ++y) {
      Point at{20.0 * x, 20.0 * y};
      lines.push_back({at, at + Point{20, 0}});
      lines.push_back({at, at + Point{0, 20}});
    }
  }
  for (auto _ : state) benchmark::DoNotOptimize(join_strokes(lines, 5));
}
BENCHMARK(join_line_art)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

#include <benchmark/benchmark.h>

#include <cmath>

#include "../tests/support/polar_ring.h"
#include "design/planner/column_order_trims.h"
#include "geom/polyline.h"
#include "stitch/satin/cutter/cut_into_columns.h"

namespace purnel {
namespace {

void cut(benchmark::State& state, const Shape& rings) {
  std::optional<CutColumns> columns;
  for (auto _ : state) columns = cut_into_columns(rings);
  state.counters["columns"] = columns ? static_cast<double>(columns->primary.size()) : 0;
}

/// Takes all three passes.
void cut_letter(benchmark::State& state) {
  cut(state, {{{0, 0},
               {21, 3},
               {17, 71},
               {78, 74},
               {75, 95},
               {16, 93},
               {14, 140},
               {97, 149},
               {94, 171},
               {-9, 160}}});
}
BENCHMARK(cut_letter)->Unit(benchmark::kMillisecond);

/// With 12 petals no way is found, which takes all the effort that a shape may.
void cut_flower(benchmark::State& state) {
  auto petals = static_cast<double>(state.range(0));
  cut(state,
      {polar_ring(720, [petals](double angle) { return 30 + 90 * std::abs(std::cos(petals * angle / 2)); })});
}
BENCHMARK(cut_flower)->Arg(5)->Arg(8)->Arg(12)->Unit(benchmark::kMillisecond);

/// Bars that cross in a lattice: every order is nearly as good as every other.
void order_columns(benchmark::State& state) {
  std::vector<Column> columns;
  for (double at = 20; at < 330; at += 40) {
    columns.push_back({{{0, at}, {360, at}}, {{0, at + 20}, {360, at + 20}}});
    columns.push_back({{{at, 0}, {at, 360}}, {{at + 20, 0}, {at + 20, 360}}});
  }
  for (Column& column : columns) {
    column.rail_a = subdivide_polyline(column.rail_a, 10);
    column.rail_b = subdivide_polyline(column.rail_b, 10);
  }
  for (auto _ : state) benchmark::DoNotOptimize(column_order_trims(columns));
}
BENCHMARK(order_columns)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

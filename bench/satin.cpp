/*
 * Times two stretches of the satin work: sampling and sewing one long column, and making a column
 * from a ring and refining it. The inputs come from formulas and are built before the timed loops,
 * so every round works on the same shape.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/refining/refine_columns.h"
#include "stitch/satin/sewing/satin_stitches.h"

namespace purnel {
namespace {

/// A winding line, 4 mm wide, that takes 10,000 rungs at 0.4 mm.
Column long_column() {
  Polyline line;
  for (int i = 0; i < 4000; ++i) line.push_back({i * 8.0, 60 * std::sin(i * 0.05)});
  return column_along_path(line, false, 40, 0.5);
}

void sample_and_sew(benchmark::State& state) {
  Column column = long_column();
  SatinSettings settings;
  // At spacing 1 the count of rungs is about the length of the column, so a 10,000th of it is the
  // spacing that yields about 10,000: a count of 40,000 gives 4.
  settings.spacing = sample_rungs(column, 1).size() / 10'000.0;
  settings.underlay = satin_underlay::center;
  settings.split_past = 70;
  settings.even = state.range(0) != 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(sample_rungs(column, settings.spacing));
    benchmark::DoNotOptimize(satin_column(column, settings, {}));
  }
  state.counters["rungs"] = static_cast<double>(sample_rungs(column, settings.spacing).size());
}
BENCHMARK(sample_and_sew)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// A bowed bar, as a traced letter has many.
void shape_into_column(benchmark::State& state) {
  Ring ring;
  for (int i = 0; i <= 60; ++i) ring.push_back({i * 5.0, 20 * std::sin(i * 0.05)});
  for (int i = 60; i >= 0; --i) ring.push_back({i * 5.0, 20 * std::sin(i * 0.05) + 30});
  for (auto _ : state) {
    // `std::get` below throws on a refusal, so the ring has to stay one that `single_column`
    // accepts.
    std::variant<Column, ColumnRefusal> column = single_column({ring});
    benchmark::DoNotOptimize(refine_columns(std::get<Column>(column), Shape{ring}, true));
  }
}
BENCHMARK(shape_into_column)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

// Looking for the order with the fewest trims may add a quarter to the time of a drawing. A hundred letters,
// no two alike, show what it costs and what it brings.
#include <benchmark/benchmark.h>

#include "design/compile.h"
#include "design/planner/column_order_trims.h"

namespace {

using namespace purnel;

/// An E of 12 mm.
Ring letter(Point corner, double arm) {
  Ring ring{{0, 0},    {arm, 0}, {arm, 20}, {20, 20},   {20, 50},   {arm, 50},
            {arm, 70}, {20, 70}, {20, 100}, {arm, 100}, {arm, 120}, {0, 120}};
  for (Point& point : ring) point += corner;
  return ring;
}

void compile_letters(benchmark::State& state, StitchKind kind) {
  std::vector<DesignObject> objects(100);
  for (int i = 0; DesignObject & object : objects) {
    object.params.kind = kind;
    object.outline.rings = {letter({130.0 * (i % 10), 150.0 * (i / 10)}, 70 + 0.3 * i)};
    ++i;
  }
  double trims = 0;
  for (auto _ : state) {
    StitchedDesign design = compile_design("bench", objects, PlanSettings{});
    trims = static_cast<double>(design.blocks.front().runs.size() - objects.size());
  }
  state.counters["trims_inside_letters"] = trims;
}

/// A ladder of 16 columns, the most that are cut at their joins: many orders are about as good.
void plan_columns(benchmark::State& state) {
  std::vector<Column> columns{{{{0, 0}, {0, 600}}, {{20, 0}, {20, 600}}},
                              {{{90, 0}, {90, 600}}, {{110, 0}, {110, 600}}}};
  for (double y = 50; columns.size() < 16; y += 35)
    columns.push_back({{{20, y}, {90, y}}, {{20, y + 20}, {90, y + 20}}});
  for (auto _ : state) benchmark::DoNotOptimize(column_order_trims(columns));
}

BENCHMARK_CAPTURE(compile_letters, satin, StitchKind::Satin)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(compile_letters, fill, StitchKind::Fill)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(plan_columns)->Unit(benchmark::kMillisecond);

}  // namespace

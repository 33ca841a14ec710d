// A drawing of 200 filled shapes and 100,000 stitches must compile in under 100 ms on 8 threads, and at
// least 4 times as fast there as on one.
#include "design/compile.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "../tests/support/polar_ring.h"
#include "base/parallel.h"
#include "checks/check_design.h"
#include "design/objects/object_job.h"
#include "keep_memory.h"

namespace {

using namespace purnel;

/// A flower with `petals` petals: rows that are cut into pieces, as in most drawings.
Ring flower(Point middle, double radius, int petals) {
  return polar_ring(
      240, [=](double angle) { return radius * (1 + 0.25 * std::cos(petals * angle)); }, middle);
}

std::vector<DesignObject> drawing(int shapes = 200) {
  std::vector<DesignObject> objects;
  for (int i = 0; i < shapes; ++i) {
    DesignObject& object = objects.emplace_back();
    object.outline.rings = {flower({220.0 * (i % 20), 220.0 * (i / 20)}, 92, 3 + i % 5)};
    object.params.angle = 15 * (i % 12);
    object.thread_rgb = {static_cast<std::uint8_t>(i / 20), 0, 0};
    object.uid = static_cast<std::uint64_t>(i);
  }
  return objects;
}

void stitch_objects(benchmark::State& state) {
  ThreadLimit limit(static_cast<std::size_t>(state.range(0)));
  std::vector<DesignObject> objects = drawing();
  PlanSettings settings;
  for (auto _ : state) {
    benchmark::DoNotOptimize(parallel_map(objects.size(), [&](std::size_t i) {
      return stitch_object_job(objects[i], objects[i].outline, settings);
    }));
  }
}

void compile(benchmark::State& state) {
  ThreadLimit limit(static_cast<std::size_t>(state.range(0)));
  std::vector<DesignObject> objects = drawing();
  std::size_t stitches = 0;
  for (auto _ : state) {
    StitchedDesign design = compile_design("bench", objects, PlanSettings{});
    stitches = 0;
    for (std::size_t count : design.object_stitch_counts) stitches += count;
  }
  state.counters["stitches"] = static_cast<double>(stitches);
}

/// All checks together may take a third of the time of compiling, for 15 to 1,500 shapes.
void check(benchmark::State& state) {
  std::vector<DesignObject> objects = drawing(static_cast<int>(state.range(0)));
  PlanSettings settings;
  std::chrono::duration<double> compiling{}, checking{};
  auto best_compiling = std::chrono::steady_clock::duration::max(), best_checking = best_compiling;
  for (auto _ : state) {
    auto start = std::chrono::steady_clock::now();
    StitchedDesign design = compile_design("bench", objects, settings);
    auto compiled = std::chrono::steady_clock::now();
    benchmark::DoNotOptimize(check_design(objects, design, settings, HoopSize{}, {}));
    auto checked = std::chrono::steady_clock::now();
    compiling += compiled - start;
    checking += checked - compiled;
    best_compiling = std::min(best_compiling, compiled - start);
    best_checking = std::min(best_checking, checked - compiled);
  }
  state.counters["share_of_compiling"] = checking / compiling;
  // On a busy computer the fastest rounds are those that had the cores to themselves.
  state.counters["of_fastest_rounds"] = std::chrono::duration<double>(best_checking) / best_compiling;
}

/// Shading by hundreds of shapes, each a little smaller than the one under it, in order and cut back.
void compile_pile(benchmark::State& state) {
  std::vector<DesignObject> objects(500);
  for (std::size_t i = 0; i < objects.size(); ++i) {
    objects[i].outline.rings = {flower({}, 400 - 0.7 * static_cast<double>(i), 5)};
    objects[i].thread_rgb = {static_cast<std::uint8_t>(i / 2), 0, 0};
  }
  PlanSettings settings;
  settings.remove_overlaps = settings.layering = settings.order_runs = state.range(0) != 0;
  for (auto _ : state) benchmark::DoNotOptimize(compile_design("bench", objects, settings));
}

/// Thin lines across the largest hoop: each is looked for on a grid of its own.
void compile_long_lines(benchmark::State& state) {
  std::vector<DesignObject> objects(14);
  for (std::size_t i = 0; i < objects.size(); ++i) {
    double left = 60 * static_cast<double>(i);
    objects[i].outline.rings = {{{left, 0},
                                 {left + 50, 0},
                                 {left + 50, 50},
                                 {3990 - left, 3990},
                                 {3987 - left, 3990},
                                 {left + 46, 50},
                                 {left, 50}}};
    objects[i].params.kind = objects[i].unasked_kind = StitchKind::Fill;
    objects[i].thread_rgb = {static_cast<std::uint8_t>(i), 0, 0};
  }
  for (auto _ : state) benchmark::DoNotOptimize(compile_design("bench", objects, PlanSettings{}));
}

BENCHMARK(check)->Arg(15)->Arg(150)->Arg(1500)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(compile_pile)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(compile_long_lines)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(stitch_objects)->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(compile)->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

// A drawing of 200 filled shapes and 100,000 stitches must compile in under 100 ms on 8 threads, and at
// least 4 times as fast there as on one.
#include "design/compile.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "base/parallel.h"
#include "design/objects/object_job.h"

namespace {

using namespace purnel;

/// A flower with `petals` petals: rows that are cut into pieces, as in most drawings.
Ring flower(Point middle, double radius, int petals) {
  Ring ring;
  for (int i = 0; i < 240; ++i) {
    double turn = 2 * std::numbers::pi * i / 240;
    double reach = radius * (1 + 0.25 * std::cos(petals * turn));
    ring.push_back(middle + reach * Point{std::cos(turn), std::sin(turn)});
  }
  return ring;
}

std::vector<DesignObject> drawing() {
  std::vector<DesignObject> objects;
  for (int i = 0; i < 200; ++i) {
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

BENCHMARK(stitch_objects)->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(compile)->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

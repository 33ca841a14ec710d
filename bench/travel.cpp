// A drawing of 500 filled shapes in ten colours, close enough to hide each other's thread, must compile
// in under a second.
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "design/compile.h"

namespace {

using namespace purnel;

/// A leaf with a hole, so that its rows fall into several pieces.
Shape leaf(Point middle, double radius, int lobes) {
  Ring outer;
  Ring hole;
  for (int i = 0; i < 120; ++i) {
    double turn = 2 * std::numbers::pi * i / 120;
    Point way{std::cos(turn), std::sin(turn)};
    outer.push_back(middle + radius * (1 + 0.3 * std::cos(lobes * turn)) * way);
    hole.push_back(middle - 0.25 * radius * Point{-way.x, way.y});
  }
  return {outer, hole};
}

std::vector<DesignObject> drawing() {
  std::vector<DesignObject> objects;
  for (int i = 0; i < 500; ++i) {
    DesignObject& object = objects.emplace_back();
    object.params.kind = StitchKind::Fill;
    object.outline.rings = leaf({70.0 * (i * 7 % 25), 70.0 * (i * 7 / 25 % 20)}, 45, 3 + i % 5);
    object.thread_rgb = {static_cast<std::uint8_t>(i / 50), 0, 0};
  }
  return objects;
}

void compile_overlapping(benchmark::State& state) {
  std::vector<DesignObject> objects = drawing();
  double trims = 0;
  double stitches = 0;
  for (auto _ : state) {
    StitchedDesign design = compile_design("bench", objects, PlanSettings{});
    trims = stitches = 0;
    for (const ColorBlock& block : design.blocks) {
      for (const StitchRun& run : block.runs) {
        trims += run.trim_before;
        stitches += static_cast<double>(run.points.size());
      }
    }
  }
  state.counters["trims"] = trims;
  state.counters["stitches"] = stitches;
}

BENCHMARK(compile_overlapping)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

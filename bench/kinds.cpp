// For each thousand stitches, a patch of 100 × 100 mm may take five times as long in any kind as with a plain
// fill: `times_a_fill` says how long it does take, from the object to the joined design.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <numbers>

#include "design/compile.h"
#include "keep_memory.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

constexpr const char* kinds[] = {"fill guide=-50:0+-25:-6+0:0+25:6+50:0",
                                 "contour",
                                 "contour spiral",
                                 "ripple",
                                 "ripple spiral",
                                 "meander",
                                 "cross",
                                 "tartan",
                                 "motif motif=0:3+1:0+2:3+4:3",
                                 "blanket",
                                 "applique"};

DesignObject patch(const char* params, bool is_round) {
  DesignObject object;
  object.params = parse_params(params);
  Ring ring = {{-500, -500}, {500, -500}, {500, 500}, {-500, 500}};
  if (is_round) {
    ring.resize(100);
    for (std::size_t i = 0; i < ring.size(); ++i) {
      double angle = 2 * std::numbers::pi * static_cast<double>(i) / 100;
      ring[i] = 500 * Point{std::cos(angle), std::sin(angle)};
    }
  }
  object.outline.rings = {ring};
  return object;
}

double seconds_for_a_stitch(const std::vector<DesignObject>& objects) {
  auto start = std::chrono::steady_clock::now();
  StitchedDesign design = compile_design("bench", objects, PlanSettings{});
  std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
  return taken.count() / static_cast<double>(design.object_stitch_counts.at(0));
}

void kind(benchmark::State& state) {
  const char* params = kinds[state.range(0)];
  bool is_round = state.range(1) != 0;
  std::vector<DesignObject> plain = {patch("fill", is_round)}, patterned = {patch(params, is_round)};
  double best_plain = 1, best_patterned = 1;
  for (auto _ : state) {
    best_plain = std::min(best_plain, seconds_for_a_stitch(plain));
    best_patterned = std::min(best_patterned, seconds_for_a_stitch(patterned));
  }
  state.SetLabel(std::string(is_round ? "disc, " : "square, ") + params);
  state.counters["ms_for_1000"] = best_patterned * 1e6;
  state.counters["times_a_fill"] = best_patterned / best_plain;
}
BENCHMARK(kind)
    ->ArgsProduct({benchmark::CreateDenseRange(0, std::size(kinds) - 1, 1), {0, 1}})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

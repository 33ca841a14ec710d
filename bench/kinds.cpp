// For each thousand stitches, a patch of 100 × 100 mm may take five times as long in any kind as with a plain
// fill: `times_a_fill` says how long it does take, from the object to the joined design.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>

#include "../tests/support/polar_ring.h"
#include "design/compile.h"
#include "keep_memory.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

// The position in this list is the first benchmark argument. The range is taken from the size of
// the list, so a new kind is measured without further change.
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

// The positions 0 to 2 are written out where the benchmark is registered, so a new outline must be
// added there too.
constexpr const char* outlines[] = {"square", "disc", "blossom"};

Ring outline(std::string_view name) {
  if (name == "square") return {{-500, -500}, {500, -500}, {500, 500}, {-500, 500}};
  // Without bays the radius stays at 500, a disc. With 50 it runs from 400 to 500 in four lobes.
  double bays = name == "blossom" ? 50 : 0;
  return polar_ring(100, [bays](double angle) { return 500 - bays + bays * std::cos(4 * angle); });
}

DesignObject patch(const char* params, std::string_view shape) {
  DesignObject object;
  object.params = parse_params(params);
  object.outline.rings = {outline(shape)};
  return object;
}

// The clock stops before the design is freed. Dividing by the stitches of the only object makes
// kinds with very different stitch counts comparable.
double seconds_for_a_stitch(const std::vector<DesignObject>& objects) {
  auto start = std::chrono::steady_clock::now();
  StitchedDesign design = compile_design("bench", objects, PlanSettings{});
  std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
  return taken.count() / static_cast<double>(design.object_stitch_counts.at(0));
}

void kind(benchmark::State& state) {
  const char* params = kinds[state.range(0)];
  std::string shape = outlines[state.range(1)];
  std::vector<DesignObject> plain = {patch("fill", shape)}, patterned = {patch(params, shape)};
  // Starting values of one second for a stitch, which the first faster round replaces.
  double best_plain = 1, best_patterned = 1;
  for (auto _ : state) {
    // Fill and pattern take turns in each round and the fastest of each is kept, so a passing load
    // on the computer hardly shifts their ratio. The benchmark's own time covers both; the
    // counters tell them apart.
    best_plain = std::min(best_plain, seconds_for_a_stitch(plain));
    best_patterned = std::min(best_patterned, seconds_for_a_stitch(patterned));
  }
  state.SetLabel(shape + ", " + params);
  // Seconds for one stitch to milliseconds for a thousand: 0.000002 s becomes 2 ms.
  state.counters["ms_for_1000"] = best_patterned * 1e6;
  state.counters["times_a_fill"] = best_patterned / best_plain;
}
BENCHMARK(kind)
    ->ArgsProduct({benchmark::CreateDenseRange(0, std::size(kinds) - 1, 1), {0, 1, 2}})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

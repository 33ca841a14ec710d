/*
 * Times the writing and reading of machine files in several formats, with one large design that is
 * built once and shared. Reading gets its input from the writer, in memory, so no disk is
 * involved.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "formats/machine_design.h"
#include "keep_memory.h"
#include "output/machine_files.h"

namespace purnel {
namespace {

/// 500,000 stitches in 10 colours and 5,000 runs, the size of a full jacket back.
const StitchedDesign& large_design() {
  static const StitchedDesign design = [] {
    StitchedDesign made;
    made.name = "Jacket";
    for (std::size_t block = 0; block < 10; ++block) {
      made.blocks.push_back({{}, {static_cast<std::uint8_t>(block * 20), 40, 90}});
      made.owners.emplace_back();
      for (std::size_t run = 0; run < 500; ++run) {
        StitchRun stitches;
        stitches.trim_before = run > 0;
        // The 500 runs of a block lie on a grid of 25 columns and 20 rows, 60 apart. Each block
        // covers the same grid.
        double left = static_cast<double>(run % 25) * 60 - 750,
               top = static_cast<double>(run / 25) * 60 - 600;
        for (std::size_t i = 0; i < 100; ++i) {
          double along = static_cast<double>(i) * 0.5;
          // Needles go from side to side, and the sine varies the step along the run, so that the
          // stitches are not all alike.
          stitches.points.push_back({left + (i % 2 == 0 ? 0 : 34.6), top + along + std::sin(along)});
        }
        // Owners are filled in step with the runs, one entry for each, numbered through all
        // blocks: run 3 of block 2 gets 1003.
        made.owners.back().push_back({{0, block * 500 + run}});
        made.blocks.back().runs.push_back(std::move(stitches));
      }
    }
    return made;
  }();
  return design;
}

// `read` stops at index 5 and so leaves out the last entry; both ranges below must follow when
// this list changes.
constexpr const char* formats[] = {"pes", "pec", "dst", "exp", "jef", "vp3", "pen"};

void write(benchmark::State& state) {
  const char* format = formats[state.range(0)];
  state.SetLabel(format);
  const WriterOptions options{3, {}};
  for (auto _ : state) benchmark::DoNotOptimize(write_machine_file(large_design(), format, options));
}
BENCHMARK(write)->DenseRange(0, 6)->Unit(benchmark::kMillisecond);

void read(benchmark::State& state) {
  const char* format = formats[state.range(0)];
  state.SetLabel(format);
  const Bytes file = write_machine_file(large_design(), format, {3, {}});
  for (auto _ : state) benchmark::DoNotOptimize(read_machine_file(file, format));
}
BENCHMARK(read)->DenseRange(0, 5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

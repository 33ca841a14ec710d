/*
 * Times three ways of showing one stitched design: as a PNG, as an SVG and as an HTML worksheet.
 * All three share a design that is built on the first call and then kept.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "output/preview.h"
#include "output/worksheet.h"

namespace purnel {
namespace {

/// 100,000 stitches of satin and fill in 15 colours on 20 × 20 cm.
const StitchedDesign& design() {
  static const StitchedDesign made = [] {
    StitchedDesign result;
    for (std::size_t block = 0; block < 15; ++block) {
      result.blocks.push_back({{}, {static_cast<std::uint8_t>(block * 17), 60, 120}});
      // 15 blocks of 67 runs with 100 points each make 100,500 points.
      for (std::size_t run = 0; run < 67; ++run) {
        StitchRun stitches;
        // Numbers the runs through all blocks, 32 to a row, so that no two patches share a place:
        // run 0 of block 1 is place 67, in column 3 of row 2, at -814, -876.
        std::size_t place = block * 67 + run;
        double left = static_cast<double>(place % 32) * 62 - 1000,
               top = static_cast<double>(place / 32) * 62 - 1000;
        for (std::size_t i = 0; i < 100; ++i) {
          // Rows 0.6 apart fill a patch about 60 high. The sine depends on the column alone, so it
          // shifts a whole patch by at most 1.
          double y = top + static_cast<double>(i) * 0.6 + std::sin(left);
          stitches.points.push_back({left + (i % 2 == 0 ? 0 : 60), y});
        }
        result.blocks.back().runs.push_back(std::move(stitches));
      }
    }
    return result;
  }();
  return made;
}

void picture(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(preview_png(design(), {}, 1200));
}
BENCHMARK(picture)->Unit(benchmark::kMillisecond);

void svg(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(preview_svg(design(), {}));
}
BENCHMARK(svg)->Unit(benchmark::kMillisecond);

void worksheet(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(worksheet_html(design(), {}));
}
BENCHMARK(worksheet)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

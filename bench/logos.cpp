/*
 * Times the tracer for flat logos by itself, and then the whole way from a picture to SVG with
 * default options. Both work on the same picture, which is made or loaded once, before the first
 * timed loop.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdlib>

#include "../tests/support/painted_picture.h"
#include "base/files/files.h"
#include "image/load_image.h"
#include "import/trace.h"
#include "tracer/flat_logo/trace_flat_logo.h"

namespace purnel {
namespace {

/// The picture that PURNEL_BENCH_LOGO names, or a badge of 1,200 pixels: a ring, a wavy star and rows of
/// dots.
const RgbaImage& logo() {
  // From the outside in: paper, a ring from 520 to 560, dots on paper, the star and a disc in its
  // middle. The edge of the star runs from 170 to 350 with seven points, so the disc of radius 100
  // always lies inside it.
  auto badge = [](Point place) {
    const Point from_centre = place - Point{600, 600};
    const double radius = length(from_centre), angle = std::atan2(from_centre.y, from_centre.x);
    if (radius > 520) return radius < 560 ? Rgb{20, 50, 90} : paper_white;
    if (radius < 260 + 90 * std::sin(7 * angle)) return radius < 100 ? Rgb{245, 166, 35} : Rgb{192, 57, 43};
    return std::sin(place.x / 25) + std::sin(place.y / 25) > 1.3 ? Rgb{46, 139, 87} : paper_white;
  };
  const char* file = std::getenv("PURNEL_BENCH_LOGO");
  static const RgbaImage picture = file ? load_image(read_file(file)) : painted_picture(1200, 1200, badge, 3);
  return picture;
}

void trace(benchmark::State& state) {
  TraceOptions options;
  options.fidelity = 50;
  options.speck_area = 2250;  // a square millimetre of a design 80 mm wide
  const RgbaImage& picture = logo();
  for (auto _ : state) benchmark::DoNotOptimize(trace_flat_logo(picture, options, 60'000));
}
// Counts the processor time of all threads, but lets the elapsed time decide the number of rounds.
BENCHMARK(trace)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void design(benchmark::State& state) {
  const RgbaImage& picture = logo();
  for (auto _ : state) benchmark::DoNotOptimize(trace_to_svg(picture, {}));
}
BENCHMARK(design)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace
}  // namespace purnel

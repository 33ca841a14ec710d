/*
 * Times colour tracing on two pictures: a large one like a photo, which is cleaned, labelled,
 * traced and taken all the way to SVG, and a smaller one like a logo, on which single options are
 * compared with the defaults. Both pictures are made or loaded on first use and then kept in
 * function-local statics. The benchmarks ask for their picture before the loop starts, so making
 * it does not count as tracing time.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdlib>

#include "../tests/support/painted_picture.h"
#include "base/files/files.h"
#include "image/load_image.h"
#include "import/trace.h"
#include "tracer/labels/label_picture.h"
#include "tracer/trace_image.h"

namespace purnel {
namespace {

/// The picture that PURNEL_BENCH_PHOTO names, or 12 megapixels of soft waves with grain and faint blocks.
const RgbaImage& photo() {
  // A channel swings between 10 and 230 and grain adds 0 to 9, so the sum stays below 255 and is
  // not clipped.
  auto waves = [](Point place) {
    const auto x = static_cast<std::uint32_t>(place.x), y = static_cast<std::uint32_t>(place.y);
    // Unsigned overflow wraps here by design, and the shift keeps the top two bits, so the result
    // is 0 to 3 and the same in every run.
    auto scatter = [](std::uint32_t a, std::uint32_t b) {
      return ((a * 7919 ^ b * 104'729) * 2'654'435'761U) >> 30;
    };
    // Integer division gives all pixels of an 8 by 8 block the same second term, which makes the
    // faint blocks: 0, 2, 4 or 6 on top of the grain of single pixels.
    const double grain = scatter(x, y) + 2.0 * scatter(x / 8, y / 8);
    auto wave = [&](double across, double down) {
      return 120 + 110 * std::sin(x / across) * std::cos(y / down) + grain;
    };
    return rounded_rgb({wave(310, 470), wave(530, 290), wave(190, 710)});
  };
  const char* file = std::getenv("PURNEL_BENCH_PHOTO");
  // Filled on the first call only, so a later change of the environment variable has no effect.
  static const RgbaImage picture = file ? load_image(read_file(file)) : painted_picture(4000, 3000, waves, 1);
  return picture;
}

/// As for a design 80 mm wide.
TraceOptions options_for(const RgbaImage& picture, std::int64_t method) {
  TraceOptions options;
  options.palette_method = static_cast<PaletteMethod>(method);
  options.colour_count = 9;
  // One square millimetre in pixels: a picture 4,000 pixels wide gives 16,000,000 / 6,400 = 2,500.
  options.speck_area = picture.width * picture.width / (80 * 80);
  return options;
}

// Tracing may use several threads, so the processor time is summed over the whole process, while
// the clock on the wall decides how many rounds are run.
void in_real_time(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}

void clean(benchmark::State& state) {
  const RgbaImage& picture = photo();
  // A new CleanPicture each round, so that nothing kept from the last one shortens the work. The
  // address of the census is enough to keep the compiler from dropping it.
  for (auto _ : state) benchmark::DoNotOptimize(&CleanPicture(picture, {}).census());
}
BENCHMARK(clean)->Apply(in_real_time);

void label(benchmark::State& state) {
  const TraceOptions options = options_for(photo(), state.range(0));
  CleanPicture picture(photo(), options);
  // Asked for once before the loop, so that the timed rounds hold the labelling and not a first
  // census.
  picture.census();
  for (auto _ : state) benchmark::DoNotOptimize(label_picture(picture, options, [] {}));
}
// The arguments are cast to PaletteMethod in options_for, so reordering that enum changes what is
// measured here.
BENCHMARK(label)->ArgName("method")->Arg(0)->Arg(2)->Apply(in_real_time);

void trace(benchmark::State& state) {
  const TraceOptions options = options_for(photo(), state.range(0));
  for (auto _ : state) benchmark::DoNotOptimize(trace_image(photo(), options, 1'000'000));
}
BENCHMARK(trace)->ArgName("method")->Arg(0)->Arg(2)->Apply(in_real_time);

/// Every attempt that a picture gets, and the drawing that comes of it.
void design(benchmark::State& state) {
  const RgbaImage& picture = photo();
  for (auto _ : state) benchmark::DoNotOptimize(trace_to_svg(picture, {}));
}
BENCHMARK(design)->Apply(in_real_time);

/// The picture that PURNEL_BENCH_LOGO names, or 1,200 pixels: a shaded ball among flat dots.
const RgbaImage& logo() {
  auto ball = [](Point place) {
    // The shade grows along the diagonal: at the centre it is 120, which gives the colour 190,
    // 110, 40.
    const double shade = (place.x + place.y) / 10;
    if (distance(place, {600, 600}) < 400) return rounded_rgb({250 - shade / 2, 230 - shade, 40});
    // The two sines add up to more than 1.3 only near their common peaks, so the dots stand about
    // 157 pixels apart (25 times 2 pi).
    return std::sin(place.x / 25) + std::sin(place.y / 25) > 1.3 ? Rgb{46, 139, 87} : paper_white;
  };
  const char* file = std::getenv("PURNEL_BENCH_LOGO");
  static const RgbaImage picture = file ? load_image(read_file(file)) : painted_picture(1200, 1200, ball, 2);
  return picture;
}

/// No option shall take more than three times as long as `plain`.
void option(benchmark::State& state, TraceOptions options) {
  // Only the speck area is taken over, 225 for a picture 1,200 pixels wide; the other fields stay
  // as the capture set them.
  options.speck_area = options_for(logo(), 0).speck_area;
  for (auto _ : state) benchmark::DoNotOptimize(trace_image(logo(), options, 60'000));
}
// The yardstick for the captures below, each of which changes a single field of the default
// options.
BENCHMARK_CAPTURE(option, plain, TraceOptions{})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, gradients, TraceOptions{.gradients = true})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, stacked, TraceOptions{.stacked = true})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, primitives, TraceOptions{.primitive_shapes = true})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, centre_lines, TraceOptions{.centre_lines = true})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, containers, TraceOptions{.find_containers = true})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, grayscale, TraceOptions{.mode = TraceMode::Grayscale})->Apply(in_real_time);
BENCHMARK_CAPTURE(option, black_and_white, TraceOptions{.mode = TraceMode::BlackAndWhite})
    ->Apply(in_real_time);
BENCHMARK_CAPTURE(option, detailed, TraceOptions{.palette_method = PaletteMethod::Detailed})
    ->Apply(in_real_time);

}  // namespace
}  // namespace purnel

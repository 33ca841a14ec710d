#include <benchmark/benchmark.h>

#include "document/document.h"

namespace purnel {
namespace {

std::string drawing_with(int lines, const std::string& words) {
  std::string svg = "<svg width='200mm' height='200mm' viewBox='0 0 200 200' font-family='Liberation Sans'>";
  for (int i = 0; i < lines; ++i)
    svg += "<text font-size='12' y='" + std::to_string(4 * i) + "'>" + words + "</text>";
  return svg + "</svg>";
}

void load(benchmark::State& state, const std::string& svg) {
  for (auto _ : state) benchmark::DoNotOptimize(document_from_svg(svg, "text"));
}

// Fonts are gathered once in a run, so this one has to come first and can't be repeated.
BENCHMARK_CAPTURE(load, first_word_of_a_run, drawing_with(1, "Emily"))
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(load, one_word, drawing_with(1, "Emily"))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(load, fifty_lines, drawing_with(50, "Happy birthday, Emily"))
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

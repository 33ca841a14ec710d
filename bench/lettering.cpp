#include <benchmark/benchmark.h>

#include "document/document.h"

namespace purnel {
namespace {

/// As they come back from a drawing program: all but their ids is lost. Each is turned a little further.
void load_letterings(benchmark::State& state) {
  std::string svg = "<svg width='200mm' height='200mm' viewBox='0 0 200 200'>";
  for (int i = 0; i < state.range(0); ++i) {
    svg += "<text transform='rotate(" + std::to_string(i) + ")' id='Name" + std::to_string(i) +
           "_type=font%3DLiberation%20Sans_txt=Happy%20birthday%2C%20Emily'>Emily</text>";
  }
  svg += "</svg>";
  for (auto _ : state) benchmark::DoNotOptimize(document_from_svg(svg, "lettering"));
}

BENCHMARK(load_letterings)->Arg(1)->Arg(50)->Arg(200)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

#include <benchmark/benchmark.h>

#include <cmath>

#include "../tests/tracer/outlines/painted_layers.h"
#include "base/parallel.h"
#include "tracer/outlines/layer_contours.h"
#include "tracer/outlines/subpixel_edges.h"

namespace purnel {
namespace {

/// 1,200 pixels square: a wavy badge with rows of rings and bars on it, about as much edge as a logo with two
/// lines of lettering has.
const PaintedLayers& logo() {
  static const PaintedLayers layers(
      1200, 1200,
      [](Point at) -> Label {
        Point from_middle = at - Point{600, 600};
        if (length(from_middle) > 540 + 30 * std::sin(12 * std::atan2(from_middle.y, from_middle.x)))
          return 0;
        if (!lies_in(at, {200, 400}, {1000, 800})) return at.y < 600 ? 2 : 3;
        Point in_cell = {std::fmod(at.x, 100) - 50, std::fmod(at.y, 100) - 50};
        return std::abs(length(in_cell) - 30) < 8 || std::abs(in_cell.x + 0.3 * in_cell.y) < 6;
      },
      3);
  return layers;
}

/// On one core: the contours of all layers, then also their edges, then all the way to the curves.
template <class Stage>
void run_on_layers(benchmark::State& state, Stage stage) {
  const PaintedLayers& layers = logo();
  ThreadLimit one_core(1);
  for (auto _ : state) {
    layers.context.anchors = 0;
    for (std::size_t layer = 0; layer < layers.quantised.palette.size(); ++layer) stage(layers, layer);
  }
}

void contours(benchmark::State& state) {
  run_on_layers(state, [](const PaintedLayers& layers, std::size_t layer) {
    benchmark::DoNotOptimize(contours_of_layer(layers.context, {layer, layer}));
  });
}
BENCHMARK(contours)->Unit(benchmark::kMillisecond);

void edges(benchmark::State& state) {
  run_on_layers(state, [](const PaintedLayers& layers, std::size_t layer) {
    for (const PixelContour& contour : contours_of_layer(layers.context, {layer, layer})) {
      benchmark::DoNotOptimize(subpixel_edges(layers.context, contour.outer));
      for (const PixelRing& hole : contour.holes)
        benchmark::DoNotOptimize(subpixel_edges(layers.context, hole));
    }
  });
}
BENCHMARK(edges)->Unit(benchmark::kMillisecond);

void shapes(benchmark::State& state) {
  run_on_layers(state, [](const PaintedLayers& layers, std::size_t layer) {
    benchmark::DoNotOptimize(layers.trace(layer));
  });
}
BENCHMARK(shapes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel

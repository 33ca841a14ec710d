#include "tracer/flat_logo/regions/coverage.h"

#include <algorithm>
#include <array>
#include <utility>

#include "image/flood.h"

namespace purnel {

namespace {

// Shares of a cell.
constexpr float solid = 0.9F;
constexpr float mostly = 0.5F;
constexpr float see_through = 0.2F;
constexpr float a_trace = 0.02F;

void merge_white(UnmixResult& unmixed, std::size_t white, std::size_t into) {
  std::vector<CellPlane>& planes = unmixed.weights;
  for (std::size_t cell = 0; cell < planes[white].size(); ++cell) planes[into][cell] += planes[white][cell];
  planes.erase(planes.begin() + static_cast<std::ptrdiff_t>(white));
  for (auto& [cell, weights] : unmixed.reassigned) {
    weights[into] += weights[white];
    weights.erase(weights.begin() + static_cast<std::ptrdiff_t>(white));
  }
}

struct Strongest {
  std::uint8_t layer = 0;
  float weight = 0;

  void offer(std::size_t other_layer, float other_weight) {
    if (other_weight >= weight) *this = {static_cast<std::uint8_t>(other_layer), other_weight};
  }
};

std::vector<std::uint8_t> strongest_layers(const std::vector<CellPlane>& planes, PixelGrid grid) {
  std::vector<std::uint8_t> layer_map(grid.width * grid.height);
  for_each_pixel(grid, [&](std::size_t cell) {
    Strongest strongest;
    for (std::size_t layer = 0; layer < planes.size(); ++layer) strongest.offer(layer, planes[layer][cell]);
    layer_map[cell] = strongest.layer;
  });
  return layer_map;
}

/// Few blended cells for the length of its edges. Cells count as they were first read: one that has a pure
/// colour is no sign of anti-aliasing, whatever its surroundings made of it.
bool is_hard_edged(const UnmixResult& unmixed, std::vector<std::uint8_t> layer_map, PixelGrid grid) {
  std::size_t soft = 0, on_boundary = 0;
  auto reassigned = unmixed.reassigned.begin();
  for (std::size_t cell = 0; cell < layer_map.size(); ++cell) {
    Strongest strongest;
    if (reassigned != unmixed.reassigned.end() && reassigned->cell == cell) {
      const std::vector<float>& weights = (reassigned++)->weights;
      for (std::size_t layer = 0; layer < weights.size(); ++layer) strongest.offer(layer, weights[layer]);
      layer_map[cell] = strongest.layer;
    } else {
      strongest.weight = unmixed.weights[layer_map[cell]][cell];
    }
    soft += strongest.weight < solid;
  }
  for (std::size_t y = 0, cell = 0; y < grid.height; ++y) {
    for (std::size_t x = 0; x < grid.width; ++x, ++cell) {
      on_boundary += (x + 1 < grid.width && layer_map[cell] != layer_map[cell + 1]) ||
                     (y + 1 < grid.height && layer_map[cell] != layer_map[cell + grid.width]);
    }
  }
  return 4 * soft < on_boundary;
}

/// A Gaussian of 0.8 cells at place `at` of a line; beyond its ends the line goes on as it ended.
float blurred(const float* line, std::size_t stride, std::size_t length, std::size_t at) {
  constexpr std::array taps = {0.00088382630693505, 0.04393693362340742, 0.45783336177161427, 1.0,
                               0.45783336177161427, 0.04393693362340742, 0.00088382630693505};
  constexpr double total = 2.0053082434039133;
  constexpr std::size_t reach = taps.size() / 2;
  double sum = 0;
  for (std::size_t tap = 0; tap < taps.size(); ++tap) {
    sum += taps[tap] * line[(std::clamp(at + tap, reach, length - 1 + reach) - reach) * stride];
  }
  return static_cast<float>(sum / total);
}

void blur(CellPlane& plane, PixelGrid grid) {
  const std::size_t width = grid.width, height = grid.height;
  CellPlane across(plane.size());
  parallel_for(height, [&](std::size_t y) {
    for (std::size_t x = 0; x < width; ++x) across[y * width + x] = blurred(&plane[y * width], 1, width, x);
  });
  parallel_for(height, [&](std::size_t y) {
    for (std::size_t x = 0; x < width; ++x) plane[y * width + x] = blurred(&across[x], width, height, y);
  });
}

/// The see-through cells from which no way over others leads to the picture's border, or to white paint: as
/// background they would become one region with it, and a white "O" a disc.
PixelMask enclosed_cells(const CellPlane& transparent, const CellPlane& white, PixelGrid grid) {
  PixelMask enclosed(transparent.size());
  std::ranges::transform(transparent, enclosed.begin(), [](float weight) { return weight > see_through; });
  auto open = [&](std::size_t seed) {
    flood(
        grid, seed, [&](std::size_t cell) { return enclosed[cell] != 0; },
        [&](std::size_t cell) { enclosed[cell] = 0; });
  };
  for (const PixelBox& side : grid.sides()) grid.for_each_in(side, open);
  for (std::size_t cell = 0; cell < enclosed.size(); ++cell) {
    if (!enclosed[cell]) continue;
    grid.for_each_neighbour(cell, [&](std::size_t beside) {
      if (white[beside] > mostly) open(cell);
    });
  }
  return enclosed;
}

/// Returns whether there was any.
bool enclosed_to_background(CellPlane& transparent, CellPlane& background, PixelGrid grid) {
  const PixelMask enclosed = enclosed_cells(transparent, background, grid);
  bool found = false;
  for (std::size_t cell = 0; cell < enclosed.size(); ++cell) {
    if (!enclosed[cell]) continue;
    found = true;
    grid.for_each_in(grid.window(cell, 1), [&](std::size_t near) {
      if (transparent[near] > a_trace) background[near] += std::exchange(transparent[near], 0.0F);
    });
  }
  return found;
}

}  // namespace

LogoCoverage clean_logo_coverage(UnmixResult unmixed, PixelGrid grid, const LogoLayers& layers) {
  if (layers.white_goes_to) merge_white(unmixed, layers.colours, *layers.white_goes_to);
  std::vector<CellPlane>& planes = unmixed.weights;
  std::vector<std::uint8_t> layer_map = strongest_layers(planes, grid);

  const bool hard_edged = is_hard_edged(unmixed, layer_map, grid);
  if (hard_edged) {
    for (CellPlane& plane : planes) blur(plane, grid);
  }
  const bool had_enclosed = layers.has_background && enclosed_to_background(planes[layers.transparent()],
                                                                            planes[layers.colours], grid);
  if (hard_edged || had_enclosed) layer_map = strongest_layers(planes, grid);
  return {grid, layers, std::move(planes), std::move(layer_map), hard_edged};
}

}  // namespace purnel

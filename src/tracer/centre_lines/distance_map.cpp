#include "tracer/centre_lines/distance_map.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/huge_pages.h"
#include "base/numbers.h"

namespace purnel {
namespace {

constexpr float out_of_reach = std::numeric_limits<float>::infinity();

/// Not squared: the way up or down to the nearest 0 of the same column.
DistanceMap distances_in_columns(std::span<const std::uint8_t> cells, std::size_t columns) {
  DistanceMap ways = zeroed_pixels<float>(cells.size());
  for (std::size_t cell = 0; cell < columns; ++cell) ways[cell] = cells[cell] ? out_of_reach : 0;
  for (std::size_t cell = columns; cell < cells.size(); ++cell) {
    const float from_above = ways[cell - columns] + 1;
    ways[cell] = cells[cell] ? from_above : 0;
  }
  for (std::size_t row = cells.size() / columns - 1; row-- > 0;) {
    float* here = &ways[row * columns];
    for (std::size_t x = 0; x < columns; ++x) here[x] = std::min(here[x], here[x + columns] + 1);
  }
  return ways;
}

/// The squared distance from each place of a row to the nearest 0 in one column.
struct Parabola {
  double column = 0;
  double height = 0;
  double lowest_from = 0;  // from where on it lies below those before it

  double at(double x) const { return (x - column) * (x - column) + height; }
};

void add_to_envelope(std::vector<Parabola>& envelope, Parabola next) {
  for (; !envelope.empty(); envelope.pop_back()) {
    const Parabola& last = envelope.back();
    next.lowest_from = (next.at(0) - last.at(0)) / (2 * (next.column - last.column));
    if (next.lowest_from > last.lowest_from) break;
  }
  if (envelope.empty()) next.lowest_from = 0;
  envelope.push_back(next);
}

/// Felzenszwalb and Huttenlocher's lower envelope, of those columns only that can be the nearest to some
/// cell.
void distance_transform_1d(std::span<float> row, float reach, std::vector<Parabola>& envelope) {
  envelope.clear();
  for (std::size_t x = 0; x < row.size(); ++x) {
    const double way = row[x];
    if (way > reach) continue;
    const bool is_amid_zeros = way == 0 && x > 0 && x + 1 < row.size() && row[x - 1] == 0 && row[x + 1] == 0;
    if (!is_amid_zeros) add_to_envelope(envelope, {static_cast<double>(x), way * way});
  }
  for (float& way : row) way *= way;
  for (std::size_t i = 0; i < envelope.size(); ++i) {
    const Parabola& lowest = envelope[i];
    const double from = std::max(lowest.lowest_from, lowest.column - reach);
    const double to = std::min<double>(i + 1 < envelope.size() ? envelope[i + 1].lowest_from : out_of_reach,
                                       lowest.column + reach);
    const std::size_t end = std::min(to_count<std::size_t>(to + 1), row.size());
    for (auto x = to_count<std::size_t>(from); x < end; ++x) {
      row[x] = std::min(row[x], static_cast<float>(lowest.at(static_cast<double>(x))));
    }
  }
}

}  // namespace

DistanceMap distance_transform_2d(std::span<const std::uint8_t> cells, std::size_t columns, double reach) {
  DistanceMap distances = distances_in_columns(cells, columns);
  const auto whole_reach = static_cast<float>(std::fmin(std::ceil(reach), static_cast<double>(cells.size())));
  std::vector<Parabola> envelope;
  for (std::size_t first = 0; first < distances.size(); first += columns) {
    distance_transform_1d(std::span(distances).subspan(first, columns), whole_reach, envelope);
  }
  return distances;
}

float inside_distance_at(const BoxMask& mask, std::size_t cell) {
  auto is_edge = [&](std::size_t x, std::size_t y) {
    const std::size_t below = cell + y * mask.columns, above = cell - y * mask.columns;
    return !mask.cells[below + x] || !mask.cells[below - x] || !mask.cells[above + x] ||
           !mask.cells[above - x];
  };
  // Square by square around the cell. The border ends that before it leaves the mask.
  std::size_t nearest = mask.cells.size();
  for (std::size_t out = 1; out * out < nearest; ++out)
    for (std::size_t aside = 0; aside <= out; ++aside)
      if (is_edge(out, aside) || is_edge(aside, out)) nearest = std::min(nearest, out * out + aside * aside);
  return static_cast<float>(nearest);
}

}  // namespace purnel

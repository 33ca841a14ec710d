#include "design/travel/nearby/clustered_count.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr double widest_gap = 6;  // within a bundle

/// A bundle counts as two threads and one more for each such part of its width, if it has so many.
constexpr double per_crossing = 2;

}  // namespace

std::size_t count_clustered_positions(std::vector<double> positions) {
  std::sort(positions.begin(), positions.end(), total_less);
  double total = 0;
  for (std::size_t first = 0; first < positions.size();) {
    std::size_t end = first + 1;
    while (end < positions.size() && positions[end] - positions[end - 1] <= widest_gap) ++end;
    double width = positions[end - 1] - positions[first];
    total += std::fmin(static_cast<double>(end - first), 2 + width / per_crossing);
    first = end;
  }
  return to_count<std::size_t>(std::floor(total + 0.5));
}

}  // namespace purnel

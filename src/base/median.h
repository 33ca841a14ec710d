#pragma once

#include <algorithm>
#include <vector>

#include "base/numbers.h"

namespace purnel {

/// The middle one by size; of two in the middle the larger, so it is always one of the values. There is at
/// least one.
inline double upper_median(std::vector<double> values) {
  auto middle = values.begin() + std::ssize(values) / 2;
  std::ranges::nth_element(values, middle, total_less);
  return *middle;
}

}  // namespace purnel

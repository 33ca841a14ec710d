#pragma once

#include <cstddef>
#include <vector>

#include "base/budget.h"

// How does a row of places or widths lose its jitter? Each pass draws every value halfway to the mean of its
// neighbours. (The tracer smooths by a Gaussian, because it needs any width and not only whole passes.)

namespace purnel {

/// Both ends stay.
template <class Value>
void smooth_between_ends(std::vector<Value>& values, int passes) {
  if (values.size() < 3) return;
  spend(static_cast<double>(values.size()) * passes / 4);
  for (int pass = 0; pass < passes; ++pass) {
    Value before = values.front();
    for (std::size_t i = 1; i + 1 < values.size(); ++i) {
      Value here = values[i];
      values[i] = (2.0 * here + before + values[i + 1]) / 4.0;
      before = here;
    }
  }
}

/// The last value and the first are neighbours.
template <class Value>
void smooth_all_round(std::vector<Value>& values, int passes) {
  if (values.empty()) return;
  for (int pass = 0; pass < passes; ++pass) {
    Value first = values.front(), last = values.back();
    values.insert(values.begin(), last);
    values.push_back(first);
    smooth_between_ends(values, 1);
    values.pop_back();
    values.erase(values.begin());
  }
}

}  // namespace purnel

#pragma once

#include <cstddef>
#include <vector>

#include "base/budget.h"

namespace purnel {

/// Every pass draws each value halfway to the mean of its neighbours. Both ends stay.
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

}  // namespace purnel

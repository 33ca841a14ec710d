#pragma once

#include <cstdint>

#include "base/budget.h"

namespace purnel {

/// The work that cutting one shape may take, counted in steps that each look at about one point.
///
/// The limits of the search bound how many pieces it visits, but not what one visit costs, and that grows
/// with the square of a piece's points. So whoever is about to do much work asks here first. Once the answer
/// has been no, it stays no: the search then makes do with what it has found out so far. What is allowed
/// comes out of the budget, which bounds the sum over many shapes.
class Effort {
 public:
  bool allows(std::uint64_t steps) {
    left_ = steps < left_ ? left_ - steps : 0;
    if (left_ > 0) spend(static_cast<double>(steps) / 3);
    return left_ > 0;
  }

 private:
  std::uint64_t left_ = 100'000'000;  // about a third of a second
};

}  // namespace purnel

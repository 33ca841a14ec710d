#pragma once

// Some cells on an edge can be read in several ways: a grey one between black and white is a blend of the
// two, although grey is a colour of the logo too. Which reading has its colours nearest by?

#include <vector>

#include "tracer/flat_logo/unmixing/first_reading.h"
#include "tracer/flat_logo/unmixing/shades.h"

namespace purnel {

struct Rereading {
  CellIndex cell = 0;
  Blend blend;
};

/// The cells for which an alternative has better support than their best fit, in their order.
std::vector<Rereading> second_reading(const FirstReading& reading, const Shades& shades);

}  // namespace purnel

#pragma once

#include "geom/point.h"

namespace purnel {

/// A rectangle from its corner with the smallest coordinates, along x first.
inline Ring rectangle(double x, double y, double width, double height) {
  return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

}  // namespace purnel

#pragma once

#include <vector>

#include "geom/point.h"
#include "tracer/pixels/colour.h"

namespace purnel {

/// A colour that changes along one axis of the picture.
struct LinearGradient {
  struct Stop {
    double position = 0;  ///< 0 at the gradient's start, 1 at its end.
    Rgb colour;
    friend bool operator==(const Stop&, const Stop&) = default;
  };

  std::vector<Stop> stops;  ///< By rising position.
  Point start;
  Point end;
  friend bool operator==(const LinearGradient&, const LinearGradient&) = default;
};

/// Not rounded. The colours at the two ends go on beyond them; a gradient without stops is black.
RealRgb gradient_colour_at(const LinearGradient& gradient, Point place);

}  // namespace purnel

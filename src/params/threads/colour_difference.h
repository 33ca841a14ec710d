#pragma once

#include "params/colour.h"

namespace purnel {

/// A colour as the eye tells it from others: CIE L*a*b* under D65, L from 0 to 100.
struct Lab {
  double l = 0;
  double a = 0;
  double b = 0;
  friend bool operator==(const Lab&, const Lab&) = default;
};

/// How much light, from 0 to 1, an sRGB level from 0 to 255 stands for.
double linear_light(double level);

Lab srgb_to_lab(Rgb colour);

/// The CIEDE2000 difference: 0 for one colour, about 1 where an eye begins to see two.
double ciede2000(const Lab& reference, const Lab& candidate);

/// In levels, as a picture mixes colours.
double rgb_distance(Rgb a, Rgb b);

}  // namespace purnel

#pragma once

// How different do two colours look? Equal distances in Oklab are about equal to the eye.

#include <cmath>
#include <cstddef>
#include <span>
#include <vector>

#include "tracer/pixels/colour.h"

namespace purnel {

/// The published space times 100: lightness runs from 0 for black to 100 for white.
struct Oklab {
  double l = 0;
  double a = 0;
  double b = 0;

  friend Oklab operator-(Oklab x, Oklab y) { return {x.l - y.l, x.a - y.a, x.b - y.b}; }
  friend Oklab operator*(Oklab x, double factor) { return {x.l * factor, x.a * factor, x.b * factor}; }
};

inline double dot(Oklab x, Oklab y) {
  return x.l * y.l + x.a * y.a + x.b * y.b;
}
inline double squared_distance(Oklab x, Oklab y) {
  return dot(x - y, x - y);
}
inline double distance(Oklab x, Oklab y) {
  return std::sqrt(squared_distance(x, y));
}

/// Channels outside 0 to 255 count as the nearer end.
Oklab srgb_to_oklab(RealRgb colour);
Oklab srgb_to_oklab(Rgb colour);
std::vector<Oklab> srgb_to_oklab(std::span<const RealRgb> colours);
std::vector<Oklab> srgb_to_oklab(std::span<const Rgb> colours);

/// The index of the colour nearest to `target`: the first of equally near ones, 0 for an empty list.
std::size_t nearest_oklab(std::span<const Oklab> colours, Oklab target);

/// The same, with differences of hue and saturation counting three times: a dark red goes to red, not to
/// grey.
std::size_t nearest_oklab_weighted(std::span<const Oklab> colours, Oklab target);

}  // namespace purnel

/*
 * Converts sRGB colours to Oklab by way of linear light and searches lists of Oklab colours for
 * the nearest. The list conversions go through the single ones, and both searches share one loop
 * that differs only in its measure of distance.
 */
#include "tracer/pixels/oklab.h"

#include <algorithm>
#include <array>
#include <limits>

#include "params/threads/colour_difference.h"

namespace purnel {
namespace {

Oklab linear_to_oklab(double r, double g, double b) {
  // What the eye's cones for long, middle and short waves make of the light.
  double l = std::cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  double m = std::cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  double s = std::cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  // Each row of weights above adds up to about 1, so equal r, g and b give equal l, m and s. Here
  // the second and third rows add up to about 0, which leaves greys with a and b near 0.
  return Oklab{0.2104542553 * l + 0.7936177850 * m - 0.0040720468 * s,
               1.9779984951 * l - 2.4285922050 * m + 0.4505937099 * s,
               0.0259040371 * l + 0.7827717662 * m - 0.8086757660 * s} *
         100;
}

template <class Colour>
std::vector<Oklab> all_to_oklab(std::span<const Colour> colours) {
  std::vector<Oklab> converted;
  converted.reserve(colours.size());
  for (Colour colour : colours) converted.push_back(srgb_to_oklab(colour));
  return converted;
}

template <class Distance>
std::size_t nearest_by(std::span<const Oklab> colours, Distance distance_to) {
  std::size_t nearest = 0;
  double least = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < colours.size(); ++i) {
    double apart = distance_to(colours[i]);
    // The strict comparison keeps the first of equally near colours.
    if (apart < least) {
      least = apart;
      nearest = i;
    }
  }
  return nearest;
}

}  // namespace

Oklab srgb_to_oklab(RealRgb colour) {
  return linear_to_oklab(linear_light(colour.r), linear_light(colour.g), linear_light(colour.b));
}

Oklab srgb_to_oklab(Rgb colour) {
  // Filled once, on the first call; 256 entries cover each value a byte can have.
  static const std::array<double, 256> light = [] {
    std::array<double, 256> table{};
    for (int level = 0; level < 256; ++level) table[level] = linear_light(level);
    return table;
  }();
  return linear_to_oklab(light[colour.r], light[colour.g], light[colour.b]);
}

std::vector<Oklab> srgb_to_oklab(std::span<const RealRgb> colours) {
  return all_to_oklab(colours);
}

std::vector<Oklab> srgb_to_oklab(std::span<const Rgb> colours) {
  return all_to_oklab(colours);
}

std::size_t nearest_oklab(std::span<const Oklab> colours, Oklab target) {
  return nearest_by(colours, [&](Oklab colour) { return squared_distance(colour, target); });
}

std::size_t nearest_oklab_weighted(std::span<const Oklab> colours, Oklab target) {
  return nearest_by(colours, [&](Oklab colour) {
    Oklab off = colour - target;
    // The 9 is 3 squared, as these are squared distances: 2 off in a weighs 36, as much as 6 off
    // in l.
    return off.l * off.l + 9 * off.a * off.a + 9 * off.b * off.b;
  });
}

}  // namespace purnel

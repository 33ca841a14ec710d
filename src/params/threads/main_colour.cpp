/*
 * Picks the given colour with the least total distance to all the others, plus a charge for
 * dullness. Equal colours are first counted together, then each distinct one is scored against
 * every other, so the work grows with the square of their number.
 */
#include "params/threads/main_colour.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "base/budget.h"
#include "params/threads/colour_difference.h"

namespace purnel {

namespace {

/// From here on one colour is as unlike another as the next.
constexpr double unlike = 50;

/// What it counts to be duller than the whole.
constexpr double weight_of_mud = 0.1;

struct Shade {
  Rgb colour;
  Lab lab;
  double places = 0;
  double chroma() const { return std::hypot(lab.a, lab.b); }
};

}  // namespace

Rgb main_colour(std::span<const Rgb> colours) {
  // Sorted, so neither the rounding of sums nor the winner of a tie depends on the input's order.
  std::map<Rgb, double> places;
  for (Rgb colour : colours) ++places[colour];
  spend(static_cast<double>(10 * colours.size() + 20 * places.size() + places.size() * places.size() / 4));
  std::vector<Shade> shades;
  double chroma = 0;
  for (const auto& [colour, count] : places) {
    shades.push_back({colour, srgb_to_lab(colour), count});
    chroma += shades.back().chroma() * count / static_cast<double>(colours.size());
  }
  auto faults = [&](const Shade& shade) {
    // With a mean chroma of 60, a shade of 40 pays 0.1 * 20 = 2 per place.
    double sum = weight_of_mud * std::max(chroma - shade.chroma(), 0.0) * static_cast<double>(colours.size());
    for (const Shade& other : shades) {
      double l = shade.lab.l - other.lab.l, a = shade.lab.a - other.lab.a, b = shade.lab.b - other.lab.b;
      sum += std::min(std::sqrt(l * l + a * a + b * b), unlike) * other.places;
    }
    return sum;
  };
  return std::ranges::min_element(shades, {}, faults)->colour;
}

}  // namespace purnel

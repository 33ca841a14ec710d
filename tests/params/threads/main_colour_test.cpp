/*
 * Checks which colour is chosen to stand for a list of them, such as a fade, a fade with a flat
 * part, or two flat colours. Each list is also tried backwards, since the result must not depend
 * on the order.
 */
#include "params/threads/main_colour.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace purnel {
namespace {

// Goes from one colour to the other in equal steps, both ends included. From 100 to 120 in 5
// steps, red is 100, 105, 110, 115 and 120. It needs at least two steps, or it divides by zero.
std::vector<Rgb> fading(Rgb from, Rgb to, int steps) {
  std::vector<Rgb> colours;
  for (int i = 0; i < steps; ++i) {
    auto mix = [&](int a, int b) { return static_cast<std::uint8_t>(a + (b - a) * i / (steps - 1)); };
    colours.push_back({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)});
  }
  return colours;
}

std::vector<Rgb> with(std::vector<Rgb> colours, std::size_t count, Rgb other) {
  colours.insert(colours.end(), count, other);
  return colours;
}

TEST(MainColour, IsThatOfMost) {
  constexpr Rgb black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, blue{0, 0, 255};
  const std::pair<std::vector<Rgb>, std::string> cases[] = {
      {{red}, "#ff0000"},
      {fading({100, 0, 0}, {120, 0, 0}, 5), "#6e0000"},
      {with(fading(white, {255, 204, 0}, 4), 9, {255, 204, 0}), "#ffcc00"},
      {with(std::vector<Rgb>(6, white), 4, red), "#ffffff"},
      {with(std::vector<Rgb>(5, red), 5, blue), "#0000ff"},
      {fading({254, 113, 9}, {0, 59, 255}, 9), "#4049c1"},  // orange and blue, with mauve between them
      {fading(black, white, 9), "#9f9f9f"},
  };
  // The pair is copied, so reversing the list leaves the table as it is.
  for (auto [colours, expected] : cases) {
    std::string found = hex_text(main_colour(colours));
    EXPECT_EQ(found, expected);
    std::ranges::reverse(colours);
    EXPECT_EQ(hex_text(main_colour(colours)), found) << "mirrored";
  }
}

}  // namespace
}  // namespace purnel

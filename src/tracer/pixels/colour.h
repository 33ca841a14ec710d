#pragma once

// How the tracer reckons with colours in red, green and blue, all on the scale 0 to 255.

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "params/colour.h"

namespace purnel {

/// A colour between the whole ones, such as a mean, or the difference of two colours.
struct RealRgb {
  double r = 0;
  double g = 0;
  double b = 0;

  double operator[](std::size_t channel) const { return channel == 0 ? r : channel == 1 ? g : b; }
  friend bool operator==(const RealRgb&, const RealRgb&) = default;
  friend RealRgb operator+(RealRgb x, RealRgb y) { return {x.r + y.r, x.g + y.g, x.b + y.b}; }
  friend RealRgb operator-(RealRgb x, RealRgb y) { return {x.r - y.r, x.g - y.g, x.b - y.b}; }
  friend RealRgb operator*(RealRgb x, double factor) { return {x.r * factor, x.g * factor, x.b * factor}; }
  friend RealRgb operator/(RealRgb x, double by) { return {x.r / by, x.g / by, x.b / by}; }
  RealRgb& operator+=(RealRgb other) { return *this = *this + other; }
};

inline RealRgb real_rgb(Rgb colour) {
  return {static_cast<double>(colour.r), static_cast<double>(colour.g), static_cast<double>(colour.b)};
}

/// The nearest whole colour; halves go up.
inline Rgb rounded_rgb(RealRgb colour) {
  auto level = [](double value) {
    return static_cast<std::uint8_t>(std::fmin(std::fmax(std::round(value), 0), 255));
  };
  return {level(colour.r), level(colour.g), level(colour.b)};
}

inline double dot(RealRgb x, RealRgb y) {
  return x.r * y.r + x.g * y.g + x.b * y.b;
}

inline double squared_distance(RealRgb x, RealRgb y) {
  return dot(x - y, x - y);
}

inline int squared_distance(Rgb x, Rgb y) {
  int r = x.r - y.r, g = x.g - y.g, b = x.b - y.b;
  return r * r + g * g + b * b;
}

/// The largest of the three differences between two colours.
inline double channel_distance(RealRgb x, RealRgb y) {
  return std::max({std::abs(x.r - y.r), std::abs(x.g - y.g), std::abs(x.b - y.b)});
}

inline int channel_distance(Rgb x, Rgb y) {
  return std::max({std::abs(x.r - y.r), std::abs(x.g - y.g), std::abs(x.b - y.b)});
}

/// Where `colour` falls on the line from one colour (0) to another (1); 0 when the two are the same.
inline double share_along(RealRgb colour, RealRgb from, RealRgb to) {
  double length_squared = squared_distance(to, from);
  return length_squared > 0 ? dot(colour - from, to - from) / length_squared : 0;
}

inline unsigned luma_thousandths(Rgb colour) {
  return 299u * colour.r + 587u * colour.g + 114u * colour.b;
}

inline std::uint8_t luma(Rgb colour) {
  return static_cast<std::uint8_t>((luma_thousandths(colour) + 500) / 1000);
}

inline Rgb grey_of(Rgb colour) {
  std::uint8_t level = luma(colour);
  return {level, level, level};
}

inline constexpr Rgb paper_white = {255, 255, 255};

inline bool is_near_white(Rgb colour) {
  return colour.r >= 245 && colour.g >= 245 && colour.b >= 245;
}

/// Whether a layer's colour is the one that the user named: at most 30 apart.
inline bool colours_match(Rgb x, Rgb y) {
  return squared_distance(x, y) <= 900;
}

}  // namespace purnel

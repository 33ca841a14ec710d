#pragma once

#include <algorithm>

#include "params/colour.h"

namespace purnel {

/// Close enough to grey that nobody would name a hue.
constexpr bool is_greyish(Rgb color) {
  auto [lowest, highest] = std::minmax({color.r, color.g, color.b});
  return highest - lowest < 20;
}

/// How unlike a thread is to a colour, in whole numbers: red and blue weigh by how red both are ("redmean").
/// That alone would sew a black logo in olive, so greys have rules of their own.
///
/// Only for choosing threads in machine files, where the choice has to come out as machines show it;
/// everything that a person reads uses `ciede2000`.
constexpr int thread_distance(Rgb color, Rgb thread) {
  constexpr Rgb black;
  constexpr int printed_black = 0x25;           // of #231f20 and its like, the brightest part
  constexpr int beyond_all_others = 1'000'000;  // a thread with a hue is for a grey that has no other left

  int sum = color.r + thread.r;
  int red = sum / 2 + (sum % 4 == 3 ? 1 : 0);  // halves go to the even number
  int dr = color.r - thread.r, dg = color.g - thread.g, db = color.b - thread.b;
  int distance = dr * dr * (red + 512) / 256 + 4 * dg * dg + db * db * (767 - red) / 256;
  if (!is_greyish(color)) return distance;
  if (thread == black && std::max({color.r, color.g, color.b}) <= printed_black) return std::min(distance, 1);
  return is_greyish(thread) ? distance : distance + beyond_all_others;
}

}  // namespace purnel

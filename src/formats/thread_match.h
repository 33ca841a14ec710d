#pragma once

#include "params/colour.h"

namespace purnel {

/// How far apart two colours look, in whole numbers: red and blue weigh by how red both are ("redmean").
///
/// Only for choosing threads in machine files, where the choice has to come out as machines show it;
/// everything that a person reads uses `ciede2000`.
constexpr int thread_distance(Rgb a, Rgb b) {
  int sum = a.r + b.r;
  int red = sum / 2 + (sum % 4 == 3 ? 1 : 0);  // halves go to the even number
  int dr = a.r - b.r, dg = a.g - b.g, db = a.b - b.b;
  return dr * dr * (red + 512) / 256 + 4 * dg * dg + db * db * (767 - red) / 256;
}

}  // namespace purnel

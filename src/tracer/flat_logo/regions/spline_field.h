#pragma once

// A plane of cells as a smooth surface through their values, by cubic B-splines, read on a finer grid.

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "base/large_list.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

/// What one place on the finer grid takes from four cells in a line. Beyond its ends a line is mirrored.
struct Tap {
  /// How many cell centres lie at or before the place. Taps with the same have the same cells.
  std::uint32_t interval = 0;
  std::array<std::uint32_t, 4> cells{};
  std::array<double, 4> weights{};  // none negative, together 1
};

/// `factor` taps for each of `count` cells, spread evenly over it.
std::vector<Tap> bspline_taps(std::size_t count, std::size_t factor);

/// No finer grid is stored: outlines need its values only near themselves.
class SplineField {
 public:
  SplineField(LargeList<double> values, PixelGrid grid);

  /// What the taps weigh. The surface nowhere rises above the largest of the 4 × 4 that it is made of there.
  std::span<const double> coefficients() const { return coefficients_; }

  /// The four columns of `across`, each reduced to its value in the row of `down`.
  std::array<double, 4> columns(const Tap& across, const Tap& down) const {
    std::array<double, 4> sums{};
    for (std::size_t row = 0; row < 4; ++row) {
      const double* line = &coefficients_[down.cells[row] * width_];
      for (std::size_t i = 0; i < 4; ++i) sums[i] += down.weights[row] * line[across.cells[i]];
    }
    return sums;
  }

  /// From 0 to 1: the overshoot beside a step is cut off.
  static float value_in(const std::array<double, 4>& columns, const Tap& across) {
    double sum = 0;
    for (std::size_t i = 0; i < 4; ++i) sum += across.weights[i] * columns[i];
    return static_cast<float>(std::clamp(sum, 0.0, 1.0));
  }

  float at(const Tap& across, const Tap& down) const { return value_in(columns(across, down), across); }

 private:
  LargeList<double> coefficients_;
  std::size_t width_;
};

}  // namespace purnel

#include "tracer/flat_logo/regions/spline_field.h"

#include <cmath>

#include "base/numbers.h"

namespace purnel {

namespace {

const double pole = std::sqrt(3.0) - 2;

/// After so many values the pole's powers no longer count.
constexpr std::size_t horizon = 16;

/// Lines of equal length that are filtered side by side, so that none has to wait for its own last result.
struct Lines {
  double* first = nullptr;
  std::size_t count = 0;
  std::size_t line_step = 0;
  std::size_t length = 0;
  std::size_t value_step = 0;

  double& at(std::size_t line, std::size_t place) const {
    return first[line * line_step + place * value_step];
  }
};

/// What the forward pass would have gathered on the mirrored line before its start.
double causal_start(const Lines& lines, std::size_t line) {
  const bool is_short = lines.length <= horizon;
  const std::size_t period = 2 * lines.length - 2;
  double sum = 0, power = 1;
  for (std::size_t k = 0; k < (is_short ? period : horizon); ++k, power *= pole) {
    sum += power * lines.at(line, k < lines.length ? k : period - k);
  }
  return is_short ? sum / (1 - power) : sum;
}

/// An echo that has died away so far shows in no result, and further down numbers become slow to work with.
double audible(double value) {
  return std::abs(value) < 1e-60 ? 0 : value;
}

/// Turns values into the coefficients of the spline through them (Unser, Aldroubi and Eden).
void bspline_prefilter(const Lines lines) {
  if (lines.length < 2) return;
  const double z = pole, gain = (1 - z) * (1 - 1 / z);
  const std::size_t last = lines.length - 1;
  for (std::size_t line = 0; line < lines.count; ++line) lines.at(line, 0) = gain * causal_start(lines, line);
  for (std::size_t k = 1; k <= last; ++k) {
    for (std::size_t line = 0; line < lines.count; ++line) {
      lines.at(line, k) = gain * lines.at(line, k) + z * lines.at(line, k - 1);
    }
  }
  for (std::size_t line = 0; line < lines.count; ++line) {
    lines.at(line, last) = z / (z * z - 1) * (lines.at(line, last) + z * lines.at(line, last - 1));
  }
  for (std::size_t k = last; k-- > 0;) {
    for (std::size_t line = 0; line < lines.count; ++line) {
      lines.at(line, k) = audible(z * (lines.at(line, k + 1) - lines.at(line, k)));
    }
  }
}

std::uint32_t mirrored(std::int64_t index, std::size_t count) {
  if (count < 2) return 0;
  const auto period = static_cast<std::int64_t>(2 * count - 2);
  const std::int64_t within = std::abs(index) % period;
  return static_cast<std::uint32_t>(std::min(within, period - within));
}

}  // namespace

std::vector<Tap> bspline_taps(std::size_t count, std::size_t factor) {
  std::vector<Tap> taps(count * factor);
  for (std::size_t i = 0; i < taps.size(); ++i) {
    const double place = (static_cast<double>(i) + 0.5) / static_cast<double>(factor) - 0.5;
    const auto before = to_count<std::int64_t>(std::floor(place));
    const double t = place - std::floor(place), t2 = t * t, t3 = t2 * t, rest = 1 - t;
    taps[i].interval = static_cast<std::uint32_t>(before + 1);
    taps[i].cells = {mirrored(before - 1, count), mirrored(before, count), mirrored(before + 1, count),
                     mirrored(before + 2, count)};
    taps[i].weights = {rest * rest * rest / 6, (3 * t3 - 6 * t2 + 4) / 6, (-3 * t3 + 3 * t2 + 3 * t + 1) / 6,
                       t3 / 6};
  }
  return taps;
}

SplineField::SplineField(LargeList<double> values, PixelGrid grid)
    : coefficients_(std::move(values)), width_(grid.width) {
  constexpr std::size_t rows_at_once = 8;
  for (std::size_t y = 0; y < grid.height; y += rows_at_once) {
    bspline_prefilter(
        {coefficients_.data() + y * width_, std::min(rows_at_once, grid.height - y), width_, width_, 1});
  }
  bspline_prefilter({coefficients_.data(), width_, 1, grid.height, width_});
}

}  // namespace purnel

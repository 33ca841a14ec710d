/*
 * Tests whether a picture's colours form a thin thread in RGB space. A first pass over the pixels
 * settles the greys. Otherwise a second pass gives mean and covariance, from which follow the main
 * axis and the normal of the plane that fits best. A third takes a median colour for each slice
 * along the axis, and a fourth counts the pixels near both their slice's median and the plane. All
 * passes go through `tally_colours`, so only opaque pixels have a say.
 */
#include "tracer/cleaning/colour_curve.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <vector>

#include "base/numbers.h"
#include "tracer/pixels/tally.h"

namespace purnel {
namespace {

/// A grey's channels differ by no more.
constexpr int grey_tolerance = 8;
/// In levels: how far a pixel may lie from the curve.
constexpr double curve_tolerance = 6;
/// The curve is followed in slices across the main axis, which together span twice the colour cube's
/// diagonal.
constexpr std::size_t slice_count = 112;
constexpr double slice_width = 8;
// Enough unless the two largest eigenvalues nearly tie: at a ratio of 0.9 the error shrinks to
// 0.9^64, about 0.001.
constexpr int power_steps = 64;
constexpr double no_length = 1e-9;

/// Symmetric, row by row.
using Matrix = std::array<RealRgb, 3>;

RealRgb times(const Matrix& matrix, RealRgb vector) {
  return {dot(matrix[0], vector), dot(matrix[1], vector), dot(matrix[2], vector)};
}

std::optional<RealRgb> direction_of(RealRgb vector) {
  const double length = std::sqrt(dot(vector, vector));
  return length > no_length ? std::optional(vector / length) : std::nullopt;
}

// Power iteration, normalised at each step so that lengths can't overflow. The start is a row of
// the matrix, which vanishes only if all rows do; then the result is none.
std::optional<RealRgb> dominant_eigenvector(const Matrix& matrix) {
  RealRgb longest_row = matrix[0];
  for (RealRgb row : matrix) {
    if (dot(row, row) >= dot(longest_row, longest_row)) longest_row = row;
  }
  std::optional<RealRgb> vector = direction_of(longest_row);
  for (int step = 0; vector && step < power_steps; ++step) vector = direction_of(times(matrix, *vector));
  return vector;
}

/// Across the two directions in which the colours spread most; none when they spread in one only.
std::optional<RealRgb> plane_normal(Matrix covariance, RealRgb axis) {
  const double variance = dot(axis, times(covariance, axis));
  // Takes the main axis's share out of the matrix, so that the second direction becomes the
  // dominant one.
  for (std::size_t row = 0; row < 3; ++row) covariance[row] = covariance[row] - axis * (variance * axis[row]);
  const std::optional<RealRgb> second = dominant_eigenvector(covariance);
  if (!second) return std::nullopt;
  return direction_of({axis.g * second->b - axis.b * second->g, axis.b * second->r - axis.r * second->b,
                       axis.r * second->g - axis.g * second->r});
}

/// `tally_pixels` of the opaque ones, with `count(counters, colour)`.
template <class Count>
std::vector<std::uint64_t> tally_colours(const RgbaImage& picture, std::size_t size, Count count) {
  return tally_pixels(grid_of(picture), size, [&](std::uint64_t* counters, std::size_t pixel) {
    if (is_opaque(picture, pixel)) count(counters, colour_at(picture, pixel));
  });
}

template <class Test>
bool holds_for_nearly_all(const RgbaImage& picture, Test test) {
  const auto counts =
      tally_colours(picture, 2, [&](std::uint64_t* counters, Rgb colour) { ++counters[test(colour)]; });
  // In whole numbers: of 100 pixels, 95 pass (1900 >= 1900) and 94 don't. Without opaque pixels it
  // holds, as 0 >= 0.
  return counts[true] * 20 >= (counts[true] + counts[false]) * 19;
}

struct Spread {
  RealRgb mean;
  Matrix covariance;
};

/// Needs an opaque pixel.
Spread spread_of_colours(const RgbaImage& picture) {
  // The products of any two of red, green, blue and 1.
  const auto sums = tally_colours(picture, 16, [](std::uint64_t* products, Rgb colour) {
    const std::array<std::uint64_t, 4> factors = {colour.r, colour.g, colour.b, 1};
    for (std::size_t i = 0; i < 16; ++i) products[i] += factors[i / 4] * factors[i % 4];
  });
  auto mean_products = [&](std::size_t factor) {
    auto sum = [&](std::size_t i) { return static_cast<double>(sums[i]); };
    return RealRgb{sum(4 * factor), sum(4 * factor + 1), sum(4 * factor + 2)} / sum(15);
  };
  // Factor 3 is the constant 1, so its products are the plain channel sums, and `sum(15)` is the
  // number of pixels.
  Spread spread{mean_products(3), {}};
  for (std::size_t row = 0; row < 3; ++row) {
    spread.covariance[row] = mean_products(row) - spread.mean * spread.mean[row];
  }
  return spread;
}

// The lowest level at which the running count reaches half, rounded up: the third of five values.
// An empty histogram gives 0, since the loop never starts.
double median_level(const std::uint64_t* histogram) {
  const std::uint64_t half = (std::accumulate(histogram, histogram + 256, std::uint64_t{0}) + 1) / 2;
  int level = 0;
  for (std::uint64_t count = histogram[0]; count < half;) count += histogram[++level];
  return level;
}

// `slice_of` must stay below `slice_count`, as it indexes the histograms unchecked. Empty slices
// get black, which does no harm: the last pass looks up only slices that hold a pixel.
template <class SliceOf>
std::vector<RealRgb> slice_medians(const RgbaImage& picture, SliceOf slice_of) {
  const auto histograms = tally_colours(picture, slice_count * 3 * 256, [&](std::uint64_t* all, Rgb colour) {
    std::uint64_t* slice = all + slice_of(real_rgb(colour)) * 3 * 256;
    ++slice[colour.r];
    ++slice[256 + colour.g];
    ++slice[512 + colour.b];
  });
  std::vector<RealRgb> medians;
  for (std::size_t slice = 0; slice < slice_count; ++slice) {
    const std::uint64_t* red = &histograms[slice * 3 * 256];
    medians.push_back({median_level(red), median_level(red + 256), median_level(red + 512)});
  }
  return medians;
}

bool is_grey(Rgb colour) {
  return std::max({colour.r, colour.g, colour.b}) - std::min({colour.r, colour.g, colour.b}) <=
         grey_tolerance;
}

}  // namespace

bool colours_on_a_curve(const RgbaImage& picture) {
  if (holds_for_nearly_all(picture, is_grey)) return true;
  const Spread spread = spread_of_colours(picture);
  const std::optional<RealRgb> axis = dominant_eigenvector(spread.covariance);
  // All colours are equal here, and not grey.
  if (!axis) return false;
  const std::optional<RealRgb> normal = plane_normal(spread.covariance, *axis);

  auto slice_of = [&](RealRgb colour) {
    // The mean falls at 448, the middle of the 896 levels. No colour is further from it than the
    // cube's diagonal, about 442, so `along` stays positive.
    const double along = dot(*axis, colour - spread.mean) + slice_count * slice_width / 2;
    return std::min(to_count<std::size_t>(along / slice_width), slice_count - 1);
  };
  const std::vector<RealRgb> medians = slice_medians(picture, slice_of);
  return holds_for_nearly_all(picture, [&](Rgb pixel) {
    const RealRgb colour = real_rgb(pixel), off = colour - medians[slice_of(colour)];
    // Distance from the median counts only across the axis: with a red axis, `off` = (7, 3, 4)
    // gives 74 - 49 = 25, within 36. The plane test rejects curves that twist out of one plane,
    // and is skipped when the colours spread along a line.
    return dot(off, off) - dot(*axis, off) * dot(*axis, off) <= curve_tolerance * curve_tolerance &&
           (!normal || std::abs(dot(*normal, colour - spread.mean)) <= curve_tolerance);
  });
}

}  // namespace purnel

/*
 * Measures a cubic by integrating its speed, and finds the parameter for a given length by
 * bisection on that measure. Both public functions go through `length_between`, which compares one
 * estimate for an interval with the sum of two for its halves and divides further where they
 * disagree. Nothing is kept between calls.
 */
#include "geom/curves/cubic_length.h"

#include <cmath>
#include <utility>

namespace purnel {
namespace {

/// Only a cusp is halved as often as this; on a huge curve, rounding alone would keep the halving going.
constexpr int most_halvings = 16;

/// Gauss and Legendre's rule of five points.
double estimated_length(const FitCubic& cubic, double from, double to) {
  constexpr std::pair<double, double> places_and_weights[] = {{-0.9061798459386640, 0.2369268850561891},
                                                              {-0.5384693101056831, 0.4786286704993665},
                                                              {0, 0.5688888888888889},
                                                              {0.5384693101056831, 0.4786286704993665},
                                                              {0.9061798459386640, 0.2369268850561891}};
  const double middle = (from + to) / 2, half = (to - from) / 2;
  double sum = 0;
  for (auto [place, weight] : places_and_weights)
    sum += weight * length(cubic.velocity(middle + half * place));
  return sum * half;
}

double length_between(const FitCubic& cubic, double from, double to, double accuracy, int halvings = 0) {
  const double middle = (from + to) / 2;
  const double halves = estimated_length(cubic, from, middle) + estimated_length(cubic, middle, to);
  // The negated comparison also ends the recursion when the difference is NaN, which would
  // otherwise run to the deepest level in every branch.
  if (halvings == most_halvings || !(std::abs(halves - estimated_length(cubic, from, to)) > accuracy))
    return halves;
  // Each half gets half of the allowed error, so that the parts together stay within the whole's.
  return length_between(cubic, from, middle, accuracy / 2, halvings + 1) +
         length_between(cubic, middle, to, accuracy / 2, halvings + 1);
}

}  // namespace

double cubic_arc_length(const FitCubic& cubic, double accuracy) {
  return length_between(cubic, 0, 1, accuracy);
}

double cubic_parameter_at(const FitCubic& cubic, double length, double accuracy) {
  if (length <= 0) return 0;
  if (length >= cubic_arc_length(cubic, accuracy)) return 1;
  constexpr int steps = 52;  // a double tells no finer parameters apart
  double low = 0, high = 1;
  // The sought point stays between `low` and `high`, and `length` is what remains to be run from
  // `low`. On an evenly run line of length 10 with 7 asked, the first half takes 5, leaving `low`
  // at 0.5 and 2 to go; the next 2.5 is too much, so `high` becomes 0.75.
  for (int step = 0; step < steps && length > accuracy / 2; ++step) {
    const double middle = (low + high) / 2;
    // Over 52 steps these errors add up to at most half of `accuracy`; the loop's own stop leaves
    // the other half.
    const double first_half = length_between(cubic, low, middle, accuracy / (2 * steps));
    if (first_half > length) {
      high = middle;
    } else {
      low = middle;
      length -= first_half;
    }
  }
  return low;
}

}  // namespace purnel

/*
 * Fits one cubic to a run of points whose ends and end tangents are fixed, so that just two handle
 * lengths are unknown. Parameters start as shares of the chord length, the fit solves for the
 * handles at those parameters, and the Newton step then rewrites the parameters in place, ready
 * for another fit. Points and parameters are matched by index, so both spans must be equally long.
 */
#include "geom/curves/least_squares.h"

#include <algorithm>
#include <cmath>

namespace purnel {

std::vector<double> chord_length_parameters(std::span<const Point> run) {
  std::vector<double> parameters(run.size());
  for (std::size_t i = 1; i < run.size(); ++i)
    parameters[i] = parameters[i - 1] + distance(run[i - 1], run[i]);
  // Points 1 and then 3 apart give 0, 0.25 and 1. Where all points coincide, the parameters stay 0
  // instead of being divided by 0.
  if (double total = parameters.back(); total > 0) {
    for (double& parameter : parameters) parameter /= total;
  }
  return parameters;
}

FitCubic with_handles(std::span<const Point> run, EndTangents tangents, double first, double second) {
  return {run.front(), run.front() + tangents.start * first, run.back() + tangents.end * second, run.back()};
}

FitCubic least_squares_cubic(std::span<const Point> run, std::span<const double> parameters,
                             EndTangents tangents, double longest_handle) {
  // Sums of products of how far each handle moves the curve, and of the rest of the way to the point.
  double first_first = 0, first_second = 0, second_second = 0, first_rest = 0, second_rest = 0;
  for (std::size_t i = 0; i < run.size(); ++i) {
    double t = parameters[i], back = 1 - t;
    double weight1 = 3 * t * back * back, weight2 = 3 * t * t * back;
    Point by_first = tangents.start * weight1;
    Point by_second = tangents.end * weight2;
    // What is missing while both handles have length 0: each end then carries its control's weight
    // as well as its own.
    Point rest = run[i] - (run.front() * (back * back * back + weight1) + run.back() * (weight2 + t * t * t));
    first_first += dot(by_first, by_first);
    first_second += dot(by_first, by_second);
    second_second += dot(by_second, by_second);
    first_rest += dot(by_first, rest);
    second_rest += dot(by_second, rest);
  }
  double determinant = first_first * second_second - first_second * first_second;
  double first = 0, second = 0;
  // Solves the two normal equations by Cramer's rule. If each parameter is 0 or 1, no handle moves
  // any point and the determinant is 0; the handles then stay 0 and get the fallback below.
  if (std::abs(determinant) > 1e-12) {
    first = (second_second * first_rest - first_second * second_rest) / determinant;
    second = (first_first * second_rest - first_second * first_rest) / determinant;
  }
  double chord = distance(run.front(), run.back());
  auto is_usable = [&](double handle) { return std::isfinite(handle) && handle > 1e-6 * chord; };
  // Both are replaced together, because each was solved for in company with the other.
  if (!is_usable(first) || !is_usable(second)) first = second = chord / 3;
  return with_handles(run, tangents, std::fmin(first, longest_handle), std::fmin(second, longest_handle));
}

void improve_parameters(std::span<const Point> run, const FitCubic& cubic, std::span<double> parameters) {
  Point leg1 = cubic.control1 - cubic.start;
  Point leg2 = cubic.control2 - cubic.control1;
  Point leg3 = cubic.end - cubic.control2;
  for (std::size_t i = 0; i < run.size(); ++i) {
    double t = parameters[i], back = 1 - t;
    Point off = cubic.at(t) - run[i];
    Point heading = leg1 * (3 * back * back) + leg2 * (6 * back * t) + leg3 * (3 * t * t);
    Point bend = (leg2 - leg1) * (6 * back) + (leg3 - leg2) * (6 * t);
    // The derivative of dot(off, heading), which is 0 where the line to the point meets the cubic
    // at a right angle.
    double slope = dot(heading, heading) + dot(off, bend);
    double better = t - dot(off, heading) / slope;
    if (std::abs(slope) > 1e-12 && std::isfinite(better)) parameters[i] = std::clamp(better, 0.0, 1.0);
  }
}

}  // namespace purnel

/*
 * Puts extra points into a line of stitches, while the given points all stay, in their order.
 * Stitches are divided evenly by their own length, cut where they cross a grid laid along a
 * reference line, or bent into a slight S. The two that divide by a length first `spend` an amount
 * that grows with the number of pieces to expect.
 */
#include "stitch/satin/sewing/long_stitches.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// Where a stitch starts and ends along its reference, and how far the grid has moved there.
struct GridStitch {
  double from = 0;
  double to = 0;
  double shift = 0;
};

GridStitch on_reference(const Polyline& top, const Polyline& reference, std::size_t i, double length) {
  Point way = reference[i + 1] - reference[i];
  // Equal ends leave no room between the margins, so `cut_on_grid` makes no cut in this stitch.
  if (!(purnel::length(way) > 1e-9)) return {};
  // Stitches go to and fro; the grid has one direction.
  Point along = unit(way) * (i % 2 == 0 ? 1.0 : -1.0);
  Point mid = (reference[i] + reference[i + 1]) / 2;
  // The grid moves a quarter on with each stitch and repeats after four: 0, 10, 20, 30 for a
  // length of 40.
  return {dot(top[i] - mid, along), dot(top[i + 1] - mid, along), static_cast<double>(i % 4) * length * 0.25};
}

}  // namespace

Polyline split_long_stitches(const Polyline& points, double length) {
  if (points.size() < 2 || !(length > 0) || !std::isfinite(length)) return points;
  spend(polyline_length(points) / length * steps_per_point);
  constexpr std::array<double, 3> stagger = {0, 0.33, -0.33};
  Polyline out;
  out.reserve(points.size());
  out.push_back(points[0]);
  for (std::size_t i = 0; i + 1 < points.size(); ++i) {
    Point way = points[i + 1] - points[i];
    double size = purnel::length(way);
    double pieces = std::ceil(size / length);
    if (pieces >= 2) {
      // The slack is how far the cuts can move before an end piece gets longer than `length`. A
      // stitch of 100 at length 40 has 3 pieces and a slack of 0.067, so a stagger of 0.11 is held
      // to that: cuts at 0.4 and 0.733.
      double slack = std::fmax(length / size - 1 / pieces, 0);
      double shift = std::clamp(stagger[i % 3] / pieces, -slack, slack);
      for (double k = 1; k < pieces; ++k) out.push_back(points[i] + (k / pieces + shift) * way);
    }
    out.push_back(points[i + 1]);
  }
  return out;
}

Polyline cut_on_grid(const Polyline& top, const Polyline& reference, double length) {
  if (top.size() < 2 || reference.size() != top.size() || !(length > 0)) return top;
  spend(polyline_length(top) / length * steps_per_point);
  // A cut so near an end would leave a stitch that only makes the thread pile up.
  double margin = std::fmin(0.25 * length, 5);
  Polyline out;
  out.reserve(2 * top.size());
  out.push_back(top[0]);
  for (std::size_t i = 0; i + 1 < top.size(); ++i) {
    auto [from, to, shift] = on_reference(top, reference, i, length);
    double low = std::fmin(from, to) + margin, high = std::fmax(from, to) - margin;
    if (high > low) {
      // From -50 to 50 with length 40, no shift and a margin of 5, the lines run from -1 to 1:
      // cuts at -40, 0 and 40.
      auto first = to_count<std::ptrdiff_t>(std::ceil((low - shift) / length));
      auto last = to_count<std::ptrdiff_t>(std::floor((high - shift) / length));
      for (std::ptrdiff_t k = 0; k <= last - first; ++k) {
        // A stitch that runs against the grid takes the lines from the last to the first, so that
        // its cuts follow each other in sewing order.
        double line = static_cast<double>(to > from ? first + k : last - k) * length + shift;
        out.push_back(top[i] + (line - from) / (to - from) * (top[i + 1] - top[i]));
      }
    }
    out.push_back(top[i + 1]);
  }
  return out;
}

Polyline bend_stitches(const Polyline& top) {
  if (top.empty()) return top;
  Polyline out;
  out.reserve(3 * top.size());
  out.push_back(top[0]);
  for (std::size_t i = 0; i + 1 < top.size(); ++i) {
    Point way = top[i + 1] - top[i];
    double size = length(way);
    if (size > 6) {
      // `sideways` already flips when the stitches go to and fro. Without the alternating sign,
      // neighbours would curve in parallel.
      double bulge = std::fmin(0.18 * size, 8) * (i % 2 == 0 ? 1 : -1);
      Point sideways = Point{-way.y, way.x} / size * bulge;
      out.push_back(top[i] + 0.3 * way + sideways);
      out.push_back(top[i] + 0.7 * way - sideways);
    }
    out.push_back(top[i + 1]);
  }
  return out;
}

}  // namespace purnel

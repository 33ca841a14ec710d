/*
 * Measures lines by arc length and makes new ones from them: evenly sampled, cut finer, thinned
 * out, or flattened from a cubic. The counts of pieces pass through one clamp before they drive a
 * loop, so a tiny step can't run away. Resampling and subdividing also call `spend` with their
 * expected work before they make points.
 */
#include "geom/polyline.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/curves/cubic.h"
#include "geom/segment.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-9;
constexpr double no_direction = 1e-12;

// A nonsensical limit must not ask for more points than there is memory.
constexpr std::size_t most_pieces = 10'000'000;
constexpr std::size_t most_curve_pieces = 1024;

// At least 1, because the count ends up as a divisor.
std::size_t limited_count(double count, std::size_t most) {
  return std::clamp<std::size_t>(to_count<std::size_t>(count), 1, most);
}

}  // namespace

std::size_t count_pieces(double length, double longest) {
  return limited_count(std::ceil(length / longest), most_pieces);
}

double polyline_length(std::span<const Point> line) {
  double total = 0;
  for (std::size_t i = 1; i < line.size(); ++i) total += distance(line[i - 1], line[i]);
  return total;
}

// On (0,0), (10,0), (10,10), the point (12,4) is 4.47 from the first segment, then 2 from the
// second at t = 0.4, so `along` is 10 + 4 = 14. With fewer than two points the distance stays
// infinite.
NearestPlace nearest_place(std::span<const Point> line, Point point) {
  NearestPlace nearest;
  double walked = 0;
  for (std::size_t i = 1; i < line.size(); ++i) {
    double t = nearest_fraction(point, line[i - 1], line[i]);
    double size = distance(line[i - 1], line[i]);
    double away = distance(point, line[i - 1] + t * (line[i] - line[i - 1]));
    if (away < nearest.distance) nearest = {walked + t * size, away};
    walked += size;
  }
  return nearest;
}

// `fmod` keeps the sign of `along`: -3 in a turn of 10 leaves -3, which becomes 7.
double within_turn(double along, double turn) {
  double rest = std::fmod(along, turn);
  return rest < 0 ? rest + std::abs(turn) : rest;
}

std::vector<PathSample> resample_polyline(std::span<const Point> line, double spacing) {
  double total = polyline_length(line);
  if (line.size() < 2 || total < same_place) return {};
  // A length of 10 at spacing 3 gives 3 steps of 3.33, hence 4 samples.
  std::size_t count = limited_count(std::round(total / spacing), most_pieces);
  spend(static_cast<double>(count + line.size()) * steps_per_point);
  double step = total / static_cast<double>(count);

  std::vector<PathSample> samples;
  samples.reserve(count + 1);
  std::size_t segment = 0;
  double start = 0;
  double size = distance(line[0], line[1]);
  for (std::size_t k = 0; k <= count; ++k) {
    double place = std::min(static_cast<double>(k) * step, total);
    // Stops at the last segment even if rounding puts `place` past its end, so `segment + 1` stays
    // a valid index.
    while (place > start + size && segment + 2 < line.size()) {
      start += size;
      ++segment;
      size = distance(line[segment], line[segment + 1]);
    }
    Point along = line[segment + 1] - line[segment];
    if (size > no_direction) {
      double t = std::clamp((place - start) / size, 0.0, 1.0);
      samples.push_back({line[segment] + t * along, along / size});
    } else {
      samples.push_back({line[segment], {}});
    }
  }
  return samples;
}

Polyline subdivide_polyline(std::span<const Point> line, double max_len) {
  Polyline out;
  if (line.empty()) return out;
  spend((polyline_length(line) / max_len + static_cast<double>(line.size())) * steps_per_point);
  out.reserve(line.size());
  out.push_back(line[0]);
  for (std::size_t i = 1; i < line.size(); ++i) {
    Point along = line[i] - line[i - 1];
    double size = length(along);
    if (size < same_place) continue;
    std::size_t count = count_pieces(size, max_len);
    // Vertices are copied, not computed: a length of 10 with `max_len` 4 makes 3 pieces and adds
    // only the points at 1/3 and 2/3.
    for (std::size_t k = 1; k < count; ++k) {
      out.push_back(line[i - 1] + static_cast<double>(k) / static_cast<double>(count) * along);
    }
    out.push_back(line[i]);
  }
  return out;
}

void drop_close_points(Polyline& line, double min_dist) {
  if (line.size() <= 2) return;
  Point last = line.back();
  std::size_t kept = 1;
  for (std::size_t i = 1; i + 1 < line.size(); ++i) {
    if (distance(line[kept - 1], line[i]) >= min_dist) line[kept++] = line[i];
  }
  while (kept > 1 && distance(line[kept - 1], last) < min_dist) --kept;
  // The loop above never drops the start, so a line whose ends coincide may shrink to that one
  // point.
  if (!(distance(line[kept - 1], last) <= same_place)) line[kept++] = last;
  line.resize(kept);
}

void flatten_cubic(Point p0, Point p1, Point p2, Point p3, double tol, Polyline& out) {
  // The second derivative is at most 6 · bend, so one of n chords strays at most 0.75 · bend / n².
  // A bend of 12 with `tol` 0.25 gives the root of 36: 6 chords.
  double bend = std::fmax(length(p0 - 2 * p1 + p2), length(p1 - 2 * p2 + p3));
  std::size_t count = limited_count(std::ceil(std::sqrt(0.75 * bend / tol)), most_curve_pieces);
  FitCubic cubic{p0, p1, p2, p3};
  for (std::size_t j = 1; j <= count; ++j)
    out.push_back(cubic.at(static_cast<double>(j) / static_cast<double>(count)));
}

}  // namespace purnel

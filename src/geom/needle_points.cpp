#include "geom/needle_points.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "base/budget.h"
#include "geom/polyline.h"
#include "geom/repeats.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-9;

// 45°: a corner as sharp as this gets a needle of its own.
constexpr double sharpest_bend = 0.7071067811865476;

// Keeps the last of a run's even stitches from stopping a hair before its end.
constexpr double step_allowance = 1e-6;

struct Needle {
  Point point;
  double place = 0;  // arc length from the start of the run
};

/// The directions, against the first one met, in which a straight stitch passes every point looked at
/// so far within the tolerance.
struct Window {
  double low = -std::numeric_limits<double>::infinity();
  double high = std::numeric_limits<double>::infinity();

  void narrow(double angle, double half_width) {
    low = std::max(low, angle - half_width);
    high = std::min(high, angle + half_width);
  }
};

double half_turn_around(double angle) {
  if (angle > std::numbers::pi) return angle - 2 * std::numbers::pi;
  if (angle < -std::numbers::pi) return angle + 2 * std::numbers::pi;
  return angle;
}

/// The point between `from` and `to` that lies `step` from the needle, the later one of two.
Point reach(Point needle, Point from, Point to, double step) {
  Point along = to - from;
  double a = dot(along, along);
  double b = 2 * dot(from - needle, along);
  double c = dot(from - needle, from - needle) - step * step;
  double t = a <= 1e-18 ? 1 : (std::sqrt(std::max(b * b - 4 * a * c, 0.0)) - b) / (2 * a);
  return from + std::clamp(t, 0.0, 1.0) * along;
}

/// Where the line from `from` to `to` leaves the window's edge, seen from the needle.
Point meet(Point needle, double angle, Point from, Point to) {
  Point direction{std::cos(angle), std::sin(angle)};
  Point along = to - from;
  double across = cross(direction, along);
  if (!(std::abs(across) > 1e-12)) return from;
  double t = (direction.y * (from.x - needle.x) - direction.x * (from.y - needle.y)) / across;
  return from + std::clamp(t, 0.0, 1.0) * along;
}

/// Sews one stretch between two corners, from its first point to its last one.
class Run {
 public:
  Run(double stitch_length, double tolerance) : stitch_length_(stitch_length), tolerance_(tolerance) {}

  /// `places` are the points' arc lengths from the first one on.
  void sew(std::span<const Point> points, std::span<const double> places, Polyline& out) {
    points_ = points;
    places_ = places;
    next_ = 1;
    needles_.assign(1, {points[0], 0});
    while (next_ < points.size() && places.back() - needles_.back().place >= same_place) place_needle();
    even_out_last_stitch();
    for (std::size_t i = 1; i < needles_.size(); ++i) out.push_back(needles_[i].point);
  }

 private:
  void place_needle() {
    std::size_t first = next_;
    Needle from = needles_.back();
    Needle needle = next_needle(from);
    if (needle.place <= from.place + same_place) {
      needle = {points_[first], places_[first]};
      next_ = first + 1;
    }
    needles_.push_back(needle);
  }

  Needle next_needle(Needle from) {
    double rest = places_.back() - from.place;
    double step = rest / std::max(std::ceil(rest / stitch_length_), 1.0) + step_allowance;
    Window window;
    bool has_reference = false;
    double reference = 0;
    Point before = from.point;
    for (std::size_t i = next_; i < points_.size(); before = points_[i++]) {
      Point point = points_[i];
      double away = distance(from.point, point);
      if (away <= same_place) continue;

      // The first direction is the reference itself, and needs no angle when the stitch ends here.
      if (!has_reference && away >= step) return stop_at(i, reach(from.point, before, point, step));
      double angle = std::atan2(point.y - from.point.y, point.x - from.point.x);
      if (!has_reference) reference = angle;
      has_reference = true;
      double turned = half_turn_around(angle - reference);

      if (turned < window.low || turned > window.high) {
        double edge = reference + (turned < window.low ? window.low : window.high);
        Point meeting = meet(from.point, edge, before, point);
        if (distance(from.point, meeting) > step) meeting = reach(from.point, before, point, step);
        return stop_at(i, meeting);
      }
      if (away >= step) return stop_at(i, reach(from.point, before, point, step));
      if (away > tolerance_) window.narrow(turned, std::asin(tolerance_ / away));
    }
    next_ = points_.size();
    return {points_.back(), places_.back()};
  }

  /// The needle goes down on the way to point `i`.
  Needle stop_at(std::size_t i, Point point) {
    next_ = i;
    return {point, places_[i - 1] + distance(points_[i - 1], point)};
  }

  /// A last stitch of less than half the one before it shares with that one.
  void even_out_last_stitch() {
    std::size_t count = needles_.size();
    if (count < 3) return;
    Needle& middle = needles_[count - 2];
    double start = needles_[count - 3].place;
    double end = needles_[count - 1].place;
    if ((middle.place - start) * 0.5 > end - middle.place) middle = needle_at((start + end) / 2);
  }

  Needle needle_at(double place) const {
    auto found = std::lower_bound(places_.begin(), places_.end(), place) - places_.begin();
    auto i = std::clamp<std::size_t>(static_cast<std::size_t>(found), 1, points_.size() - 1);
    double size = places_[i] - places_[i - 1];
    double t = size <= 1e-12 ? 1 : std::clamp((place - places_[i - 1]) / size, 0.0, 1.0);
    return {points_[i - 1] + t * (points_[i] - points_[i - 1]), place};
  }

  double stitch_length_;
  double tolerance_;
  std::span<const Point> points_;
  std::span<const double> places_;
  std::size_t next_ = 1;         // the first point that is not passed yet
  std::vector<Needle> needles_;  // of this run, its start included
};

}  // namespace

Polyline stitch_along_polyline(std::span<const Point> line, double stitch_length, double tolerance) {
  Polyline points = without_repeats(line, same_place);
  if (points.size() < 2 || stitch_length <= 0) return points;

  spend((polyline_length(points) / stitch_length + static_cast<double>(points.size())) * steps_per_point);
  Polyline out = {points[0]};
  Run run(stitch_length, tolerance);
  std::vector<double> places;
  auto is_corner = [&](std::size_t i) {
    return i + 1 == points.size() ||
           dot(unit(points[i] - points[i - 1]), unit(points[i + 1] - points[i])) <= sharpest_bend;
  };
  for (std::size_t start = 0; start + 1 < points.size(); start += places.size() - 1) {
    places.assign(1, 0);
    std::size_t end = start;
    do {
      ++end;
      places.push_back(places.back() + distance(points[end - 1], points[end]));
    } while (end + 1 < points.size() && !(places.back() >= 2 * tolerance && is_corner(end)));
    run.sew(std::span(points).subspan(start, places.size()), places, out);
  }
  return out;
}

}  // namespace purnel

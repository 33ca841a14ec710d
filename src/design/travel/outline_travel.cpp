#include "design/travel/outline_travel.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "design/travel/segments.h"
#include "geom/needle_points.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr double farthest_off_outline = 15;
constexpr std::size_t most_points = 50'000;

/// A place on one of some closed lines.
struct PlaceOnPaths {
  std::size_t line = 0;
  double along = 0;  // from the line's start
};

std::optional<PlaceOnPaths> nearest_on_paths(std::span<const Polyline> lines, Point target) {
  std::optional<PlaceOnPaths> best;
  double nearest = 0;
  for (std::size_t line = 0; line < lines.size(); ++line) {
    if (lines[line].size() < 3) continue;
    NearestPlace place = nearest_place(lines[line], target);
    if (best && !(place.distance < nearest)) continue;
    best = {line, place.along};
    nearest = place.distance;
  }
  return best;
}

Point point_along(const Polyline& line, double along) {
  for (std::size_t i = 1; i < line.size(); ++i) {
    double size = distance(line[i - 1], line[i]);
    if (size >= along) return size > 0 ? line[i - 1] + (line[i] - line[i - 1]) * (along / size) : line[i - 1];
    along -= size;
  }
  return line.back();
}

/// The ring's own points between two places on it, in the order in which the way passes them.
Polyline points_between(const Polyline& ring, double turn, double start, double end, bool forward) {
  std::vector<std::pair<double, Point>> passed;
  double at = 0;
  for (std::size_t i = 1; i < ring.size(); ++i) {
    at += distance(ring[i - 1], ring[i]);
    double low = forward ? start : end;
    double high = forward ? end : start;
    bool between = high >= low ? low < at && at < high : at > low || at < high;
    if (!between) continue;
    double walked =
        forward ? (at > start ? at : at + turn) - start : (start > at ? start : start + turn) - at;
    passed.emplace_back(walked, ring[i]);
  }
  std::stable_sort(passed.begin(), passed.end(),
                   [](const auto& a, const auto& b) { return total_less(a.first, b.first); });
  Polyline points;
  for (const auto& [walked, point] : passed) points.push_back(point);
  return points;
}

}  // namespace

std::optional<Polyline> outline_travel(std::span<const Polyline> rings, Point from, Point to,
                                       double most_length) {
  std::optional<PlaceOnPaths> start = nearest_on_paths(rings, from);
  std::optional<PlaceOnPaths> end = nearest_on_paths(rings, to);
  if (!start || !end || start->line != end->line) return std::nullopt;
  const Polyline& ring = rings[start->line];
  double turn = polyline_length(ring);

  double ahead = within_turn(end->along - start->along, turn);
  bool forward = turn - ahead >= ahead;
  Polyline way{from, point_along(ring, within_turn(start->along, turn))};
  Polyline between = points_between(ring, turn, start->along, end->along, forward);
  way.insert(way.end(), between.begin(), between.end());
  way.push_back(point_along(ring, within_turn(end->along, turn)));
  if (distance(from, way[1]) > farthest_off_outline || distance(way.back(), to) > farthest_off_outline) {
    return std::nullopt;
  }
  way.push_back(to);
  if (!(polyline_length(way) <= most_length)) return std::nullopt;

  Polyline stitches = stitch_along_polyline(way, longest_travel_stitch, 1);
  stitches.erase(stitches.begin());
  if (stitches.empty()) stitches.push_back(to);
  return stitches;
}

Polyline travel_run_stitches(std::span<const Polyline> lines) {
  Polyline stitches;
  for (const Polyline& line : lines) {
    if (line.size() < 2) return {};
    double size = polyline_length(line);
    if (!std::isfinite(size)) return {};
    auto count = std::clamp<std::size_t>(to_count<std::size_t>(std::ceil(size / longest_travel_stitch)), 1,
                                         most_points);
    if (stitches.size() + count > most_points) return {};

    if (line.size() == 2) {
      for (std::size_t i = 1; i < count; ++i) {
        stitches.push_back(line[0] +
                           (line[1] - line[0]) * static_cast<double>(i) / static_cast<double>(count));
      }
    } else {
      std::size_t segment = 1;
      double walked = 0;
      for (std::size_t i = 1; i < count; ++i) {
        double target = static_cast<double>(i) * size / static_cast<double>(count);
        double piece = distance(line[segment - 1], line[segment]);
        while (walked + piece < target && segment + 1 < line.size()) {
          walked += piece;
          ++segment;
          piece = distance(line[segment - 1], line[segment]);
        }
        double share = piece > 0 ? (target - walked) / piece : 0;
        stitches.push_back(line[segment - 1] + (line[segment] - line[segment - 1]) * share);
      }
    }
    stitches.push_back(line.back());
  }
  if (!stitches.empty()) stitches.pop_back();
  return stitches;
}

Polyline simplify_polyline(std::span<const Point> points, double tolerance) {
  if (points.size() < 3) return {points.begin(), points.end()};
  std::vector<char> keep(points.size());
  keep.front() = keep.back() = 1;
  std::vector<std::pair<std::size_t, std::size_t>> open{{0, points.size() - 1}};
  while (!open.empty()) {
    auto [first, last] = open.back();
    open.pop_back();
    Point chord = points[last] - points[first];
    double size = length(chord);
    std::size_t farthest = first;
    double most = -1;
    for (std::size_t i = first + 1; i < last; ++i) {
      Point away = points[i] - points[first];
      double off = size < 1e-9 ? length(away) : std::abs(cross(chord, away)) / size;
      if (off > most) {
        most = off;
        farthest = i;
      }
    }
    if (farthest == first || tolerance >= most) continue;
    keep[farthest] = 1;
    open.emplace_back(first, farthest);
    open.emplace_back(farthest, last);
  }
  Polyline kept;
  for (std::size_t i = 0; i < points.size(); ++i) {
    if (keep[i]) kept.push_back(points[i]);
  }
  return kept;
}

}  // namespace purnel

#include "design/travel/outline_travel.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/numbers.h"
#include "design/travel/segments.h"
#include "geom/arc_length.h"
#include "geom/needle_points.h"
#include "geom/polyline.h"
#include "geom/segment.h"

namespace purnel {

namespace {

constexpr double farthest_off_outline = 15;
constexpr std::size_t most_points = 50'000;

}  // namespace

TravelOutline::TravelOutline(std::vector<Polyline> rings) : rings_(std::move(rings)), edges_(rings_, false) {
  for (const Polyline& ring : rings_) along_.push_back(arc_lengths(ring, false));
}

std::optional<TravelOutline::Place> TravelOutline::nearest(Point point) const {
  std::optional<Place> best;
  double nearest = farthest_off_outline;
  EdgeGrid::Edge first{};
  edges_.any_near(point, farthest_off_outline, [&](EdgeGrid::Edge edge) {
    const Polyline& ring = rings_[edge.line];
    if (ring.size() < 3) return false;
    Point from = ring[edge.edge];
    Point side = ring[edge.edge + 1] - from;
    double t = nearest_fraction(point, from, ring[edge.edge + 1]);
    double away = distance(point, from + side * t);
    // Of equally near places the first one counts, in whatever order they come up.
    bool is_first = std::tie(edge.line, edge.edge) < std::tie(first.line, first.edge);
    if (away < nearest || (away == nearest && (!best || is_first))) {
      best = {edge.line, along_[edge.line][edge.edge] + purnel::length(side) * t};
      nearest = away;
      first = edge;
    }
    return false;
  });
  return best;
}

Point TravelOutline::at(const Place& place) const {
  const Polyline& ring = rings_[place.ring];
  const std::vector<double>& along = along_[place.ring];
  auto next = std::lower_bound(along.begin() + 1, along.end(), place.along);
  if (next == along.end()) return ring.back();
  auto i = static_cast<std::size_t>(next - along.begin());
  double size = along[i] - along[i - 1];
  return size > 0 ? ring[i - 1] + (ring[i] - ring[i - 1]) * ((place.along - along[i - 1]) / size)
                  : ring[i - 1];
}

Polyline TravelOutline::between(const Place& start, const Place& end, bool forward) const {
  const Polyline& ring = rings_[start.ring];
  const std::vector<double>& along = along_[start.ring];
  double low = forward ? start.along : end.along;
  double high = forward ? end.along : start.along;
  // Point 0 is the last one again.
  auto after = [&](double place) {
    return static_cast<std::size_t>(std::upper_bound(along.begin() + 1, along.end(), place) - along.begin());
  };
  auto before = [&](double place) {
    return static_cast<std::size_t>(std::lower_bound(along.begin() + 1, along.end(), place) - along.begin());
  };
  Polyline points;
  auto add = [&](std::size_t from, std::size_t to) {
    for (std::size_t i = from; i < to; ++i) points.push_back(ring[i]);
  };
  if (high >= low) {
    add(after(low), before(high));
  } else {
    add(after(low), ring.size());
    add(1, before(high));
  }
  if (!forward) std::reverse(points.begin(), points.end());
  return points;
}

std::optional<Polyline> outline_travel(const TravelOutline& outline, Point from, Point to,
                                       double most_length) {
  std::optional<TravelOutline::Place> start = outline.nearest(from);
  std::optional<TravelOutline::Place> end = outline.nearest(to);
  if (!start || !end || start->ring != end->ring) return std::nullopt;

  double turn = outline.length(start->ring);
  double ahead = within_turn(end->along - start->along, turn);
  bool forward = turn - ahead >= ahead;
  Polyline way{from, outline.at({start->ring, within_turn(start->along, turn)})};
  Polyline between = outline.between(*start, *end, forward);
  way.insert(way.end(), between.begin(), between.end());
  way.push_back(outline.at({end->ring, within_turn(end->along, turn)}));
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

}  // namespace purnel

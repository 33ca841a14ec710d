#include "design/order/covering/soft_edges.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/budget.h"
#include "document/reading/pen_area.h"
#include "geom/angles.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "params/threads/colour_difference.h"
#include "params/threads/thread_width.h"

namespace purnel {

namespace {

/// Where the edges of several shapes meet, the band between them is wider.
constexpr double widest_spot = 1.5 * thread_width;

/// From an edge of the band. An edge blurs in several colours side by side, so the two that it parts may lie
/// behind other bands.
constexpr std::array looks_at{1.0, 3.0, 5.0, 7.0};

constexpr double places_to_look = 50;

/// Of these places. A shape of another colour near by or the end of a band says nothing.
constexpr double least_blurred = 2.0 / 3;

constexpr Rgb cloth{0xff, 0xff, 0xff};

bool is_narrow(const Shape& band) {
  constexpr double nothing = 1;
  return 2 * shape_area(band) <= thread_width * outline_length(band) &&
         shape_area(offset_normalized(band, -widest_spot / 2)) < nothing;
}

std::vector<PathSample> places_along(const Shape& band) {
  const double step = outline_length(band) / places_to_look;
  std::vector<PathSample> places;
  double to_next = step / 2;
  for (const Ring& ring : band) {
    Point from = ring.back();
    for (Point to : ring) {
      const double length = distance(from, to);
      for (; to_next < length; to_next += step)
        places.push_back({from + to_next / length * (to - from), unit(to - from)});
      to_next -= length;
      from = to;
    }
  }
  return places;
}

bool lies_between(Rgb colour, Rgb a, Rgb b) {
  constexpr double longest_detour = 1.1;
  const double apart = rgb_distance(a, b), to_a = rgb_distance(colour, a), to_b = rgb_distance(colour, b);
  return std::max(to_a, to_b) < apart && to_a + to_b < longest_detour * apart;
}

}  // namespace

bool SoftEdges::is_soft_edge(std::size_t place, const Shape& band) {
  if (band.empty() || !is_narrow(band)) return false;
  const Box around = grown(box_around(band), looks_at.back());
  std::vector<std::size_t> from_top;
  for (std::size_t other = layers_.size(); other-- > 0;)
    if (overlap(boxes_[other], around)) from_top.push_back(other);
  looked_at_ += layers_.size();

  const std::vector<PathSample> edges = places_along(band);
  auto blurred = std::ranges::count_if(
      edges, [&](const PathSample& edge) { return is_blurred_at(edge, place, from_top); });
  return static_cast<double>(blurred) > least_blurred * static_cast<double>(edges.size());
}

bool SoftEdges::is_blurred_at(const PathSample& edge, std::size_t place,
                              std::span<const std::size_t> from_top) {
  spend(static_cast<double>(std::exchange(looked_at_, 0)) / 8);
  const Point across = left_of(edge.direction);
  std::array<Place, looks_at.size()> left, right;
  for (std::size_t i = 0; i < looks_at.size(); ++i) {
    left[i] = top_at(edge.point + looks_at[i] * across, from_top);
    right[i] = top_at(edge.point - looks_at[i] * across, from_top);
  }
  // Between two shapes that nothing lies below, a seam would open without the band.
  const bool is_on_cloth = std::ranges::none_of(
      from_top, [&](std::size_t other) { return other < place && covers(other, edge.point); });
  return std::ranges::any_of(left, [&](Place a) {
    return std::ranges::any_of(right, [&](Place b) {
      return lies_between(colour(place), colour(a), colour(b)) && !(is_on_cloth && a && b);
    });
  });
}

SoftEdges::Place SoftEdges::top_at(Point point, std::span<const std::size_t> from_top) {
  auto top = std::ranges::find_if(from_top, [&](std::size_t place) { return covers(place, point); });
  return top == from_top.end() ? std::nullopt : Place(*top);
}

bool SoftEdges::covers(std::size_t place, Point point) {
  ++looked_at_;
  if (!holds(boxes_[place], point)) return false;
  std::optional<WindingIndex>& area = areas_[place];
  if (!area) {
    const FilledShape drawn = shown_area(objects_[layers_[place]].outline);
    area.emplace(drawn.rings, drawn.rule);
  }
  looked_at_ += area->edges_near(point);
  return area->contains(point);
}

Rgb SoftEdges::colour(Place place) const {
  return place ? objects_[layers_[*place]].thread_rgb : cloth;
}

}  // namespace purnel

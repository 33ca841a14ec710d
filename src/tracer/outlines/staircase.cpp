#include "tracer/outlines/staircase.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "tracer/outlines/edge_line.h"
#include "tracer/outlines/edge_offset.h"

namespace purnel {
namespace {

using Edge = Staircase::Edge;
using Sample = Staircase::Sample;

/// Offsets are whole numbers of these, so that sums of them are exact in any order.
constexpr double offset_units = 1024;
constexpr std::size_t longest_soft_edge = 8;
constexpr std::size_t least_soft_edges = 3;
/// From this length on, an edge has a side that is clear of the corner's blur and of the next one's.
constexpr std::size_t long_edge = 3;

int sign_of(std::int32_t value) {
  return (value > 0) - (value < 0);
}

std::vector<Edge> edges_of(std::span<const PixelCorner> corners) {
  std::vector<Edge> edges;
  edges.reserve(corners.size());
  std::size_t samples = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    PixelCorner way = corners[(i + 1) % corners.size()] - corners[i];
    auto length = static_cast<std::size_t>(std::max(std::abs(way.x), std::abs(way.y)));
    if (length > 0) edges.push_back({corners[i], {sign_of(way.x), sign_of(way.y)}, length, samples});
    samples += length;
  }
  return edges;
}

/// The region's pixel beside the side that leads from `corner` in `direction`.
PixelCorner inner_pixel(PixelCorner corner, PixelCorner direction) {
  return corner - PixelCorner{direction.x < 0 || direction.y > 0, direction.x < 0 || direction.y < 0};
}

/// The label beyond a side. Each of the picture's four borders counts as a neighbour of its own.
int neighbour_beyond(const LayerContext& context, PixelCorner corner, const Edge& edge) {
  int label = label_at(context, inner_pixel(corner, edge.direction) + edge.normal());
  if (label != outside_label) return context.options.stacked ? 0 : label;
  return edge.direction.x > 0 ? -1 : edge.direction.y > 0 ? -2 : edge.direction.x < 0 ? -3 : -4;
}

std::vector<Sample> measure_sides(const LayerContext& context, std::span<const Edge> edges) {
  std::vector<Sample> samples;
  samples.reserve(edges.back().first_sample + edges.back().length);
  int neighbour_before =
      neighbour_beyond(context, edges.front().start - edges.back().direction, edges.back());
  for (std::size_t index = 0; index < edges.size(); ++index) {
    const Edge& edge = edges[index];
    PixelCorner corner = edge.start;
    for (std::size_t i = 0; i < edge.length; ++i, corner = corner + edge.direction) {
      EdgeLine line(context, inner_pixel(corner, edge.direction), edge.normal());
      double offset = std::round(edge_offset(context, line) * offset_units) / offset_units;
      std::optional<Point> cut = junction_point(context, corner);
      int neighbour = neighbour_beyond(context, corner, edge);
      if (!cut && neighbour != neighbour_before) cut = point_of(corner);
      neighbour_before = neighbour;
      samples.push_back({offset, edge_stats(context, line), index, cut});
    }
  }
  return samples;
}

bool is_uncut(std::span<const Sample> samples) {
  return std::ranges::none_of(samples, [](const Sample& sample) { return sample.cut.has_value(); });
}

/// At the start of an edge: 1 to the right, −1 to the left, 0 where the ring is cut.
int turn_into(const Staircase& stairs, std::size_t index) {
  if (stairs.sample(stairs.edge(index).first_sample).cut) return 0;
  PixelCorner from = stairs.edge_before(index).direction, to = stairs.edge(index).direction;
  return from.x * to.y - from.y * to.x;
}

/// Whether the edge is uncut and leads on in the direction that the ring had before it.
bool is_stair(const Staircase& stairs, std::size_t index) {
  const Edge& edge = stairs.edge(index);
  return edge.length <= longest_soft_edge && turn_into(stairs, index) * turn_into(stairs, index + 1) < 0 &&
         is_uncut(stairs.samples_of(edge));
}

void mark_steps(Staircase& stairs) {
  for (std::size_t i = 0; i < stairs.edges.size(); ++i) {
    stairs.edges[i].step = stairs.edges[i].length == 1 && is_stair(stairs, i);
  }
}

bool is_blurred_stair(const Staircase& stairs, std::size_t index) {
  if (!is_stair(stairs, index)) return false;
  PresentMean near_ratio;
  for (const Sample& sample : stairs.samples_of(stairs.edge(index))) near_ratio.add(sample.stats.near_ratio);
  return near_ratio.value() < soft_near_ratio;
}

void mark_soft_flights(Staircase& stairs) {
  std::size_t count = stairs.edges.size();
  // No flight runs through an edge that is no stair, so the search starts behind one.
  std::size_t landing = 0;
  while (landing < count && is_stair(stairs, landing)) ++landing;
  if (landing == count) return;
  for (std::size_t index = landing + 1; index < landing + count; ++index) {
    std::size_t first = index;
    SoftEdgeTest test;
    for (; is_blurred_stair(stairs, index); ++index) {
      for (const Sample& sample : stairs.samples_of(stairs.edge(index))) test.add(sample.stats);
    }
    if (index - first < least_soft_edges || !test.is_soft()) continue;
    for (std::size_t i = first; i < index; ++i) stairs.edges[i % count].soft = true;
  }
}

// Whether an edge runs uncut for `long_edge` pixels up to its end, or from its start on.
bool ends_long(const Staircase& stairs, const Edge& edge) {
  return edge.length >= long_edge && is_uncut(stairs.samples_of(edge).last(long_edge - 1));
}
bool starts_long(const Staircase& stairs, const Edge& edge) {
  return edge.length >= long_edge && is_uncut(stairs.samples_of(edge).subspan(1, long_edge - 1));
}

/// The pixel in a corner is thinned by both of its edges, so the sides next to it know better.
void straighten_corners(Staircase& stairs) {
  for (std::size_t i = 0; i < stairs.edges.size(); ++i) {
    if (!stairs.starts_at_corner(i) || turn_into(stairs, i) == 0) continue;
    const Edge &before = stairs.edge_before(i), &after = stairs.edge(i);
    std::size_t last = before.first_sample + before.length - 1, first = after.first_sample;
    if (ends_long(stairs, before)) stairs.samples[last].offset = stairs.samples[last - 1].offset;
    if (starts_long(stairs, after)) stairs.samples[first].offset = stairs.samples[first + 1].offset;
  }
}

/// A corner's pixel may be thinned so much that it went to the neighbour. The corner is then where the two
/// long edges meet.
void mark_notches(Staircase& stairs) {
  std::size_t count = stairs.edges.size();
  if (count <= 5) return;
  for (std::size_t i = 0; i < count; ++i) {
    Edge &first = stairs.edges[i], &second = stairs.edges[(i + 1) % count];
    const Edge &before = stairs.edge_before(i), &after = stairs.edge(i + 2);
    bool is_notch = first.step && second.step && !before.soft && !after.soft && ends_long(stairs, before) &&
                    starts_long(stairs, after);
    if (!is_notch) continue;
    first.in_notch = second.in_notch = true;
    first.notch_corner = point_of(first.start + before.direction) +
                         stairs.samples_of(before).back().offset * point_of(before.normal()) +
                         stairs.samples_of(after).front().offset * point_of(after.normal());
  }
}

}  // namespace

Staircase read_staircase(const LayerContext& context, const PixelRing& ring) {
  Staircase stairs;
  stairs.edges = edges_of(ring.points);
  if (stairs.edges.empty()) return stairs;
  stairs.samples = measure_sides(context, stairs.edges);
  mark_steps(stairs);
  mark_soft_flights(stairs);
  straighten_corners(stairs);
  mark_notches(stairs);
  return stairs;
}

}  // namespace purnel

/*
 * Finds the pixels inside rings: their sides along y become edges, each edge gives a crossing for
 * every row from 0 on that it spans, and sorted crossings are paired into spans.
 */
#include "tracer/outlines/ring_spans.h"

#include <algorithm>
#include <utility>

namespace purnel {

std::vector<VerticalEdge> ring_vertical_edges(std::span<const PixelCorner> ring) {
  std::vector<VerticalEdge> edges;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    PixelCorner from = ring[i], to = ring[(i + 1) % ring.size()];
    if (from.x == to.x && from.y != to.y)
      edges.push_back({from.x, std::min(from.y, to.y), std::max(from.y, to.y)});
  }
  return edges;
}

std::vector<VerticalEdge> contour_vertical_edges(const PixelContour& contour) {
  std::vector<VerticalEdge> edges = ring_vertical_edges(contour.outer.points);
  for (const PixelRing& hole : contour.holes) {
    for (VerticalEdge edge : ring_vertical_edges(hole.points)) edges.push_back(edge);
  }
  return edges;
}

std::vector<PixelSpan> spans_inside(std::span<const VerticalEdge> edges) {
  std::vector<std::pair<std::int32_t, std::int32_t>> crossings;  // row and x
  for (const VerticalEdge& edge : edges) {
    for (std::int32_t y = std::max(edge.low_y, 0); y < edge.high_y; ++y) crossings.push_back({y, edge.x});
  }
  std::ranges::sort(crossings);

  std::vector<PixelSpan> spans;
  for (std::size_t i = 0; i + 1 < crossings.size(); ++i) {
    auto [y, enters] = crossings[i];
    if (crossings[i + 1].first != y) continue;
    // Takes the second crossing of the pair as well, so holes drop out: crossings at 0, 2, 4 and 6
    // give 0 to 2 and 4 to 6. A pair at -3 and -1 becomes 0 to -1 and is dropped.
    PixelSpan span = {y, std::max(enters, 0), crossings[++i].second};
    if (span.start < span.end) spans.push_back(span);
  }
  return spans;
}

}  // namespace purnel

#include "geom/winding.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr std::size_t most_bands = 4096;
constexpr std::size_t most_copies = 8;  // of each edge, on average

/// What one edge adds to the winding number of a point. Every inside test of the program comes down to this.
int crossing(Point from, Point to, Point p) {
  double side = (to.x - from.x) * (p.y - from.y) - (p.x - from.x) * (to.y - from.y);
  if (from.y <= p.y && p.y < to.y) return side > 0 ? 1 : 0;
  if (to.y <= p.y && p.y < from.y) return side < 0 ? -1 : 0;
  return 0;
}

}  // namespace

int winding_number(const Ring& ring, Point point) {
  if (ring.size() < 3) return 0;
  int winding = crossing(ring.back(), ring.front(), point);
  for (std::size_t i = 1; i < ring.size(); ++i) winding += crossing(ring[i - 1], ring[i], point);
  return winding;
}

bool shape_contains(std::span<const Ring> rings, FillRule rule, Point point) {
  int winding = 0;
  for (const Ring& ring : rings) winding += winding_number(ring, point);
  return is_inside(winding, rule);
}

bool segment_inside_shape(std::span<const Ring> rings, FillRule rule, Point a, Point b, double step) {
  std::size_t count = count_pieces(distance(a, b), step);
  for (std::size_t k = 1; k < count; ++k) {
    double t = static_cast<double>(k) / static_cast<double>(count);
    if (!shape_contains(rings, rule, a + t * (b - a))) return false;
  }
  return true;
}

WindingIndex::WindingIndex(std::span<const Ring> rings, FillRule rule) : rule_(rule) {
  std::vector<Edge> edges;
  for (const Ring& ring : rings) {
    for (Point point : ring) {
      box_.min = {std::fmin(box_.min.x, point.x), std::fmin(box_.min.y, point.y)};
      box_.max = {std::fmax(box_.max.x, point.x), std::fmax(box_.max.y, point.y)};
    }
    if (ring.size() < 3) continue;
    Point from = ring.back();
    for (Point to : ring) {
      if (from.y < to.y || from.y > to.y) edges.push_back({from, to});
      from = to;
    }
  }

  // A tall edge is copied into every band that it crosses: fewer bands keep the copies within bounds.
  double height = box_.max.y - box_.min.y;
  bool is_flat = !(std::isfinite(height) && height > 0);
  std::size_t bands = is_flat ? 1 : std::clamp<std::size_t>(edges.size() / 2, 1, most_bands);
  for (;; bands /= 2) {
    band_count_ = bands;
    scale_ = bands > 1 ? static_cast<double>(bands) / height : 0;
    std::size_t copies = 0;
    for (const Edge& edge : edges) copies += last_band(edge) - first_band(edge) + 1;
    if (bands == 1 || copies <= most_copies * edges.size()) break;
  }

  band_starts_.assign(bands + 1, 0);
  for (const Edge& edge : edges) {
    for (std::size_t band = first_band(edge); band <= last_band(edge); ++band) ++band_starts_[band + 1];
  }
  std::partial_sum(band_starts_.begin(), band_starts_.end(), band_starts_.begin());
  band_edges_.resize(band_starts_.back());
  std::vector<std::uint32_t> next(band_starts_.begin(), band_starts_.end() - 1);
  for (const Edge& edge : edges) {
    for (std::size_t band = first_band(edge); band <= last_band(edge); ++band) {
      band_edges_[next[band]++] = edge;
    }
  }
}

std::size_t WindingIndex::band_of(double y) const {
  return std::min(to_count<std::size_t>((y - box_.min.y) * scale_), band_count_ - 1);
}

std::size_t WindingIndex::first_band(const Edge& edge) const {
  return band_of(std::min(edge.from.y, edge.to.y));
}

std::size_t WindingIndex::last_band(const Edge& edge) const {
  return band_of(std::max(edge.from.y, edge.to.y));
}

bool WindingIndex::contains(Point point) const {
  bool in_box =
      point.x >= box_.min.x && point.x <= box_.max.x && point.y >= box_.min.y && point.y <= box_.max.y;
  if (!in_box) return false;
  std::size_t band = band_of(point.y);
  int winding = 0;
  for (std::uint32_t i = band_starts_[band]; i < band_starts_[band + 1]; ++i) {
    winding += crossing(band_edges_[i].from, band_edges_[i].to, point);
  }
  return is_inside(winding, rule_);
}

}  // namespace purnel

#include "design/travel/nearby/sewn_segments.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/hash.h"
#include "design/travel/nearby/clustered_count.h"

namespace purnel {

namespace {

constexpr std::uint32_t none = 0xffffffff;
constexpr double smallest_cell = 20;
constexpr double most_cells_along = 100;

/// Where the way from `a` to `b` crosses the segment, as a share of its length.
std::optional<double> crossing(Point a, Point b, const Segment& segment) {
  auto [start, end] = segment;
  if (std::fmax(a.x, b.x) < std::fmin(start.x, end.x) || std::fmax(start.x, end.x) < std::fmin(a.x, b.x) ||
      std::fmax(a.y, b.y) < std::fmin(start.y, end.y) || std::fmax(start.y, end.y) < std::fmin(a.y, b.y)) {
    return std::nullopt;
  }
  double side_start = (start.y - a.y) * (b.x - a.x) - (start.x - a.x) * (b.y - a.y);
  double side_end = (end.y - a.y) * (b.x - a.x) - (end.x - a.x) * (b.y - a.y);
  if (!(side_start * side_end < 0)) return std::nullopt;
  double side_a = (a.y - start.y) * (end.x - start.x) - (a.x - start.x) * (end.y - start.y);
  double side_b = (b.y - start.y) * (end.x - start.x) - (b.x - start.x) * (end.y - start.y);
  if (!(side_a * side_b < 0)) return std::nullopt;
  return side_a / (side_a - side_b);
}

}  // namespace

SewnSegments::SewnSegments(const Box& box)
    : cells_(box, smallest_cell, most_cells_along), first_entry_(cells_.count(), none) {}

void SewnSegments::add(std::span<const Segment> segments) {
  for (const Segment& segment : segments) {
    auto number = static_cast<std::uint32_t>(segments_.size());
    segments_.push_back(segment);
    cells_.along(segment.from, segment.to, [&](std::size_t cell) {
      entries_.push_back({number, static_cast<std::uint32_t>(cell), first_entry_[cell]});
      first_entry_[cell] = static_cast<std::uint32_t>(entries_.size() - 1);
    });
  }
  seen_.resize(segments_.size(), 0);
}

void SewnSegments::truncate(std::size_t count) {
  for (; !entries_.empty() && entries_.back().segment >= count; entries_.pop_back())
    first_entry_[entries_.back().cell] = entries_.back().next;
  segments_.resize(std::min(count, segments_.size()));
}

std::uint64_t SewnSegments::fingerprint() const {
  Fingerprint key;
  for (auto [from, to] : segments_)
    for (double number : {from.x, from.y, to.x, to.y}) key.write_f64(number);
  return key.finish();
}

void SewnSegments::find_crossings(Point from, Point to, double walked, std::vector<double>& found) const {
  if (++count_number_ == 0) {
    std::fill(seen_.begin(), seen_.end(), 0);
    count_number_ = 1;
  }
  double size = distance(from, to);
  cells_.along(from, to, [&](std::size_t cell) {
    for (std::uint32_t entry = first_entry_[cell]; entry != none; entry = entries_[entry].next) {
      std::uint32_t number = entries_[entry].segment;
      if (seen_[number] == count_number_) continue;
      seen_[number] = count_number_;
      std::optional<double> share = crossing(from, to, segments_[number]);
      if (share) found.push_back(walked + size * *share);
    }
  });
}

std::size_t SewnSegments::count_crossings(std::span<const Point> path) const {
  if (segments_.empty()) return 0;
  std::vector<double> found;
  double walked = 0;
  for (std::size_t i = 1; i < path.size(); ++i) {
    find_crossings(path[i - 1], path[i], walked, found);
    walked += distance(path[i - 1], path[i]);
  }
  return found.empty() ? 0 : count_clustered_positions(std::move(found));
}

std::size_t SewnSegments::count_crossings(Point from, Point to) const {
  const Point path[] = {from, to};
  return count_crossings(path);
}

std::size_t count_crossings(Point from, Point to, std::span<const Segment> segments) {
  std::vector<double> found;
  double size = distance(from, to);
  for (const Segment& segment : segments) {
    std::optional<double> share = crossing(from, to, segment);
    if (share) found.push_back(size * *share);
  }
  return found.empty() ? 0 : count_clustered_positions(std::move(found));
}

}  // namespace purnel

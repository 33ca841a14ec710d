#include "stitch/satin/rails/find_rails.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/segment_index.h"

namespace purnel {

namespace {

struct DrawnLine {
  const LinePath* path = nullptr;
  Box box;
  SegmentIndex segments;  // with the closing one of a closed line
};

std::vector<DrawnLine> drawn_lines(std::span<const LinePath> paths) {
  std::vector<DrawnLine> lines;
  lines.reserve(paths.size());
  for (const LinePath& path : paths) {
    DrawnLine& line = lines.emplace_back();
    line.path = &path;
    line.box = box_around(path.points);
    if (path.closed && path.points.size() > 2)
      line.segments.add_ring(path.points);
    else
      line.segments.add_line(path.points);
  }
  return lines;
}

bool has_open_end_near(const LinePath& path, Point place) {
  if (path.closed || path.points.size() < 2) return false;
  return distance(place, path.points.front()) < 0.5 || distance(place, path.points.back()) < 0.5;
}

/// Lines that only meet end to end don't cross; a rung that ends on a rail does cross it.
bool segments_cross_apart(const Segment& s, const Segment& r, const LinePath& path_s,
                          const LinePath& path_r) {
  std::optional<LineCrossing> crossing = crossing_of(s, r);
  if (!crossing || !crossing->is_on_both()) return false;
  Point place = s.from + crossing->on_a * (s.to - s.from);
  return !(has_open_end_near(path_s, place) && has_open_end_near(path_r, place));
}

bool paths_cross(const DrawnLine& a, const DrawnLine& b) {
  if (!overlap(a.box, b.box)) return false;
  bool cross = false;
  a.segments.near_segments(b.segments, [&](std::size_t i, std::size_t j) {
    cross = segments_cross_apart(a.segments[i], b.segments[j], *a.path, *b.path);
    return !cross;
  });
  return cross;
}

/// The only line that line `i` doesn't cross; none when it misses several or none.
std::optional<std::size_t> only_miss(const std::vector<DrawnLine>& lines, std::size_t i) {
  std::optional<std::size_t> miss;
  for (std::size_t j = 0; j < lines.size(); ++j) {
    if (j == i || paths_cross(lines[std::min(i, j)], lines[std::max(i, j)])) continue;
    if (miss) return std::nullopt;
    miss = j;
  }
  return miss;
}

/// Pairs that miss each other while every other line crosses both. A rail misses nothing but its partner,
/// so among the many pieces of a traced drawing each line is done after two that it misses.
std::vector<RailPair> rail_candidates(std::span<const LinePath> paths) {
  std::vector<DrawnLine> lines = drawn_lines(paths);
  std::vector<std::optional<std::size_t>> misses(lines.size());
  for (std::size_t i = 0; i < lines.size(); ++i) misses[i] = only_miss(lines, i);
  std::vector<RailPair> pairs;
  for (std::size_t i = 0; i < lines.size(); ++i)
    if (misses[i] && *misses[i] > i && misses[*misses[i]] == i) pairs.push_back({i, *misses[i]});
  return pairs;
}

}  // namespace

RailPair find_rails(std::span<const LinePath> paths) {
  std::vector<double> lengths;
  lengths.reserve(paths.size());
  for (const LinePath& path : paths) lengths.push_back(polyline_length(path.points));

  std::vector<RailPair> candidates;
  if (paths.size() > 2) candidates = rail_candidates(paths);
  if (candidates.empty()) {
    std::vector<std::size_t> longest_first(paths.size());
    std::iota(longest_first.begin(), longest_first.end(), 0);
    std::stable_sort(longest_first.begin(), longest_first.end(),
                     [&](std::size_t i, std::size_t j) { return total_less(lengths[j], lengths[i]); });
    return {longest_first.at(0), longest_first.at(1)};
  }

  RailPair best = candidates[0];
  if (std::find(candidates.begin(), candidates.end(), RailPair{0, 1}) != candidates.end()) {
    best = {0, 1};
  } else {
    for (RailPair pair : candidates)
      if (lengths[pair.first] + lengths[pair.second] >= lengths[best.first] + lengths[best.second])
        best = pair;
  }
  if (lengths[best.second] > lengths[best.first]) std::swap(best.first, best.second);
  return best;
}

}  // namespace purnel

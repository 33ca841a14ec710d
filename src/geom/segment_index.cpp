/*
 * Keeps segments under two levels of circles, up to 12 neighbouring segments to a run and up to 16
 * runs to a block. Each add call appends its segments first and then files just those, so no
 * circle mixes the segments of two calls. A distance question measures one promising run, then
 * uses that result to pass over circles too far off to do better.
 */
#include "geom/segment_index.h"

#include <algorithm>
#include <limits>

#include "geom/box.h"
#include "geom/segment.h"

namespace purnel {

void SegmentIndex::add_line(std::span<const Point> line) {
  std::size_t first = segments_.size();
  for (std::size_t i = 1; i < line.size(); ++i) segments_.push_back({line[i - 1], line[i]});
  // A line of fewer than two points adds no segment, and then no run or block either.
  add_runs(first);
}

void SegmentIndex::add_ring(std::span<const Point> ring) {
  if (ring.empty()) return;
  std::size_t first = segments_.size();
  for (std::size_t i = 1; i < ring.size(); ++i) segments_.push_back({ring[i - 1], ring[i]});
  segments_.push_back({ring.back(), ring.front()});
  add_runs(first);
}

void SegmentIndex::add_runs(std::size_t first) {
  constexpr std::size_t run_size = 12, block_size = 16;
  constexpr double margin = 0.001;  // covers the rounding of whatever test follows
  std::size_t first_run = runs_.size();
  Polyline ends;
  for (; first < segments_.size(); first += run_size) {
    // The last run may be short: 30 new segments give runs of 12, 12 and 6.
    Run run{first, std::min(first + run_size, segments_.size()), {}, 0};
    ends.clear();
    for (std::size_t i = run.first; i < run.end; ++i)
      ends.insert(ends.end(), {segments_[i].from, segments_[i].to});
    Box box = box_around(ends);
    run.center = (box.min + box.max) / 2;
    run.radius = distance(box.min, box.max) / 2 + margin;
    runs_.push_back(run);
  }
  for (; first_run < runs_.size(); first_run += block_size) {
    // The block's circle sits on its first run's centre, so its radius must reach the far side of
    // each member circle, not just the centre.
    Run block{first_run, std::min(first_run + block_size, runs_.size()), runs_[first_run].center, 0};
    for (std::size_t i = block.first; i < block.end; ++i)
      block.radius =
          std::fmax(block.radius, distance(block.center, runs_[i].center) + runs_[i].radius + margin);
    blocks_.push_back(block);
  }
}

double SegmentIndex::distance_to(Point point) const {
  double nearest = std::numeric_limits<double>::infinity();
  auto may_be_nearer = [&](const Run& run) {
    Point way = run.center - point;
    double reach = nearest + run.radius;
    // Nothing in a circle is nearer than the way to its centre less the radius. Put as a negation,
    // a NaN counts as near and is measured.
    return !(dot(way, way) > reach * reach);
  };
  auto measure = [&](const Run& run) {
    double least_square = std::numeric_limits<double>::infinity();
    for (std::size_t i = run.first; i < run.end; ++i) {
      auto [from, to] = segments_[i];
      Point way = from + nearest_fraction(point, from, to) * (to - from) - point;
      least_square = std::min(least_square, dot(way, way));
    }
    nearest = std::min(nearest, std::sqrt(least_square));
  };
  if (blocks_.empty()) return nearest;

  // A good guess first: in list order a line that comes ever nearer would be measured all the way.
  auto nearest_center = [point](std::span<const Run> runs) {
    const Run* best = &runs.front();
    double least_square = std::numeric_limits<double>::infinity();
    for (const Run& run : runs) {
      double square = dot(run.center - point, run.center - point);
      if (!(square < least_square)) continue;
      least_square = square;
      best = &run;
    }
    return best;
  };
  const Run* block = nearest_center(blocks_);
  const Run* guess = nearest_center(std::span(runs_).subspan(block->first, block->end - block->first));
  measure(*guess);
  // The filter runs right before each visit, so every shorter distance found narrows the rest of
  // the search.
  visit_runs([&](const Run& run) { return &run != guess && may_be_nearer(run); }, measure);
  return nearest;
}

}  // namespace purnel

/*
 * Files the stitches of a design by the cells they pass through, so that questions about a place
 * look at few of them. The constructor first numbers the needle points and joins straight
 * stretches into segments, then files the indexes of those segments. Each cell's list is in sewing
 * order, and `in_cell` relies on that to cut out a stretch of time by binary search. `beside` and
 * `any_near` both read the cells through it.
 */
#include "checks/travel/stitch_grid.h"

#include <numeric>

#include "base/parallel.h"
#include "design/travel/segments.h"

namespace purnel {

namespace {

constexpr double smallest_cell = 40;  // a little more than a stitch
constexpr double most_cells_along = 512;

/// A hundred layers of fill. Beyond that only the latest count: nothing deeper shows, and the work stays
/// bounded.
constexpr std::size_t most_in_a_cell = 2000;

// What `beside` pays from the budget for each segment it gathers, repeats included.
constexpr double steps_to_sort_one = 4;

constexpr std::size_t segments_for_a_job = 1024;
// Limits the memory asked for in advance, not the number of segments: the list can still grow past
// it.
constexpr std::size_t most_reserved = 1 << 20;

}  // namespace

StitchGrid::StitchGrid(const StitchedDesign& design)
    : design_(design), cells_(design.extent().value_or(Box{}), smallest_cell, most_cells_along) {
  number_segments();
  file_segments();
}

// Numbers go on from run to run and block to block: after a run of 5 points, the next starts at 5.
// Neighbouring segments of a run share a needle point, but none joins two runs.
void StitchGrid::number_segments() {
  // Memory that is never written to costs nothing, and growing the list would cost more than filling it.
  segments_.reserve(std::min(
      std::reduce(design_.object_stitch_counts.begin(), design_.object_stitch_counts.end()), most_reserved));
  std::uint32_t number = 0;
  for (const ColorBlock& block : design_.blocks) {
    run_starts_.emplace_back();
    for (const StitchRun& run : block.runs) {
      // Entered for empty runs too, so that the indexes of a connection's block and run fit this
      // table.
      run_starts_.back().push_back(number);
      for (std::size_t start = 0, end = 0; start + 1 < run.points.size(); start = end) {
        end = end_of_straight(run.points, start);
        segments_.push_back({{run.points[start], run.points[end]},
                             number + static_cast<std::uint32_t>(start),
                             number + static_cast<std::uint32_t>(end),
                             block.color});
      }
      number += static_cast<std::uint32_t>(run.points.size());
    }
  }
}

// A counting sort. The jobs find cells in parallel, but their results are joined in job order,
// which keeps the segments of each cell in sewing order.
void StitchGrid::file_segments() {
  struct Pass {
    std::uint32_t cell;
    std::uint32_t segment;
  };
  auto passes_of_job = [this](std::size_t job) {
    std::vector<Pass> passes;
    passes.reserve(4 * segments_for_a_job);
    std::size_t end = std::min((job + 1) * segments_for_a_job, segments_.size());
    for (std::size_t i = job * segments_for_a_job; i < end; ++i) {
      cells_.along(segments_[i].from, segments_[i].to, [&](std::size_t cell) {
        passes.push_back({static_cast<std::uint32_t>(cell), static_cast<std::uint32_t>(i)});
      });
    }
    return passes;
  };
  // The extra job takes the remainder. 2048 segments make 3 jobs, of which the last finds nothing.
  std::vector<std::vector<Pass>> found =
      parallel_map(segments_.size() / segments_for_a_job + 1, passes_of_job);

  cell_starts_.resize(cells_.count() + 1);
  for (const std::vector<Pass>& passes : found) {
    // Counted one place further on, so that the sum below gives starts: counts of 2, 0 and 3
    // become 0, 2, 2, 5.
    for (Pass pass : passes) ++cell_starts_[pass.cell + 1];
  }
  std::partial_sum(cell_starts_.begin(), cell_starts_.end(), cell_starts_.begin());
  filed_.resize(cell_starts_.back());
  // A copy to advance while filling; `cell_starts_` itself must keep the starts for later
  // questions.
  std::vector<std::uint32_t> next_free = cell_starts_;
  for (const std::vector<Pass>& passes : found) {
    for (Pass pass : passes) filed_[next_free[pass.cell]++] = pass.segment;
  }
}

std::optional<Travel> StitchGrid::travel(const Connection& connection) const {
  if (connection.block >= design_.blocks.size()) return std::nullopt;
  const ColorBlock& block = design_.blocks[connection.block];
  if (connection.run >= block.runs.size() || block.runs[connection.run].points.empty()) return std::nullopt;
  std::span<const Point> points = block.runs[connection.run].points;
  // Both ends belong to the travel. Points 4 to 7 in a run that starts at number 100 give 4
  // points, numbered 104 to 107. The span points into the design and copies nothing.
  std::size_t start = connection.point_before, end = std::min(connection.point_after, points.size() - 1);
  if (end <= start) return std::nullopt;
  std::uint32_t base = run_starts_[connection.block][connection.run];
  return Travel{.points = points.subspan(start, end + 1 - start),
                .first = base + static_cast<std::uint32_t>(start),
                .last = base + static_cast<std::uint32_t>(end),
                .colour = block.color};
}

std::vector<const StitchSegment*> StitchGrid::beside(const Segment& stitch, SewingTime time) const {
  std::vector<const StitchSegment*> found;
  cells_.along(stitch.from, stitch.to, [&](std::size_t cell) {
    for (std::uint32_t i : in_cell(cell, time)) found.push_back(&segments_[i]);
  });
  spend(static_cast<double>(found.size()) * steps_to_sort_one);
  // A segment is found once for each shared cell. The pointers go into one vector, so sorting them
  // by address gives sewing order and brings the repeats together for `unique`.
  std::ranges::sort(found);
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

bool StitchGrid::is_near(const Segment& segment, Point point, double reach) {
  // Compares with the segment's bounding box first, which spares most distant candidates the exact
  // distance.
  auto is_off = [reach](double place, double a, double b) {
    return place + reach < std::min(a, b) || place - reach > std::max(a, b);
  };
  if (is_off(point.y, segment.from.y, segment.to.y) || is_off(point.x, segment.from.x, segment.to.x))
    return false;
  return distance_to_segment(point, segment.from, segment.to) <= reach;
}

std::span<const std::uint32_t> StitchGrid::in_cell(std::size_t cell, SewingTime time) const {
  auto begin = filed_.begin() + cell_starts_[cell], end = filed_.begin() + cell_starts_[cell + 1];
  // `first` and `last` both rise along a cell's list, so two binary searches are enough. For the
  // time 10 to 20, segments 8–10 and 20–25 fall out, while 10–14 and 14–20 stay.
  begin = std::partition_point(begin, end, [&](std::uint32_t i) { return segments_[i].first < time.from; });
  end = std::partition_point(begin, end, [&](std::uint32_t i) { return segments_[i].last <= time.to; });
  std::span<const std::uint32_t> all(begin, end);
  return all.last(std::min(all.size(), most_in_a_cell));
}

}  // namespace purnel

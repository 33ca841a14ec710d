#include "tracer/outlines/mask_contours.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "base/disjoint_sets.h"

namespace purnel {
namespace {

/// Member pixels side by side in one row. Regions are found among runs, which are far fewer than pixels.
/// `LabelRegions` does so too, but keeps a region for each pixel, which walking the boundaries doesn't need.
struct Run {
  std::int32_t y = 0;
  std::int32_t start = 0;
  std::int32_t end = 0;
};

/// All runs in reading order, united in `regions` where they share a side.
std::vector<Run> find_runs(std::span<const std::uint8_t> mask, std::int32_t width, std::int32_t height,
                           DisjointSets& regions) {
  std::vector<Run> runs;
  std::size_t above = 0;
  for (std::int32_t y = 0; y < height; ++y) {
    const std::uint8_t* row = mask.data() + static_cast<std::ptrdiff_t>(y) * width;
    const std::uint8_t* row_end = row + width;
    std::size_t first_in_row = runs.size();
    for (const std::uint8_t* at = row;;) {
      const std::uint8_t* start = std::find_if(at, row_end, [](std::uint8_t cell) { return cell != 0; });
      if (start == row_end) break;
      at = static_cast<const std::uint8_t*>(std::memchr(start, 0, static_cast<std::size_t>(row_end - start)));
      if (!at) at = row_end;
      Run run = {y, static_cast<std::int32_t>(start - row), static_cast<std::int32_t>(at - row)};
      runs.push_back(run);
      regions.add();
      while (above < first_in_row && runs[above].end <= run.start) ++above;
      for (std::size_t other = above; other < first_in_row && runs[other].start < run.end; ++other) {
        regions.unite(other, runs.size() - 1);
      }
    }
    above = first_in_row;
  }
  return runs;
}

/// Walks each boundary of a mask once.
class BoundaryWalker {
 public:
  BoundaryWalker(std::span<const std::uint8_t> mask, std::int32_t width, std::int32_t height)
      : mask_(mask), width_(width), height_(height), top_walked_(mask.size()) {}

  /// The first pixel of the run from `x` on whose top side is on a boundary not yet walked; else the run's
  /// end.
  std::int32_t next_start(const Run& run, std::int32_t x) const {
    for (; x < run.end; ++x) {
      if (run.y > 0) {
        const std::uint8_t* above = &mask_[index_of({x, run.y - 1})];
        const void* gap = std::memchr(above, 0, static_cast<std::size_t>(run.end - x));
        if (!gap) return run.end;
        x += static_cast<std::int32_t>(static_cast<const std::uint8_t*>(gap) - above);
      }
      if (!top_walked_[index_of({x, run.y})]) break;
    }
    return x;
  }

  /// Starts eastwards along the top side of the pixel at `start`.
  PixelRing walk(PixelCorner start) {
    PixelRing ring{{start}};
    PixelCorner at = start;
    for (int heading = east;;) {
      if (heading == east) top_walked_[index_of(at)] = true;
      PixelCorner step = steps[heading];
      ring.doubled_area += std::int64_t{at.x} * step.y - std::int64_t{at.y} * step.x;
      at = at + step;
      int next = heading_from(at, heading);
      if (next == east && at == start) return ring;
      if (next != heading) ring.points.push_back(at);
      heading = next;
    }
  }

 private:
  // Headings are numbered clockwise.
  static constexpr int east = 0;
  static constexpr PixelCorner steps[4] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  static constexpr PixelCorner pixel_ahead_right[4] = {{0, 0}, {-1, 0}, {-1, -1}, {0, -1}};

  std::size_t index_of(PixelCorner pixel) const {
    return static_cast<std::size_t>(std::int64_t{pixel.y} * width_ + pixel.x);
  }

  bool is_member(PixelCorner pixel) const {
    return pixel.x >= 0 && pixel.y >= 0 && pixel.x < width_ && pixel.y < height_ && mask_[index_of(pixel)];
  }

  /// A right turn comes first, so the walk never crosses to a pixel that only touches a corner.
  int heading_from(PixelCorner corner, int heading) const {
    int right = (heading + 1) % 4, left = (heading + 3) % 4;
    if (!is_member(corner + pixel_ahead_right[heading])) return right;
    return is_member(corner + pixel_ahead_right[left]) ? left : heading;
  }

  std::span<const std::uint8_t> mask_;
  std::int32_t width_;
  std::int32_t height_;
  std::vector<bool> top_walked_;
};

}  // namespace

std::vector<PixelContour> mask_contours(std::span<const std::uint8_t> mask, std::size_t width,
                                        std::size_t height) {
  constexpr std::size_t longest_side = std::numeric_limits<std::int32_t>::max();
  if (mask.empty() || width > longest_side || height > longest_side || width * height != mask.size())
    return {};
  auto columns = static_cast<std::int32_t>(width), rows = static_cast<std::int32_t>(height);

  DisjointSets regions;
  std::vector<Run> runs = find_runs(mask, columns, rows, regions);
  std::vector<std::size_t> region_of_run(runs.size());
  std::vector<PixelContour> contours;
  BoundaryWalker walker(mask, columns, rows);
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const Run& run = runs[i];
    std::size_t first = regions.first_of(i);
    region_of_run[i] = first == i ? contours.size() : region_of_run[first];
    if (first == i) contours.emplace_back();
    PixelContour& contour = contours[region_of_run[i]];
    contour.pixel_count += static_cast<std::uint64_t>(run.end - run.start);
    for (std::int32_t x = run.start; (x = walker.next_start(run, x)) < run.end;) {
      PixelRing ring = walker.walk({x, run.y});
      (ring.doubled_area > 0 ? contour.outer : contour.holes.emplace_back()) = std::move(ring);
    }
  }
  return contours;
}

}  // namespace purnel

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "design/travel/nearby/segment_cells.h"
#include "geom/point.h"
#include "geom/segment.h"

namespace purnel {

/// The stitches that an object shows so far, to count how often a way would cross them.
///
/// Segments are filed in square cells over the object's box; what lies outside goes into the cells at the
/// rim. Segments that only touch the way, or run along it, aren't crossed.
class SewnSegments {
 public:
  explicit SewnSegments(const Box& box);

  void add(std::span<const Segment> segments);
  bool empty() const { return segments_.empty(); }
  std::size_t size() const { return segments_.size(); }

  /// Takes back all that was added after the first `count` segments.
  void truncate(std::size_t count);

  /// Equal for equal segments in the same order.
  std::uint64_t fingerprint() const;

  /// How many threads the eye sees crossed: tight bundles count as a few.
  std::size_t count_crossings(std::span<const Point> path) const;
  std::size_t count_crossings(Point from, Point to) const;

 private:
  struct Entry {
    std::uint32_t segment;
    std::uint32_t cell;
    std::uint32_t next;  // in that cell
  };

  void find_crossings(Point from, Point to, double walked, std::vector<double>& found) const;

  SegmentCells cells_;
  std::vector<Segment> segments_;
  std::vector<std::uint32_t> first_entry_;  // of each cell
  std::vector<Entry> entries_;

  // Working space of one count: which segments it has looked at.
  mutable std::vector<std::uint32_t> seen_;
  mutable std::uint32_t count_number_ = 0;
};

/// The crossings of one way with segments that belong to no `SewnSegments`.
std::size_t count_crossings(Point from, Point to, std::span<const Segment> segments);

}  // namespace purnel

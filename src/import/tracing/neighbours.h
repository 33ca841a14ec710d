#pragma once

// Which regions lie around a speck or a gap, and how one of them takes it in.

#include <cstddef>
#include <map>
#include <span>
#include <vector>

#include "geom/polygons/shapes.h"
#include "geom/winding.h"
#include "import/tracing/traced_item.h"

namespace purnel {

struct Vote {
  std::size_t item = 0;
  std::size_t count = 0;
};

/// Built once for a list of items, then only read, from any number of threads.
class Neighbours {
 public:
  /// Items that are marked in `left_out` get no votes.
  Neighbours(std::span<const TracedItem> items, const std::vector<char>& left_out);

  /// Probes are set along the shape's outline, a little more than its mean width away, and each is a vote for
  /// the uppermost region there. In the order of their first votes.
  std::vector<Vote> votes_around(const Shape& rings, double mean_width_mm) const;

 private:
  struct Region {
    std::size_t item = 0;
    Box bounds;
    WindingIndex inside;
  };

  std::vector<Region> regions_;  // the uppermost first
};

/// What is to be added to which item.
using MergeList = std::map<std::size_t, std::vector<FilledShape>>;

void merge_into_items(std::vector<TracedItem>& items, MergeList merges, double scale);

}  // namespace purnel

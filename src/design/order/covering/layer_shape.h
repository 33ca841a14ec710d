#pragma once

#include <optional>

#include "document/design_object.h"
#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

/// Where any object lies on the cloth, not only a column between rails, to tell how near its stitches come to
/// those of another one. Only read once it is made, from any thread.
struct RailColumnRecord {
  SegmentIndex segments;               // of its paths, the column between its rails, or hand-placed stitches
  std::optional<WindingIndex> region;  // what they enclose; none for mere lines
  Polyline path_starts;                // one point of each path: it lies in a region if no edges meet
  double reach = 0;                    // of the stitches beyond the segments
};

/// Of an object of any kind.
RailColumnRecord object_rail_column(const DesignObject& object);
RailColumnRecord area_record(const Shape& rings, FillRule rule);

/// Whether a segment comes so near to a place. Adds to `looked_at` what that took.
bool comes_within(double reach, const SegmentIndex& segments, Point place, std::size_t& looked_at);

/// Whether the stitches of two objects overlap or come within `gap` of each other.
bool objects_touch(const RailColumnRecord& a, const RailColumnRecord& b, double gap);

/// The bare cloth between the stitches of two objects where it is narrowest.
double object_distance(const RailColumnRecord& a, const RailColumnRecord& b);

}  // namespace purnel

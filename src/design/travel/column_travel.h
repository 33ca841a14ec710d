#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "design/objects/object_stitches.h"
#include "design/travel/find_travel.h"
#include "geom/segment.h"

namespace purnel {

/// What a piece means for travel, settled before it is joined.
struct PiecePrep {
  std::optional<std::size_t> unsewn_part;  // the satin column that it is going to cover
  std::vector<Segment> segments;           // what stays in sight of it
  bool strict = false;                     // later pieces cover it, and what its travel crosses counts
};

/// `points` is the piece as it will be sewn. A piece of the object's last group stays in sight, and so does
/// one of a group that ends a section: no later group is sewn over them.
PiecePrep simplify_travel(const TravelContext& context, std::span<const Point> points,
                          const StitchPiece& piece, bool is_last_group, bool is_section_end);

/// A straight line onto the next satin column, which will cover it: the points strictly between the two.
/// None when too much of it lies beside the column or it crosses too much on the way.
std::optional<Polyline> straight_travel_split(TravelContext& context, Point from, Point to, std::size_t part);

}  // namespace purnel

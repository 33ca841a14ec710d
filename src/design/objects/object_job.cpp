#include "design/objects/object_job.h"

#include <algorithm>
#include <cmath>

#include "base/error.h"
#include "design/objects/fault_note.h"
#include "design/objects/fill_amount.h"
#include "design/objects/object_bounds.h"
#include "design/objects/piece_regions.h"
#include "design/objects/stitch_object.h"

namespace purnel {

namespace {

/// Stitches may fall `margin` beyond the points.
void check_reach(std::span<const Point> points, double margin, Point shift = {}) {
  for (Point point : points) {
    Point place = point + shift;
    if (!is_finite(place)) throw Error("one of its points isn't a number");
    if (std::max(std::abs(place.x), std::abs(place.y)) + margin > farthest_place) {
      throw Error("it reaches more than 10 m away");
    }
  }
}

void check_reach(const DesignObject& object, const ObjectOutline& outline) {
  check_reach({&object.origin, 1}, 0);
  if (object.edited) {
    for (const Polyline& ring : object.edited->rings) check_reach(ring, 0, object.origin);
  }
  double margin = object_reach(object) + 10 * object.params.pull.value_or(0);
  for (const Ring& ring : outline.rings) check_reach(ring, margin);
  for (const LinePath& line : outline.lines) check_reach(line.points, margin);
}

}  // namespace

bool is_beyond_sewing(const DesignObject& object, const PlanSettings& settings) {
  bool fits = false;
  unless_it_fails([&] {
    check_reach(object, object.outline);
    fits = fill_amount(object, object.outline, settings) <= most_stitches_in_design;
  });
  return !fits;
}

ObjectStitches stitch_object_job(const DesignObject& object, const ObjectOutline& outline,
                                 const PlanSettings& settings, bool has_room,
                                 std::shared_ptr<const ObjectAnalysis> analysis) {
  try {
    check_reach(object, outline);
    if (!has_room) throw Error("the design would have more than 30 million stitches");
    ObjectStitches stitches =
        within_share([&] { return stitch_object(object, outline, settings, std::move(analysis)); });
    for (PieceGroup& group : stitches.groups) {
      std::erase_if(group, [](const StitchPiece& piece) { return piece.points.empty(); });
    }
    if (object.params.kind.value_or(StitchKind::Fill) == StitchKind::Fill) {
      stitches.piece_regions = piece_regions(stitches);
    }
    return stitches;
  } catch (...) {
    ObjectStitches nothing;
    nothing.notes.push_back(fault_note());
    return nothing;
  }
}

}  // namespace purnel

#include "design/objects/object_job.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/error.h"
#include "design/objects/fault_note.h"
#include "design/objects/fill_amount.h"
#include "design/objects/object_bounds.h"
#include "design/objects/piece_regions.h"
#include "design/objects/stitch_object.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// Far more than fits into the largest hoop. The budget would refuse such an object too, but only after it
/// has taken its share from the rest of the design.
constexpr double most_foreseen_stitches = 3e6;

/// What it takes to join a piece to others, to check it, and to write and draw it.
double cost_to_the_end(const StitchPiece& piece) {
  constexpr double steps_per_piece = 1000, steps_per_stitch = 120;
  constexpr double steps_per_length = 0.5;  // long stitches are cut up for the machine, and cross many others
  return steps_per_piece + static_cast<double>(piece.points.size()) * steps_per_stitch +
         polyline_length(piece.points) * steps_per_length;
}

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
    fits = fill_amount(object, object.outline, settings) <= most_foreseen_stitches;
  });
  return !fits;
}

ObjectStitches stitch_object_job(const DesignObject& object, const ObjectOutline& outline,
                                 const PlanSettings& settings,
                                 std::shared_ptr<const ObjectAnalysis> analysis) {
  try {
    check_reach(object, outline);
    if (!(fill_amount(object, outline, settings) <= most_foreseen_stitches))
      throw Error("it would have millions of stitches");
    Budget share = Budget::share();
    ObjectStitches stitches = stitch_object(object, outline, settings, std::move(analysis));
    for (PieceGroup& group : stitches.groups) {
      std::erase_if(group, [](const StitchPiece& piece) { return piece.points.empty(); });
      for (const StitchPiece& piece : group) spend(cost_to_the_end(piece));
    }
    if (kind_of(object.params) == StitchKind::Fill) {
      find_piece_regions(stitches);
    }
    return stitches;
  } catch (...) {
    ObjectStitches nothing;
    nothing.notes.push_back({fault_note(), Outcome::LeftOut});
    nothing.has_failed = true;
    return nothing;
  }
}

}  // namespace purnel

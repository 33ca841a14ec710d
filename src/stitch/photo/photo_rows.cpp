/*
 * Turns a prepared photo into runs of stitches. The rows are laid in an upright rectangle measured
 * in mm, by way of a darkness map and a list of row lines, and are either joined whole or cut to
 * the places that are kept. Only afterwards does `placed_runs` carry the points into the design,
 * so a turned or sheared frame needs nothing special while sewing. Sizes are checked before
 * anything is divided by them.
 */
#include "stitch/photo/photo_rows.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/error.h"
#include "geom/winding.h"
#include "stitch/photo/photo_frame.h"

namespace purnel {

namespace {

/// A second or two of inside tests. A frame of 20 cm may have an outline that each row crosses 4,000 times.
constexpr double most_edge_visits = 1e9;
constexpr double steps_per_edge_visit = 0.12;
constexpr double steps_per_row_step = 3;

bool is_sewable_side(double mm) {
  // NaN fails the comparison, so it is refused as well.
  return mm >= smallest_photo_mm && mm <= largest_photo_mm;
}

void check_sides(double width_mm, double height_mm) {
  if (!is_sewable_side(width_mm) || !is_sewable_side(height_mm))
    throw Error("a photo is sewn 5 to 1000 mm across");
}

/// Each step along a row looks at all edges at its height.
void pay_for_cutting(std::span<const Ring> rings, double width_mm, double spacing) {
  double edges_height_mm = 0;
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; i < ring.size(); ++i)
      edges_height_mm += std::abs(ring[(i + 1) % ring.size()].y - ring[i].y) / 10;
  }
  // An upright square outline of 100 mm has 200 mm of edge height. With rows 1.6 mm apart that is
  // 125 crossings, each looked at in 1000 steps: 125,000 visits.
  const double visits = edges_height_mm / spacing * width_mm / row_step;
  if (visits > most_edge_visits) throw Error("its outline is too intricate for a photo of this size");
  spend(visits * steps_per_edge_visit);
}

/// Each point where `place` puts it, on whole 0.1 mm. Points that meet there become one, and a run of one is
/// dropped.
template <class Place>
std::vector<Polyline> placed_runs(std::vector<Polyline> runs, const Place& place) {
  for (Polyline& run : runs) {
    for (Point& point : run) {
      const Point exact = place(point);
      point = {std::round(exact.x), std::round(exact.y)};
    }
    // Rounding has to come first, as `unique` only joins neighbours that are exactly equal.
    run.erase(std::unique(run.begin(), run.end()), run.end());
  }
  std::erase_if(runs, [](const Polyline& run) { return run.size() < 2; });
  return runs;
}

}  // namespace

LaidRows lay_photo_rows(const PreparedPhoto& photo, double width_mm, double height_mm,
                        const PhotoSettings& settings, const InsideTest& inside) {
  check_sides(width_mm, height_mm);
  const PhotoSettings usable = within_ranges(settings);
  // The limited spacing is at least 0.8, so this can't divide by zero.
  spend(height_mm / usable.spacing * width_mm / row_step * steps_per_row_step);
  const std::shared_ptr<const DarknessMap> map =
      photo_darkness_map(photo, width_mm, height_mm, usable.spacing / 2, usable.remove_background,
                         usable.tolerance, usable.dark_fabric);
  const RowContext context(*map, usable);
  const std::vector<PhotoRow> rows = photo_row_lines(context);
  // A map with `keep` has places to leave out even without an outline, so it takes the cutting
  // way.
  if (!inside && !map->keep) return sew_whole_rectangle(context, rows);

  LaidRows laid = sew_cut_rows(context, rows, inside);
  if (laid.runs.empty()) {
    throw Error(map->keep ? "with its background gone there's nothing of the photo left to sew"
                          : "there's too little inside its frame to sew");
  }
  return laid;
}

PhotoRows photo_rows(const PreparedPhoto& photo, const PhotoSettings& settings) {
  if (!is_sewable_side(settings.width)) throw Error("a photo is sewn 5 to 1000 mm wide");
  // A photo of 400 × 300 pixels sewn 100 mm wide is 75 mm high; `lay_photo_rows` checks that
  // height.
  const double height = settings.width * photo.source_height / photo.source_width;
  LaidRows laid = lay_photo_rows(photo, settings.width, height, settings);
  return {placed_runs(std::move(laid.runs), [](Point mm) { return 10 * mm; }), laid.row_count, settings.width,
          height};
}

std::vector<Polyline> photo_object_rows(const PreparedPhoto& photo, std::span<const Ring> rings,
                                        FillRule rule, const PhotoSettings& settings) {
  const std::optional<PhotoFrame> frame = photo_frame(rings, photo.proportion());
  if (!frame) throw Error("it has no frame");
  const Point top = frame->top_edge, left = frame->left_edge;
  const double width_mm = length(top) / 10, height_mm = length(left) / 10;
  check_sides(width_mm, height_mm);
  // A sheared frame may be thinner than either of its sides is long.
  const double thinnest_mm = std::abs(cross(top, left)) / std::max(length(top), length(left)) / 10;
  check_sides(width_mm, std::min(thinnest_mm, height_mm));

  auto in_design = [&](Point mm) { return frame->origin + mm.x / width_mm * top + mm.y / height_mm * left; };
  InsideTest inside;
  if (!frame->is_exact) {
    pay_for_cutting(rings, width_mm, within_ranges(settings).spacing);
    // The closure owns the index but refers to `in_design` and the frame, so it mustn't outlive
    // this call.
    inside = [&, outline = WindingIndex(rings, rule)](Point mm) { return outline.contains(in_design(mm)); };
  }
  return placed_runs(lay_photo_rows(photo, width_mm, height_mm, settings, inside).runs, in_design);
}

}  // namespace purnel

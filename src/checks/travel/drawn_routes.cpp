/*
 * Samples each `Via` connection at the middle of short pieces and reports a note when enough of
 * the thread stands out. `check_drawn_routes` gets the needle points from the grid,
 * `route_exposure` adds up what shows, and `route_message` puts the sums into words. Coordinates
 * are in tenths of a millimetre, while the sums and the limits ending in `_mm` are in millimetres.
 */
#include "checks/travel/drawn_routes.h"

#include <fmt/core.h>

#include "design/travel/routes/blend_route.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr double longest_sample = 5;
constexpr double hiding_reach = 2.5;  // of a later stitch
constexpr double ground_reach = 3;    // of an earlier one
constexpr double least_shown_mm = 2;
constexpr double least_bare_mm = 1;

struct RouteExposure {
  double total_mm = 0;
  double bare_mm = 0;
  double shown_mm = 0;  // each piece weighted by how much it stands out
  double most_weight = 0;
  Point at;  // the last place with that weight
};

/// The stitch that was sewn last at a point before the route came; none on bare cloth.
const StitchSegment* stitch_under(const StitchGrid& grid, Point point, const Travel& route) {
  const StitchSegment* top = nullptr;
  // The visitor gives false so that the search goes on through all candidates. The highest `first`
  // is the stitch sewn last, and seeing one twice changes nothing.
  grid.any_near(point, ground_reach, before(route), [&](const StitchSegment& segment) {
    if (!top || segment.first > top->first) top = &segment;
    return false;
  });
  return top;
}

RouteExposure route_exposure(const StitchGrid& grid, const Travel& route, Rgb cloth) {
  RouteExposure seen;
  Lab thread = srgb_to_lab(route.colour);
  for (std::size_t i = 1; i < route.points.size(); ++i) {
    Point from = route.points[i - 1], way = route.points[i] - from;
    if (length(way) < 1e-9) continue;
    auto pieces = static_cast<double>(count_pieces(length(way), longest_sample));
    double piece_mm = length(way) / pieces / 10;
    // Samples lie in the middle of their pieces: with 3 pieces they are at 1/6, 1/2 and 5/6 of the
    // way.
    for (double piece = 0.5; piece < pieces; ++piece) {
      Point middle = from + way * (piece / pieces);
      seen.total_mm += piece_mm;
      // A hidden piece counts towards the total but not towards what is bare or shown.
      if (grid.any_near(middle, hiding_reach, after(route))) continue;
      const StitchSegment* under = stitch_under(grid, middle, route);
      if (!under) seen.bare_mm += piece_mm;
      double weight = exposure(thread, under ? under->colour : cloth);
      seen.shown_mm += weight * piece_mm;
      // An equal weight passes, so `at` is set by the first open piece even if its weight is 0.
      if (weight < seen.most_weight) continue;
      seen.most_weight = weight;
      seen.at = middle;
    }
  }
  return seen;
}

std::string route_message(const RouteExposure& seen) {
  std::string bare =
      seen.bare_mm >= least_bare_mm ? fmt::format(", {:.0f} mm of it on bare cloth", seen.bare_mm) : "";
  return fmt::format(
      "Drawn thread route shows: {:.0f} of its {:.0f} mm stands out{}. Lead via= over a like color, or "
      "take it away.",
      seen.shown_mm, seen.total_mm, bare);
}

}  // namespace

void check_drawn_routes(const StitchedDesign& design, const StitchGrid& grid, Rgb cloth,
                        std::vector<Finding>& findings) {
  for (const Connection& connection : design.connections) {
    std::optional<Travel> route = connection.kind == TravelKind::Via ? grid.travel(connection) : std::nullopt;
    if (!route) continue;
    RouteExposure seen = route_exposure(grid, *route, cloth);
    if (seen.shown_mm < least_shown_mm) continue;
    findings.push_back({.object = connection.object,
                        .at = seen.at,
                        .message = route_message(seen),
                        .severity = Severity::Note});
  }
}

}  // namespace purnel

#include "design/objects/kinds/applique_object.h"

#include <algorithm>

#include "design/objects/pattern_settings.h"
#include "design/satin/crossing_rings.h"
#include "design/stitch_lengths.h"
#include "geom/winding.h"
#include "stitch/lines/running_stitch.h"
#include "stitch/satin/column/width_rules.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/sewing/satin_stitches.h"

namespace purnel {

namespace {

constexpr double placement_length = 25;
constexpr double tack_down_width = 12;
constexpr double tack_down_spacing = 25;

StitchPiece satin_round(const Ring& ring, double width, double share_inside, const SatinSettings& settings) {
  return one_way_piece(satin_column(column_along_path(ring, true, width, share_inside), settings, {}));
}

PieceGroup placement(const Shape& rings) {
  PieceGroup pieces;
  for (const Ring& ring : rings) pieces.push_back(loop_piece(running_stitch(ring, true, placement_length)));
  return pieces;
}

PieceGroup tack_down(const Shape& rings) {
  SatinSettings satin;
  satin.spacing = tack_down_spacing;
  satin.short_stitches = satin.even = false;
  PieceGroup pieces;
  for (const Ring& ring : rings) pieces.push_back(satin_round(ring, tack_down_width, 0.5, satin));
  return pieces;
}

bool is_hole(const Ring& ring, const Shape& rings) {
  auto is_around = [&ring](const Ring& other) {
    return &other != &ring && is_inside(winding_number(other, ring.front()), FillRule::EvenOdd);
  };
  return std::count_if(rings.begin(), rings.end(), is_around) % 2 != 0;
}

PieceGroup cover(const Shape& rings, const Params& params, const PlanSettings& settings) {
  auto [width, share_inside] = applique_cover(params);
  SatinSettings satin;
  satin.spacing = spacing_or(params, spacing_factor(width / 10) * settings.fabric.satin_spacing);
  satin.pull = satin_pull(params, settings);
  satin.short_stitches = params.short_stitches.value_or(true);
  satin.even = params.even.value_or(true);
  if (params.underlay != false) satin.underlay = satin_underlay::center;
  PieceGroup pieces;
  for (const Ring& ring : rings) {
    // The cloth lies outside a hole's ring.
    pieces.push_back(satin_round(ring, width, is_hole(ring, rings) ? 1 - share_inside : share_inside, satin));
  }
  return pieces;
}

}  // namespace

ObjectStitches applique_object(const DesignObject& object, const ObjectOutline& outline,
                               const PlanSettings& settings) {
  Shape rings = edge_of_shape(outline.rings, outline.fill_rule);
  std::erase_if(rings, [](const Ring& ring) { return ring.size() < 3; });

  std::optional<AppliqueStep> only = object.params.step;
  ObjectStitches stitches;
  if (!only || only == AppliqueStep::Placement) stitches.groups.push_back(placement(rings));
  if (!only || only == AppliqueStep::TackDown) stitches.groups.push_back(tack_down(rings));
  if (!only || only == AppliqueStep::Cover) stitches.groups.push_back(cover(rings, object.params, settings));
  if (!only) stitches.stops = {1, 2};
  return stitches;
}

}  // namespace purnel

#include "design/objects/kinds/fill_with_underlay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "design/objects/kinds/guide_line.h"
#include "design/objects/pattern_settings.h"
#include "design/stitch_lengths.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "stitch/fill/guided/guided_fill.h"
#include "stitch/lines/running_stitch.h"

namespace purnel {

namespace {

constexpr double edge_walk_length = 20;
constexpr double underlay_length = 30;
constexpr double smallest_edge_walk = 100;  // 1 mm²: less has no room for a walk
constexpr std::uint32_t top_stagger = 4;

FillUnderlayFlags underlay_of(const Params& params, const FabricPreset& fabric) {
  // Rows that thin out would show what lies under them.
  if (params.underlay == false || fade_of(params) != 0) return 0;
  if (params.fill_underlay) return *params.fill_underlay;
  return fabric.edge_walk ? fill_underlay::rows | fill_underlay::walk : fill_underlay::rows;
}

/// A running stitch just inside the edges, which the ends of the top rows hold on to.
PieceGroup edge_walk(std::span<const Ring> rings, FillRule rule, const Params& params) {
  double inset = params.underlay_inset ? 10 * *params.underlay_inset : 5;
  PieceGroup group;
  for (const Ring& ring : offset_shape(rings, rule, -inset)) {
    if (ring.size() < 3 || std::abs(signed_area(ring)) <= smallest_edge_walk) continue;
    group.push_back(reversed_points(running_stitch(ring, true, edge_walk_length)));
  }
  return group;
}

}  // namespace

std::vector<PieceGroup> fill_with_underlay(std::span<const Ring> rings, FillRule rule,
                                           const DesignObject& object, const PlanSettings& settings,
                                           std::optional<Point> end) {
  const Params& params = object.params;
  const FabricPreset& fabric = settings.fabric;

  Polyline guide = guide_line(object);

  FillSettings top;
  top.motif = object_motif(object);
  top.angle = row_angle(params);
  top.spacing = row_spacing(params, settings);
  top.len = fill_length(params, settings);
  top.pull = fill_pull(params, settings);
  top.min_stitch = settings.min_stitch;
  top.origin = object.origin;
  top.fade = fade_of(params);
  top.stagger = top_stagger;
  top.reverse = settings.cap_order;

  std::vector<PieceGroup> groups;
  FillUnderlayFlags underlay = underlay_of(params, fabric);
  if (underlay & fill_underlay::walk) {
    PieceGroup walk = edge_walk(rings, rule, params);
    if (!walk.empty()) groups.push_back(std::move(walk));
  }
  if (underlay & fill_underlay::rows) {
    FillSettings across = top;
    across.motif.reset();
    if (guide.empty()) across.angle += std::numbers::pi / 2;
    across.spacing = 10 * fabric.underlay_spacing;
    across.len = underlay_length;
    across.inset = params.underlay_inset ? 10 * *params.underlay_inset : 4;
    across.pull = 0;
    across.stagger = 1;
    std::vector<Polyline> runs = guide.empty()
                                     ? fill_rows(rings, rule, across).runs
                                     : guided_fill_rows(rings, rule, across, guide, GuidedRows::Across);
    if (!runs.empty()) groups.push_back(pieces_of(std::move(runs), reversed_points));
  }

  FillRows rows = guide.empty() ? fill_rows(rings, rule, top, end)
                                : FillRows{guided_fill_rows(rings, rule, top, guide, GuidedRows::Along)};
  PieceGroup& top_rows = groups.emplace_back();
  for (std::size_t i = 0; i < rows.runs.size(); ++i) {
    // The last ones are laid out to finish at the end point.
    bool is_fixed = i + rows.end_runs >= rows.runs.size();
    Polyline& run = rows.runs[i];
    top_rows.push_back(is_fixed ? one_way_piece(std::move(run)) : reversed_points(std::move(run)));
  }
  return groups;
}

double bare_share(const DesignObject& object, const ObjectOutline& sewn, const PlanSettings& settings) {
  if (!guide_line(object).empty()) return 0;
  FillSettings rows;
  rows.angle = row_angle(object.params);
  rows.spacing = row_spacing(object.params, settings);
  rows.origin = object.origin;
  return bare_share(sewn.rings, sewn.fill_rule, rows);
}

}  // namespace purnel

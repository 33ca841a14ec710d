#include "design/objects/kinds/pattern_object.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>

#include "design/objects/object_bounds.h"
#include "design/objects/outline_point.h"
#include "design/objects/pattern_settings.h"
#include "design/stitch_lengths.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/winding.h"
#include "stitch/lines/running_stitch.h"
#include "stitch/pattern_limits.h"
#include "stitch/patterns/cross_stitch.h"
#include "stitch/patterns/inset_levels.h"
#include "stitch/patterns/meander.h"
#include "stitch/patterns/motif_tiling.h"
#include "stitch/patterns/ring_families.h"
#include "stitch/patterns/ripple.h"
#include "stitch/patterns/round_spiral.h"
#include "stitch/patterns/tartan.h"

namespace purnel {

namespace {

constexpr std::size_t most_contour_levels = 1000;
constexpr double shortest_motif_piece = 10;

ObjectStitches covering(const ObjectOutline& outline, std::vector<PieceGroup> groups) {
  ObjectStitches stitches;
  stitches.groups = std::move(groups);
  stitches.area = FilledShape{outline.rings, outline.fill_rule};
  return stitches;
}

ObjectStitches covering(const ObjectOutline& outline, PieceGroup group) {
  ObjectStitches stitches = covering(outline, std::vector<PieceGroup>(1));
  stitches.groups[0] = std::move(group);
  return stitches;
}

ObjectStitches refused(std::string_view what, PatternLimit most, std::string_view of_what,
                       std::string_view remedy) {
  ObjectStitches stitches;
  stitches.notes.push_back({"This " + std::string(what) + " isn't sewn: it would take more than " +
                                most.in_words + " " + std::string(of_what) + ". Make the shape smaller, or " +
                                std::string(remedy) + ".",
                            Outcome::LeftOut});
  return stitches;
}

/// Where the object says that it starts, or else amid the points of the largest ring.
Point spiral_centre(const DesignObject& object, const ObjectOutline& outline) {
  if (object.params.start) {
    if (std::optional<Point> start = outline_point_at(object.outline, *object.params.start)) return *start;
  }
  const Ring* largest = largest_ring(outline.rings);
  if (!largest) return {};
  Point sum;
  for (Point point : *largest) sum += point;
  return sum / static_cast<double>(largest->size());
}

PieceGroup contour_fill(const DesignObject& object, const ObjectOutline& outline, double spacing,
                        double stitch_length) {
  Box bounds = object_bounds(object);
  if (outline.rings.empty() || is_empty(bounds)) return {};
  Point centre = spiral_centre(object, outline);
  Point to_far_corner{std::max(centre.x - bounds.min.x, bounds.max.x - centre.x),
                      std::max(centre.y - bounds.min.y, bounds.max.y - centre.y)};
  RoundSpiral spiral{centre, length(to_far_corner) + spacing, spacing, stitch_length};
  std::vector<Polyline> lines = round_spiral_fill(outline.rings, outline.fill_rule, spiral);
  return pieces_of(std::move(lines), reversed_points);
}

/// A ring in the middle of an area in which nothing else will be sewn, if it is clearly wider than `spacing`.
Shape ring_between(const OverlayPolygon& bare, double spacing) {
  constexpr double widest_gap = 1.4, part_way = 0.4;  // half way, nothing would be left to follow
  const double gap = 2 * shape_area(bare) / outline_length(bare);
  if (!(gap > widest_gap * spacing)) return {};
  Shape rings = offset_normalized(bare, -part_way * gap);
  auto is_round_hole = [](const Ring& ring) { return signed_area(ring) < 0; };
  // Between an edge and a hole one ring is enough.
  if (std::ranges::any_of(rings, is_round_hole)) std::erase_if(rings, std::not_fn(is_round_hole));
  return rings;
}

/// Where a part of the shape has no room for the next level, its innermost rings may lie nearly two spacings
/// apart.
void add_rings_between(std::vector<Shape>& levels, double spacing) {
  levels.emplace_back();
  for (std::size_t i = levels.size() - 1; i-- > 0;) {  // from within, so that no added ring gets one
    Shape added;
    for (const OverlayPolygon& part : overlay_normalized(levels[i])) {
      const Box box = box_around(part);
      auto is_within = [&](const Ring& ring) {
        return holds(box, ring.front()) && shape_contains(part, FillRule::NonZero, ring.front());
      };
      if (std::ranges::none_of(levels[i + 1], is_within))
        std::ranges::move(ring_between(part, spacing), std::back_inserter(added));
    }
    std::ranges::move(added, std::back_inserter(levels[i + 1]));
  }
  if (levels.back().empty()) levels.pop_back();
}

/// A group for each ring, so that those of a family keep their order. The thread goes from one family to the
/// nearest.
ObjectStitches contour_run(const ObjectOutline& outline, double spacing, double stitch_length) {
  std::vector<Shape> levels = inset_levels(outline.rings, outline.fill_rule, spacing, most_contour_levels);
  add_rings_between(levels, spacing);
  const std::vector<Shape> families = ring_families(std::move(levels));
  ObjectStitches stitches = covering(outline, std::vector<PieceGroup>{});
  for (std::size_t i = 0; i < families.size(); ++i) {
    for (const Ring& ring : families[i]) {
      stitches.section_ends.push_back(stitches.groups.size());
      stitches.groups.push_back({loop_piece(running_stitch(ring, true, stitch_length))});
      stitches.piece_regions.push_back({i});
    }
  }
  return stitches;
}

}  // namespace

ObjectStitches contour_object(const DesignObject& object, const ObjectOutline& outline,
                              const PlanSettings& settings) {
  double spacing = contour_spacing(object.params);
  double stitch_length = run_length(object.params, settings);
  return object.params.spiral == true
             ? covering(outline, contour_fill(object, outline, spacing, stitch_length))
             : contour_run(outline, spacing, stitch_length);
}

ObjectStitches meander_object(const DesignObject& object, const ObjectOutline& outline,
                              const PlanSettings& settings) {
  double step = std::max(spacing_or(object.params, 3), 10.0);
  std::optional<std::vector<Polyline>> lines = meander_fill(
      outline.rings, outline.fill_rule, step, run_length(object.params, settings), object.uid + 1);
  if (!lines) return refused("meander", most_meander_points, "grid points", "its spacing wider");
  return covering(outline, pieces_of(std::move(*lines), reversed_points));
}

ObjectStitches ripple_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings) {
  double spacing = std::max(spacing_or(object.params, 2.5), 5.0);
  bool spiral = object.params.spiral == true;
  std::vector<Polyline> lines =
      ripple_fill(outline.rings, outline.fill_rule, spacing, run_length(object.params, settings), spiral);
  return covering(outline, pieces_of(std::move(lines), spiral ? reversed_points : loop_piece));
}

ObjectStitches cross_object(const DesignObject& object, const ObjectOutline& outline) {
  std::optional<std::vector<Polyline>> lines =
      cross_stitch(outline.rings, outline.fill_rule, cross_cell(object.params));
  if (!lines) return refused("cross stitch", most_cross_cells, "cells", "its cells larger");
  // No area: between crosses that don't touch there is nothing to hide thread.
  ObjectStitches stitches;
  // A line that is begun elsewhere has the other half of some crosses on top, so only `start=` does that.
  bool has_place = object.params.start || object.params.end;
  stitches.groups.push_back(pieces_of(std::move(*lines), has_place ? loop_piece : one_way_piece));
  return stitches;
}

ObjectStitches tartan_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings) {
  TartanSettings tartan{.sett = tartan_sett(object, object.thread_rgb),
                        .spacing = row_spacing(object.params, settings),
                        .stitch_length = fill_length(object.params, settings),
                        .angle = row_angle(object.params),
                        .min_stitch = settings.min_stitch};
  for (auto& [colour, width] : tartan.sett) width *= 10;
  std::optional<std::vector<ColourRows>> colours = tartan_fill(outline.rings, outline.fill_rule, tartan);
  if (!colours) return refused("tartan", most_tartan_bands, "bands", "its stripes wider");

  ObjectStitches stitches = covering(outline, std::vector<PieceGroup>{});
  for (ColourRows& entry : *colours) {
    stitches.group_colours.push_back({stitches.groups.size(), entry.colour});
    stitches.groups.push_back(pieces_of(std::move(entry.rows), reversed_points));
  }
  return stitches;
}

ObjectStitches motif_object(const DesignObject& object, const ObjectOutline& outline,
                            const PlanSettings& settings, const Motif& motif) {
  std::optional<std::vector<Polyline>> lines =
      tile_motif(outline.rings, outline.fill_rule, motif, object.origin, run_length(object.params, settings),
                 shortest_motif_piece);
  ObjectStitches stitches = lines ? covering(outline, pieces_of(std::move(*lines), reversed_points))
                                  : refused("motif", most_motif_tiles, "tiles", "its tile larger");
  for (std::string& advice : motif_tiling_notes(motif)) stitches.notes.push_back({std::move(advice)});
  return stitches;
}

}  // namespace purnel

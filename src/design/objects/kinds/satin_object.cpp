/*
 * Turns the parts of a satin object into groups of stitch pieces in sewing order. satin_object has
 * add_fills sew the regions that are no columns, then calls satin_pieces once for the full width
 * or once for each colour. There each column, or its stripe, gets settings of its own from
 * settings_for, and satin_piece lays it out with them. sewn_spacing uses the same settings_for, so
 * a spacing can be had without sewing anything.
 */
#include "design/objects/kinds/satin_object.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "design/objects/kinds/fill_with_underlay.h"
#include "design/satin/satin_parts.h"
#include "design/stitch_lengths.h"
#include "geom/angles.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/width_rules.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/rails/drawn_rails.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/sewing/satin_stitches.h"

namespace purnel {

namespace {

// Underlay that is switched off wins over flags given for the satin; without either, the width
// decides by the fabric's thresholds.
SatinUnderlayFlags underlay_of(const Params& params, const FabricPreset& fabric, double width_mm) {
  if (params.underlay == false) return 0;
  if (params.satin_underlay) return *params.satin_underlay;
  return underlay_for_width(width_mm, fabric.satin_underlay_from);
}

// Column widths are in 0.1 mm, so a mean of 35 counts as 3.5 mm when spacing and underlay are
// chosen. A stripe is judged by its own width, not by that of the column it is cut from.
SatinSettings settings_for(const SatinColumn& sewn, const DesignObject& object, const PlanSettings& plan) {
  const Params& params = object.params;
  const FabricPreset& fabric = plan.fabric;
  ColumnWidth width = sewn.width ? *sewn.width : column_width(sewn.column);
  double width_mm = width.mean / 10;
  // A stroke is as wide as somebody drew it; an area this wide was never meant as one stitch across.
  bool is_wide = width.widest > widest_column && object.outline.is_area();

  SatinSettings satin;
  satin.split_past = split_past(params);
  if (is_wide) satin.split_len = fill_length(params, plan);
  satin.spacing =
      spacing_or(params, is_wide ? 2 * fabric.fill_spacing : spacing_factor(width_mm) * fabric.satin_spacing);
  satin.pull = satin_pull(params, plan);
  if (params.underlay_inset) satin.underlay_inset = 10 * *params.underlay_inset;
  satin.lean = radians(std::clamp(params.lean.value_or(0), -60.0, 60.0));
  if (!object.outline.clipped.empty() && satin.lean == 0) satin.clipped_width = object.outline.width;
  satin.short_stitches = params.short_stitches.value_or(true);
  satin.even = params.even.value_or(true);
  satin.style = params.style.value_or(StitchStyle::Plain);
  satin.underlay = underlay_of(params, fabric, width_mm);
  return satin;
}

/// Backwards a column isn't the same stitches in reverse: its underlay comes first from either end.
StitchPiece satin_piece(const Column& column, const ColumnEnds& ends, const SatinSettings& settings) {
  StitchPiece piece;
  // Stands for the order of `points` as laid out here; `turned` flips it along with the lists, so
  // a piece still tells which way its column is sewn.
  piece.direction = false;
  SatinParts forward = satin_column_parts(column, settings, ends);
  piece.points = std::move(forward.plain);
  piece.replacement = std::move(forward.with_ends);
  piece.covered_head = forward.top_start;
  if (column.closed) return piece;
  // The ends have to change places too: a reversed column starts where the other one ended.
  SatinParts backward = satin_column_parts(reverse_column(column), settings, {ends.end, ends.start});
  piece.reversed = std::move(backward.plain);
  piece.replacement_reversed = std::move(backward.with_ends);
  piece.covered_head_reversed = backward.top_start;
  return piece;
}

/// Stripes begin at the left or top of a column, and outside on a ring, whichever rail lies there.
bool begins_on_rail_b(const Column& column) {
  if (column.closed) return std::abs(signed_area(column.rail_b)) > std::abs(signed_area(column.rail_a));
  Point across;
  for (const Rung& rung : sample_rungs(column, 10)) across += rung.b - rung.a;
  // The summed rungs point from rail a to rail b, and sideways counts twice as much as up or down.
  // A sum of (-3, 4) gives -6 + 4 = -2: stripes begin on rail b, the left one, though it lies
  // lower.
  return dot(across, {2, 1}) < 0;
}

// `from` and `to` count from the side where stripes begin. If that is rail b they are mirrored:
// the first of three stripes, 0 to 1/3, is cut from 2/3 to 1. The ends of the whole column aren't
// carried over.
SatinColumn stripe_of(const SatinColumn& whole, double from, double to) {
  bool is_turned = begins_on_rail_b(whole.column);
  SatinColumn stripe{column_between(whole.column, is_turned ? 1 - to : from, is_turned ? 1 - from : to), {}};
  if (whole.width) stripe.width = {whole.width->mean * (to - from), whole.width->widest * (to - from)};
  return stripe;
}

/// One piece for each column, or for the stripe of it between two fractions of its width.
PieceGroup satin_pieces(const DesignObject& object, const PlanSettings& settings,
                        std::span<const SatinPart> parts, double from, double to) {
  PieceGroup pieces;
  for (const SatinPart& part : parts) {
    const SatinColumn* whole = std::get_if<SatinColumn>(&part);
    if (!whole) continue;
    SatinColumn sewn = from > 0 || to < 1 ? stripe_of(*whole, from, to) : *whole;
    StitchPiece piece = satin_piece(sewn.column, sewn.ends, settings_for(sewn, object, settings));
    // Fills are skipped above and don't count. Each colour walks the same parts, so all stripes of
    // one column share a number.
    piece.part = pieces.size();
    pieces.push_back(std::move(piece));
  }
  return pieces;
}

void add_fills(const DesignObject& object, const PlanSettings& settings, std::span<const SatinPart> parts,
               ObjectStitches& stitches) {
  for (const SatinPart& part : parts) {
    const SatinFill* fill = std::get_if<SatinFill>(&part);
    if (!fill) continue;
    // Of a heart beside fine letters nobody asked for satin, and in rows it is as it should be.
    const bool is_meant = fill->is_too_wide && object.unasked_kind == StitchKind::Satin;
    // Whoever asked for satin has to hear that a part became a fill. Traced satin gets no note,
    // nor does a region that is too wide where satin wasn't asked for.
    if (!object.is_traced_satin() && !is_meant) {
      stitches.notes.push_back(
          {"Sewn as a fill, not satin: part of this shape " + fill->note + ", or write `fill` in its id.",
           Outcome::SewnBadly});
    }
    for (PieceGroup& group :
         fill_with_underlay(fill->rings, FillRule::EvenOdd, object, settings, std::nullopt))
      stitches.groups.push_back(std::move(group));
    stitches.section_ends.push_back(stitches.groups.size() - 1);
  }
}

constexpr const char* rails_too_far_apart =
    "These lines are sewn one by one: over 15 mm apart they aren't taken for the two rails of a satin. If "
    "they are meant as such, say which two with rails=, as in rails=1+2.";

/// Whether lines that became several parts would be the rails of one satin if they lay nearer to each other.
bool are_rails_too_far_apart(const DesignObject& object, std::span<const SatinPart> parts) {
  // The lines are tried as rails again with no limit on the distance; if a column comes out, they
  // would pair up when nearer.
  constexpr double any_distance = std::numeric_limits<double>::infinity();
  return parts.size() > 1 && may_be_rails(object) && object.path_groups.empty() &&
         column_from_rails(object.outline.lines, std::nullopt, any_distance);
}

}  // namespace

ObjectStitches satin_object(const DesignObject& object, const PlanSettings& settings,
                            std::span<const SatinPart> parts) {
  ObjectStitches stitches;
  // A border leaves the inside bare.
  if (object.outline.is_area() && object.params.border != true)
    stitches.area = FilledShape{object.outline.rings, object.outline.fill_rule};
  add_fills(object, settings, parts, stitches);
  if (are_rails_too_far_apart(object, parts)) stitches.notes.push_back({rails_too_far_apart});

  std::vector<Rgb> colours = object.params.colors.value_or(std::vector<Rgb>{});
  if (colours.size() < 2) {
    PieceGroup pieces = satin_pieces(object, settings, parts, 0, 1);
    if (!pieces.empty()) stitches.groups.push_back(std::move(pieces));
    return stitches;
  }
  // What is left over is filled in the first colour.
  for (std::size_t i = 0; i < stitches.groups.size(); ++i) stitches.group_colours.push_back({i, colours[0]});
  double count = static_cast<double>(colours.size());
  for (std::size_t i = 0; i < colours.size(); ++i) {
    double place = static_cast<double>(i);
    // Three colours take 0 to 1/3, 1/3 to 2/3 and 2/3 to 1. Neighbours divide the same numbers at
    // their common edge, so rounding opens no gap between them.
    PieceGroup pieces = satin_pieces(object, settings, parts, place / count, (place + 1) / count);
    if (pieces.empty()) continue;
    // Both indices are read before the group is added, so they name the new one. It is a section
    // end because the next stripe lies beside it, not on top.
    stitches.section_ends.push_back(stitches.groups.size());
    stitches.group_colours.push_back({stitches.groups.size(), colours[i]});
    stitches.groups.push_back(std::move(pieces));
  }
  return stitches;
}

double sewn_spacing(const DesignObject& object, const PlanSettings& settings, const SatinPart& part) {
  const SatinColumn* column = std::get_if<SatinColumn>(&part);
  return column ? top_spacing(settings_for(*column, object, settings)) : row_spacing(object.params, settings);
}

}  // namespace purnel

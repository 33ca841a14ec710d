#include "design/objects/stitch_object.h"

#include <array>
#include <string>
#include <string_view>

#include "design/objects/fill_with_underlay.h"
#include "design/objects/object_analysis.h"
#include "design/objects/outline_point.h"
#include "design/objects/pattern_settings.h"
#include "design/objects/photo_object.h"
#include "design/objects/satin_object.h"
#include "design/objects/stitch_lengths.h"
#include "document/attributes/edited_path.h"
#include "stitch/fill/motif_notes.h"
#include "stitch/lines/join_strokes.h"
#include "stitch/lines/running_stitch.h"

namespace purnel {

namespace {

/// Strokes drawn this near to each other (0.1 mm) are meant to touch.
constexpr double join_distance = 5;

/// Stitches placed by hand in the design: every line is sewn as it stands.
ObjectStitches edited_path(const DesignObject& object) {
  ObjectStitches stitches;
  for (Polyline& ring : edited_rings_shifted(*object.edited, object.origin)) {
    stitches.groups.push_back({one_way_piece(std::move(ring))});
  }
  for (std::size_t i = 0; i < object.edited->stops.size() && i < stitches.groups.size(); ++i) {
    if (object.edited->stops[i]) stitches.stops.push_back(i);
  }
  return stitches;
}

/// Every corner of the drawing is a needle point.
ObjectStitches as_drawn(const ObjectOutline& outline) {
  ObjectStitches stitches;
  auto add = [&stitches](Polyline points, bool closed) {
    if (closed && points.size() >= 3) points.push_back(points.front());
    stitches.groups.push_back({one_way_piece(std::move(points))});
  };
  for (const Ring& ring : outline.rings) add(ring, true);
  for (const LinePath& line : outline.lines) add(line.points, line.closed);
  return stitches;
}

StitchPiece running_piece(const Polyline& line, bool closed, double stitch_length, std::uint32_t repeats) {
  Polyline points = running_stitch(line, closed, stitch_length, repeats);
  return closed && repeats == 1 ? loop_piece(std::move(points)) : reversed_points(std::move(points));
}

/// Lines have no inside: whatever their kind, they are sewn as a running stitch.
ObjectStitches run_along_lines(const DesignObject& object, const ObjectOutline& outline,
                               const PlanSettings& settings) {
  double stitch_length = run_length(object.params, settings);
  std::uint32_t repeats = object.params.repeats.value_or(1);
  PieceGroup pieces;
  if (object.part == 1) {
    for (const LinePath& line : outline.lines) {
      pieces.push_back(running_piece(line.points, line.closed, stitch_length, repeats));
    }
  } else {
    // The lines of a fill are what is left of an area too thin to have one. They hang together.
    std::vector<Polyline> lines;
    for (const LinePath& line : outline.lines) lines.push_back(line.points);
    for (const Polyline& way : join_strokes(lines, join_distance)) {
      pieces.push_back(running_piece(way, false, stitch_length, repeats));
    }
  }
  ObjectStitches stitches;
  stitches.groups.push_back(std::move(pieces));
  return stitches;
}

ObjectStitches run_along_rings(const DesignObject& object, const ObjectOutline& outline,
                               const PlanSettings& settings) {
  PieceGroup pieces;
  for (const Ring& ring : outline.rings) {
    pieces.push_back(
        running_piece(ring, true, run_length(object.params, settings), object.params.repeats.value_or(1)));
  }
  ObjectStitches stitches;
  stitches.groups.push_back(std::move(pieces));
  return stitches;
}

ObjectStitches filled(const DesignObject& object, const ObjectOutline& outline,
                      const PlanSettings& settings) {
  std::optional<Point> end;
  if (object.params.end) end = outline_point_at(object.outline, *object.params.end);
  ObjectStitches stitches;
  stitches.groups = fill_with_underlay(outline.rings, outline.fill_rule, object, settings, end);
  stitches.area = FilledShape{outline.rings, outline.fill_rule};
  if (object.params.kind.value_or(StitchKind::Fill) == StitchKind::Fill) {
    if (std::optional<Motif> motif = object_motif(object)) {
      stitches.notes = motif_notes(*motif, outline.rings, object.origin, row_angle(object.params));
    }
    if (object.params.guide)
      stitches.notes.push_back("Rows can't follow a guide line yet, so they run straight.");
  }
  return stitches;
}

ObjectStitches filled_for_want_of_picture(const DesignObject& object, const ObjectOutline& outline,
                                          const PlanSettings& settings) {
  ObjectStitches stitches = filled(object, outline, settings);
  stitches.notes.push_back(
      "This photo's picture isn't in the design, so it's filled instead: bring the picture back in with "
      "Trace Image.");
  return stitches;
}

ObjectStitches stitch_area(const DesignObject& object, const ObjectOutline& outline,
                           const PlanSettings& settings) {
  switch (object.params.kind.value_or(StitchKind::Fill)) {
    case StitchKind::Manual:
      return as_drawn(outline);
    case StitchKind::Run:
    case StitchKind::Blanket:
    case StitchKind::Applique:
      return run_along_rings(object, outline, settings);
    case StitchKind::Photo:
      return object.photo ? photo_object(object, outline)
                          : filled_for_want_of_picture(object, outline, settings);
    default:
      return filled(object, outline, settings);
  }
}

ObjectStitches stitch_lines(const DesignObject& object, const ObjectOutline& outline,
                            const PlanSettings& settings) {
  if (object.params.kind == StitchKind::Manual) return as_drawn(outline);
  return run_along_lines(object, outline, settings);
}

/// A kind that is sewn as the one most like it for now.
struct MissingKind {
  StitchKind kind;
  std::string_view name;
  bool is_filled = true;
  bool in_lines_too = false;
};

constexpr std::array missing_kinds = {
    MissingKind{.kind = StitchKind::Contour, .name = "Contour fill"},
    MissingKind{
        .kind = StitchKind::Blanket, .name = "Blanket stitch", .is_filled = false, .in_lines_too = true},
    MissingKind{.kind = StitchKind::Applique, .name = "Applique", .is_filled = false},
    MissingKind{.kind = StitchKind::Meander, .name = "Meander fill"},
    MissingKind{.kind = StitchKind::Ripple, .name = "Ripple fill"},
    MissingKind{.kind = StitchKind::Cross, .name = "Cross stitch"},
    MissingKind{.kind = StitchKind::Tartan, .name = "Tartan"},
    MissingKind{.kind = StitchKind::Motif, .name = "A motif fill"},
};

void note_missing_kind(StitchKind kind, bool is_area, std::vector<std::string>& notes) {
  for (const MissingKind& missing : missing_kinds) {
    if (missing.kind != kind || !(is_area || missing.in_lines_too)) continue;
    std::string instead = is_area && missing.is_filled ? "filled" : "sewn as a running stitch";
    notes.push_back(std::string(missing.name) + " can't be sewn yet, so this is " + instead + " instead.");
  }
}

}  // namespace

ObjectStitches stitch_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings, std::shared_ptr<const ObjectAnalysis> analysis) {
  StitchKind kind = object.params.kind.value_or(StitchKind::Fill);
  if (kind == StitchKind::Skip) return {};
  if (object.edited) return edited_path(object);
  if (kind == StitchKind::Satin) {
    if (!analysis) analysis = std::make_shared<ObjectAnalysis>(analyse_object(object));
    ObjectStitches satin = satin_object(object, settings, analysis->satin);
    satin.analysis = std::move(analysis);
    return satin;
  }
  ObjectStitches stitches =
      outline.is_area() ? stitch_area(object, outline, settings) : stitch_lines(object, outline, settings);
  note_missing_kind(kind, outline.is_area(), stitches.notes);
  return stitches;
}

}  // namespace purnel

#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "design/stitched_design.h"
#include "geom/point.h"
#include "geom/polygons/shapes.h"
#include "params/colour.h"

namespace purnel {

struct ObjectAnalysis;

/// Needle positions that are sewn one after another, whatever comes before and after them.
///
/// The design decides when and from which end. Without `reversed` a piece is sewn forwards only.
struct StitchPiece {
  Polyline points;
  std::optional<Polyline> reversed;

  /// Sewn and measured in place of the lists above: a satin column that reaches into its neighbour.
  std::optional<Polyline> replacement;
  std::optional<Polyline> replacement_reversed;

  /// How many leading points the same piece sews over later: the underlay of a satin column.
  std::size_t covered_head = 0;
  std::size_t covered_head_reversed = 0;

  /// Which satin column of the object this is; only with a `direction`.
  std::size_t part = 0;
  std::optional<bool> direction;

  bool closed_loop = false;           // ends where it starts, so it can be entered at any point
  std::optional<std::size_t> letter;  // of lettering; set when letters are joined
};

/// Sewn as it is laid out.
StitchPiece one_way_piece(Polyline points);

/// Can be sewn from either end.
StitchPiece reversed_points(Polyline points);

/// A running stitch round a closed line: a loop when its needle points close, else reversible.
StitchPiece loop_piece(Polyline points);

/// The piece so that sewing it forwards sews it backwards. It must have a reversed list.
StitchPiece turned(StitchPiece piece);

/// Pieces that may change places with each other, but with no piece of another group.
using PieceGroup = std::vector<StitchPiece>;

/// Each line as the piece that one of the functions above makes of it.
PieceGroup pieces_of(std::vector<Polyline> lines, StitchPiece (*make_piece)(Polyline));

struct GroupColour {
  std::size_t group = 0;
  Rgb colour;
  friend bool operator==(const GroupColour&, const GroupColour&) = default;
};

/// For the user.
struct StitchNote {
  std::string text;
  Outcome outcome = Outcome::Sewn;
};

/// All stitches of one object, not yet joined. Groups are named by their index, so an empty one stays.
struct ObjectStitches {
  std::vector<PieceGroup> groups;          // in sewing order
  std::vector<std::size_t> stops;          // the machine stops before these groups
  std::vector<GroupColour> group_colours;  // groups with a thread of their own
  std::vector<std::size_t> section_ends;   // groups that later ones of the object don't cover

  /// For each piece of each group, in which separate area of the shape it lies, or to which family of a
  /// contour's rings it belongs. Those are sewn one after another. Empty when there is only one.
  std::vector<std::vector<std::size_t>> piece_regions;
  std::vector<OverlayPolygon> separate_areas;  // kept if they were needed for that: they take long to find

  std::optional<FilledShape> area;  // what the stitches cover; none for lines
  std::vector<StitchNote> notes;
  bool has_failed = false;  // so there is nothing but a note

  /// Of a satin object: how it was cut. Travel asks for it again.
  std::shared_ptr<const ObjectAnalysis> analysis;
};

bool has_pieces(const ObjectStitches& stitches);

}  // namespace purnel

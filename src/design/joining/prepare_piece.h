#pragma once

#include <cstddef>
#include <optional>

#include "design/objects/object_stitches.h"
#include "design/travel/column_travel.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Where a piece stands among the pieces of its object.
struct PieceRole {
  bool is_last_group = false;    // of those of the object that hold a piece
  bool is_section_end = false;   // later groups don't cover it
  std::optional<Point> start;    // where the object has to start, for the piece that does
  std::optional<Point> end;      // where it has to end, for the piece that does
  std::size_t entry_vertex = 0;  // of a closed loop
  bool by_hand = false;          // placed by hand: nothing of it counts as sewn over
  bool is_run = false;           // a running stitch along a line, which may go over it again
};

/// A piece just as it goes into a run.
struct PreparedPiece {
  Polyline points;
  std::size_t lead_in = 0;  // leading points that are sewn over later
  PiecePrep travel;
};

/// Turns a loop to its entry, thins it to the minimum stitch, and lets it start and end where the object
/// has to. The piece is sewn forwards; see `turned`. None when there is nothing to sew in it.
std::optional<PreparedPiece> prepare_piece(StitchPiece piece, const PieceRole& role, TravelContext& context);

}  // namespace purnel

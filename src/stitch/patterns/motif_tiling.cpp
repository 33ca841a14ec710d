#include "stitch/patterns/motif_tiling.h"

#include <algorithm>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"
#include "stitch/fill/motif_notes.h"
#include "stitch/fill/motif_tiles.h"
#include "stitch/lines/running_stitch.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

/// Where the line goes on from its own end, that point isn't doubled.
void append_moved(Polyline& line, const Polyline& more, Point offset) {
  for (Point point : more) {
    if (line.empty() || distance(line.back(), point + offset) > 1e-6) line.push_back(point + offset);
  }
}

/// All lines of a motif as one.
Polyline motif_path(const Motif& motif) {
  Polyline path;
  for (const Polyline& line : motif.lines) {
    if (line.size() >= 2) append_moved(path, line, {});
  }
  return path;
}

}  // namespace

std::optional<std::vector<Polyline>> tile_motif(std::span<const Ring> rings, FillRule rule,
                                                const Motif& motif, Point origin, double stitch_length,
                                                double shortest_piece) {
  std::vector<Polyline> pieces;
  Polyline path = motif_path(motif);
  if (path.size() < 2 || is_empty(box_around(rings))) return pieces;
  std::optional<TileRange> tiles = tiles_over(motif, rings, origin);
  if (!tiles) return std::nullopt;

  ClipArea area(rings, rule);
  double points_in_row =
      static_cast<double>(tiles->last_column - tiles->first_column + 1) * static_cast<double>(path.size());
  Polyline line;
  for (std::int64_t row = tiles->first_row; row <= tiles->last_row; ++row) {
    spend(points_in_row * steps_per_point);
    line.clear();
    for (std::int64_t column = tiles->first_column; column <= tiles->last_column; ++column) {
      append_moved(line, path, tile_offset(motif, column, row) + origin);
    }
    if ((row - tiles->first_row) % 2 != 0) std::reverse(line.begin(), line.end());
    for (const Polyline& piece : clip_lines_to_shape(line, area)) {
      if (polyline_length(piece) >= shortest_piece)
        pieces.push_back(running_stitch(piece, false, stitch_length));
    }
  }
  return pieces;
}

std::vector<std::string> motif_tiling_notes(const Motif& motif) {
  std::vector<std::string> notes = motif_size_notes(motif);
  if (!can_be_tiled(motif)) return notes;
  Polyline path = motif_path(motif);
  double gap = distance(path.back(), path.front() + Point{motif.tile_w, 0});
  if (gap > 0.25 * std::max(motif.tile_w, motif.tile_h)) {
    notes.push_back(
        "The motif ends " + fixed_text(gap / 10, 1) +
        " mm from where the next copy starts (its start, one tile to the right): a straight stitch "
        "joins them.");
  }
  return notes;
}

}  // namespace purnel

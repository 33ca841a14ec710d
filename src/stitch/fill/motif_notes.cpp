/*
 * Writes the messages for a motif that can't be tiled, is too small, mostly hides along the rows,
 * or needs too many tiles. motif_size_notes looks at the motif alone; motif_notes starts from its
 * result and adds what depends on the row angle and the area.
 */
#include "stitch/fill/motif_notes.h"

#include <cmath>

#include "base/numbers.h"
#include "stitch/fill/motif_tiles.h"
#include "stitch/pattern_limits.h"

namespace purnel {

namespace {

constexpr double smallest_tile = 15;

/// The part of the motif's length that runs along the rows, where a row has no needle points to show it.
double part_along_rows(const Motif& motif, double row_angle) {
  constexpr double sine_of_10_degrees = 0.17364817766693033;
  Point row{std::cos(row_angle), std::sin(row_angle)};
  double total = 0;
  double hidden = 0;
  for (const Polyline& line : motif.lines) {
    for (std::size_t i = 1; i < line.size(); ++i) {
      Point segment = line[i] - line[i - 1];
      double size = length(segment);
      total += size;
      // The cross product over the length is the sine of the angle to the row, in either
      // direction. On level rows a segment of (10, 1) gives about 0.1 and counts as hidden.
      if (size > 1e-9 && std::abs(cross(row, segment) / size) < sine_of_10_degrees) hidden += size;
    }
  }
  return total > 0 ? hidden / total : 0;
}

}  // namespace

std::vector<std::string> motif_size_notes(const Motif& motif) {
  if (!can_be_tiled(motif)) return {"The motif has no lines, or no size."};
  // One short side is enough for the note: 12 by 30 is shown as 1.2 × 3.0 mm.
  if (motif.tile_w >= smallest_tile && motif.tile_h >= smallest_tile) return {};
  return {"The tile is too small: at " + fixed_text(motif.tile_w / 10, 1) + " × " +
          fixed_text(motif.tile_h / 10, 1) + " mm, the motif is lost in the stitches (it needs 1.5 mm)."};
}

std::vector<std::string> motif_notes(const Motif& motif, std::span<const Ring> rings, Point origin,
                                     double row_angle) {
  std::vector<std::string> notes = motif_size_notes(motif);
  // The size notes already name this fault, and nothing below applies without lines and a size.
  if (!can_be_tiled(motif)) return notes;
  double hidden = part_along_rows(motif, row_angle);
  if (hidden > 0.25) {
    notes.push_back(
        fixed_text(hidden * 100, 0) +
        "% of the motif runs along the fill's rows, and won't show: turn the fill's angle, or the motif.");
  }
  // motif_row_crossings makes the same call and returns no crossings in this case, which is why
  // the rows are plain.
  if (!tiles_over(motif, rings, origin)) {
    notes.push_back(std::string("The motif would have to be repeated more than ") +
                    most_motif_tiles.in_words + " times, so the rows are plain.");
  }
  return notes;
}

}  // namespace purnel

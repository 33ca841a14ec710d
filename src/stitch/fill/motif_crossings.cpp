/*
 * Repeats a motif's lines over an area and collects where they cross the fill's rows. Each segment
 * is shifted to its tile and turned into row coordinates, then add_crossings enters its positions
 * under the row numbers. The lists are sorted once the last tile is done.
 */
#include "stitch/fill/motif_crossings.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/budget.h"
#include "base/numbers.h"
#include "stitch/fill/motif_tiles.h"
#include "stitch/fill/row_pieces.h"

namespace purnel {

namespace {

/// To keep it, and to sort it into its row.
constexpr double steps_per_crossing = 10;

void add_crossings(Point low, Point high, double spacing, MotifCrossings& crossings) {
  if (low.y > high.y) std::swap(low, high);
  // The work is charged before the loop, so that a long segment over narrow rows is counted before
  // its crossings are stored.
  spend(1 + (high.y - low.y) / spacing * steps_per_crossing);
  if (high.y - low.y < 1e-9) return;
  // Rows lie at half spacings, and a segment takes its lower end but not its upper. With a spacing
  // of 4, one from y = 3 to 10 crosses row 1 at 6 and leaves row 2 at 10 to a segment that goes on
  // upwards, so their shared point counts once.
  auto first = to_count<std::int64_t>(std::ceil(low.y / spacing - 0.5));
  auto end = to_count<std::int64_t>(std::ceil(high.y / spacing - 0.5));
  for (std::int64_t row = first; row < end; ++row) {
    double y = (static_cast<double>(row) + 0.5) * spacing;
    crossings[row].push_back((y - low.y) * (high.x - low.x) / (high.y - low.y) + low.x);
  }
}

}  // namespace

MotifCrossings motif_row_crossings(std::span<const Ring> rings, const FillSettings& settings) {
  MotifCrossings crossings;
  if (!settings.motif || settings.fade != 0 || !(settings.spacing > 0)) return crossings;
  std::optional<TileRange> tiles = tiles_over(*settings.motif, rings, settings.origin);
  if (!tiles) return crossings;

  RowFrame frame(settings.angle, settings.origin);
  for (std::int64_t row = tiles->first_row; row <= tiles->last_row; ++row) {
    for (std::int64_t column = tiles->first_column; column <= tiles->last_column; ++column) {
      Point offset = tile_offset(*settings.motif, column, row) + settings.origin;
      for (const Polyline& line : settings.motif->lines) {
        for (std::size_t i = 1; i < line.size(); ++i) {
          add_crossings(frame.to_rows(line[i - 1] + offset), frame.to_rows(line[i] + offset),
                        settings.spacing, crossings);
        }
      }
    }
  }
  // Tiles come in grid order, which at an angle isn't the order along a row.
  for (auto& [row, positions] : crossings) std::sort(positions.begin(), positions.end(), total_less);
  return crossings;
}

}  // namespace purnel

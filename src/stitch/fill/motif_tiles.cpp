/*
 * Works out which copies of a motif are needed to cover a box or shape, and where each copy lies.
 * The range and the offsets use the same step between tiles, so they have to change together.
 * Offsets are computed without any check; unusable motifs and excessive counts are refused when
 * the range is made.
 */
#include "stitch/fill/motif_tiles.h"

#include <algorithm>
#include <cmath>

#include "geom/box.h"
#include "stitch/pattern_limits.h"

namespace purnel {

namespace {

// Hexagons reach into each other: their rows, or columns, follow at three quarters of the tile.
constexpr double hexagon_step = 0.75;

Point tile_step(const Motif& motif) {
  return {motif.layout == TileLayout::HexColumn ? hexagon_step * motif.tile_w : motif.tile_w,
          motif.layout == TileLayout::Hex ? hexagon_step * motif.tile_h : motif.tile_h};
}

}  // namespace

bool can_be_tiled(const Motif& motif) {
  auto is_usable = [](double side) { return std::isfinite(side) && side > 1; };
  auto is_drawn = [](const Polyline& line) { return line.size() >= 2; };
  return is_usable(motif.tile_w) && is_usable(motif.tile_h) && std::ranges::any_of(motif.lines, is_drawn);
}

std::optional<TileRange> motif_tile_range(const Motif& motif, const Box& box) {
  if (!can_be_tiled(motif)) return std::nullopt;
  // The drawing may reach beyond its tile.
  Box extent{{0, 0}, {motif.tile_w, motif.tile_h}};
  for (const Polyline& line : motif.lines) extent = box_around(extent, box_around(line));

  // One spare tile on every side makes up for the moved rows and columns.
  Point step = tile_step(motif);
  // Tile k covers k * step plus the extent, hence the far side of the extent is subtracted here
  // and the near side for the last tile. With a step and extent of 100, a box from 250 to 480
  // gives floor(1.5) - 1 = 0 and ceil(4.8) + 1 = 6.
  double left = std::floor((box.min.x - extent.max.x) / step.x) - 1;
  double right = std::ceil((box.max.x - extent.min.x) / step.x) + 1;
  double top = std::floor((box.min.y - extent.max.y) / step.y) - 1;
  double bottom = std::ceil((box.max.y - extent.min.y) / step.y) + 1;
  for (double edge : {left, right, top, bottom}) {
    // Negated so that NaN fails too; the bound also keeps the casts to integers below within
    // range.
    if (!(std::abs(edge) < 1e12)) return std::nullopt;
  }
  if ((right - left + 1) * (bottom - top + 1) > most_motif_tiles.number) return std::nullopt;
  return TileRange{static_cast<std::int64_t>(left), static_cast<std::int64_t>(right),
                   static_cast<std::int64_t>(top), static_cast<std::int64_t>(bottom)};
}

std::optional<TileRange> tiles_over(const Motif& motif, std::span<const Ring> rings, Point origin) {
  Box box = box_around(rings);
  return motif_tile_range(motif, {box.min - origin, box.max - origin});
}

Point tile_offset(const Motif& motif, std::int64_t column, std::int64_t row) {
  Point step = tile_step(motif);
  Point offset{static_cast<double>(column) * step.x, static_cast<double>(row) * step.y};
  bool moves_rows = motif.layout == TileLayout::Brick || motif.layout == TileLayout::Hex;
  bool moves_columns = motif.layout == TileLayout::BrickColumn || motif.layout == TileLayout::HexColumn;
  // Columns and rows may be negative, and -3 % 2 is -1, so odd ones are found by comparing with 0,
  // not 1.
  if (moves_rows && row % 2 != 0) offset.x += 0.5 * motif.tile_w;
  if (moves_columns && column % 2 != 0) offset.y += 0.5 * motif.tile_h;
  return offset;
}

}  // namespace purnel

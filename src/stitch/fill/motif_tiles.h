#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// Numbers of columns and rows of a motif's tiles, all included.
struct TileRange {
  std::int64_t first_column = 0;
  std::int64_t last_column = 0;
  std::int64_t first_row = 0;
  std::int64_t last_row = 0;
};

/// Whether it has a line, and a tile of more than 0.1 mm each way.
bool can_be_tiled(const Motif& motif);

/// The tiles that may touch the box, which counts from the place where the tiling starts. None for a motif
/// that can't be tiled, nor for more than `most_motif_tiles`.
std::optional<TileRange> motif_tile_range(const Motif& motif, const Box& box);

/// The tiles that cover a shape, laid out from `origin` on.
std::optional<TileRange> tiles_over(const Motif& motif, std::span<const Ring> rings, Point origin);

/// Where a tile lies: every second row or column is moved by half a tile, as the layout says.
Point tile_offset(const Motif& motif, std::int64_t column, std::int64_t row);

}  // namespace purnel

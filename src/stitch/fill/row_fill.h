#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"
#include "params/params.h"

namespace purnel {

/// A small drawing that is repeated over an area.
struct Motif {
  std::vector<Polyline> lines;  // from (0, 0) to the tile's far corner
  double tile_w = 0;
  double tile_h = 0;
  TileLayout layout = TileLayout::Brick;
};

/// How an area is filled with rows. Lengths in 0.1 mm, angles in radians.
struct FillSettings {
  std::optional<Motif> motif;  // shows as a pattern of needle points
  double angle = 0;            // of the rows
  double spacing = 0;          // from row to row
  double len = 0;              // of a stitch
  double inset = 0;            // taken off every row at both ends
  double pull = 0;             // added to every row at both ends; never negative
  double min_stitch = 0;
  Point origin;               // of the grid that rows and needle points lie on
  double fade = 0;            // from -1 to 1: rows thin out towards one side
  std::uint32_t stagger = 1;  // after so many rows the needle points line up again
  bool reverse = false;       // the last row is sewn first
};

struct FillRows {
  std::vector<Polyline> runs;  // in sewing order
  std::size_t end_runs = 0;    // so many at the end must be sewn as they are, to finish at the end point
};

/// Covers an area with parallel rows: one run of needle positions for each stretch that can be sewn without
/// leaving the shape. With `end`, the last run finishes near that point.
FillRows fill_rows(std::span<const Ring> rings, FillRule rule, const FillSettings& settings,
                   std::optional<Point> end = std::nullopt);

/// How much of the area lies in stretches of rows that are too short for a stitch, from 0 to 1.
double bare_share(std::span<const Ring> rings, FillRule rule, const FillSettings& settings);

}  // namespace purnel

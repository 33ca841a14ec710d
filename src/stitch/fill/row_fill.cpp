/*
 * Fills a shape with stitched rows: the shape cuts the rows, their segments are chained into
 * blocks, and each block becomes one run. All of this happens in the row frame; only finished
 * points are turned back into the design.
 */
#include "stitch/fill/row_fill.h"

#include "stitch/fill/motif_crossings.h"
#include "stitch/fill/row_blocks.h"
#include "stitch/fill/row_pieces.h"
#include "stitch/fill/row_stitches.h"

namespace purnel {

FillRows fill_rows(std::span<const Ring> rings, FillRule rule, const FillSettings& settings,
                   std::optional<Point> end) {
  // Negated to catch NaN as well; the stitcher divides by this length.
  if (!(settings.len > 0)) return {};
  RowPieces rows(rings, rule, settings);
  RowBlocks chained = chain_rows(rows, settings, end);
  MotifCrossings motif = motif_row_crossings(rings, settings);
  RowStitcher stitcher(settings, motif);
  RowFrame frame(settings.angle, settings.origin);

  FillRows out;
  out.end_runs = chained.end_blocks;
  for (const RowBlock& block : chained.blocks) {
    Polyline run = stitcher.stitch_block(block);
    for (Point& point : run) point = frame.to_design(point);
    out.runs.push_back(std::move(run));
  }
  return out;
}

double bare_share(std::span<const Ring> rings, FillRule rule, const FillSettings& settings) {
  return RowPieces(rings, rule, settings).bare_share();
}

}  // namespace purnel

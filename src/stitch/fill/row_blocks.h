#pragma once

#include <optional>
#include <vector>

#include "stitch/fill/row_pieces.h"

namespace purnel {

/// Segments on consecutive rows that are sewn in one go, there and back.
struct RowBlock {
  std::vector<RowSegment> segments;
  bool reversed = false;  // the first segment is sewn from its end to its start
};

struct RowBlocks {
  std::vector<RowBlock> blocks;
  std::size_t end_blocks = 0;  // so many at the end were laid out to finish at the end point
};

/// How many rows a stitch from row to row has to span to be long enough. With more than one, the rows
/// between are sewn on later passes.
std::size_t row_step(const FillSettings& settings);

/// Chains segments that follow one another. Where a shape forks or joins, new blocks begin.
RowBlocks chain_rows(const RowPieces& rows, const FillSettings& settings, std::optional<Point> end);

}  // namespace purnel

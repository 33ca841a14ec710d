#include "stitch/fill/row_blocks.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace purnel {

namespace {

/// The open blocks that end beside a segment: a stretch of their list.
struct Neighbours {
  std::size_t first = 0;
  std::size_t end = 0;
};

/// Builds blocks row by row. Open blocks are those that reached the row before; like the segments of a
/// row they lie side by side, in rising order.
class BlockBuilder {
 public:
  BlockBuilder(const RowPieces& rows, bool is_single_step) : rows_(rows), is_single_step_(is_single_step) {}

  void add_row(std::span<const RowSegment> row) {
    find_neighbours(row);
    std::vector<std::size_t> still_open;
    for (std::size_t i = 0; i < row.size(); ++i) {
      std::optional<std::size_t> block = block_to_continue(i);
      if (block) {
        RowBlock& to = blocks_[*block];
        bool turns_at_end = to.segments.size() % 2 == 1;
        bool is_inside = rows_.link_inside(to.segments.back(), row[i], turns_at_end);
        if (is_single_step_ || is_inside) {
          to.segments.push_back(row[i]);
          to.segments.back().detour = !is_inside;
          still_open.push_back(*block);
          continue;
        }
      }
      still_open.push_back(blocks_.size());
      blocks_.push_back({{row[i]}, false});
    }
    open_ = std::move(still_open);
  }

  std::vector<RowBlock> take() { return std::move(blocks_); }

 private:
  void find_neighbours(std::span<const RowSegment> row) {
    neighbours_.assign(row.size(), {});
    touched_by_.assign(open_.size(), 0);
    auto last_of = [&](std::size_t i) -> const RowSegment& { return blocks_[open_[i]].segments.back(); };
    std::size_t first = 0;
    for (std::size_t i = 0; i < row.size(); ++i) {
      while (first < open_.size() && !(row[i].core_start < last_of(first).core_end)) ++first;
      std::size_t end = first;
      while (end < open_.size() && last_of(end).core_start < row[i].core_end) ++touched_by_[end++];
      neighbours_[i] = {first, end};
    }
  }

  /// The one open block beside the segment, when no other segment wants it.
  std::optional<std::size_t> block_to_continue(std::size_t segment) const {
    auto [first, end] = neighbours_[segment];
    if (end != first + 1 || touched_by_[first] != 1) return std::nullopt;
    return open_[first];
  }

  const RowPieces& rows_;
  bool is_single_step_;
  std::vector<RowBlock> blocks_;
  std::vector<std::size_t> open_;
  std::vector<Neighbours> neighbours_;   // of each segment of the row
  std::vector<std::size_t> touched_by_;  // how many segments of the row lie beside each open block
};

struct Place {
  std::size_t block = 0;
  std::size_t segment = 0;
};

Place nearest_segment(const std::vector<RowBlock>& blocks, Point end) {
  Place nearest;
  std::optional<double> least;
  for (std::size_t b = 0; b < blocks.size(); ++b) {
    for (std::size_t i = 0; i < blocks[b].segments.size(); ++i) {
      const RowSegment& segment = blocks[b].segments[i];
      double beside = std::max({segment.x_start - end.x, end.x - segment.x_end, 0.0});
      double away = length({beside, end.y - segment.y});
      if (!least || total_less(away, *least)) {
        least = away;
        nearest = {b, i};
      }
    }
  }
  return nearest;
}

/// Chooses the side to begin on so that the last segment finishes near the end point.
void turn_towards(RowBlock& piece, const RowPieces& rows, Point end) {
  const RowSegment& last = piece.segments.back();
  bool finishes_at_end = std::abs(end.x - last.x_start) > std::abs(end.x - last.x_end);
  piece.reversed = (piece.segments.size() % 2 == 1) != finishes_at_end;
  for (std::size_t i = 1; i < piece.segments.size(); ++i) {
    bool turns_at_end = ((i - 1) % 2 == 0) != piece.reversed;
    piece.segments[i].detour = !rows.link_inside(piece.segments[i - 1], piece.segments[i], turns_at_end);
  }
}

/// Sews the block nearest to the end point last. When the point lies beside the block's middle, the rows
/// before it and those behind it are sewn towards it one after the other.
std::size_t finish_at(std::vector<RowBlock>& blocks, const RowPieces& rows, Point end) {
  constexpr std::size_t fewest_rows = 4;  // before and behind the point, for two pieces to be worth it
  auto [index, nearest] = nearest_segment(blocks, end);
  std::vector<RowSegment> segments = std::move(blocks[index].segments);
  blocks.erase(blocks.begin() + static_cast<std::ptrdiff_t>(index));

  std::vector<RowBlock> pieces(1);
  if (nearest >= fewest_rows && segments.size() - nearest > fewest_rows) {
    auto cut = segments.begin() + static_cast<std::ptrdiff_t>(nearest) + 1;
    pieces.push_back({{segments.rbegin(), std::make_reverse_iterator(cut)}, false});
    segments.erase(cut, segments.end());
  } else if (2 * nearest < segments.size()) {
    std::reverse(segments.begin(), segments.end());
  }
  pieces[0].segments = std::move(segments);
  for (RowBlock& piece : pieces) {
    turn_towards(piece, rows, end);
    blocks.push_back(std::move(piece));
  }
  return pieces.size();
}

}  // namespace

std::size_t row_step(const FillSettings& settings) {
  bool is_dense = settings.spacing > 0 && settings.min_stitch > 2 * settings.spacing;
  return is_dense ? to_count<std::size_t>(std::ceil(settings.min_stitch / settings.spacing)) : 1;
}

RowBlocks chain_rows(const RowPieces& rows, const FillSettings& settings, std::optional<Point> end) {
  bool is_single_step = row_step(settings) == 1;
  BlockBuilder builder(rows, is_single_step);
  for (std::size_t i = 0; i < rows.row_count(); ++i) {
    builder.add_row(rows.row(settings.reverse ? rows.row_count() - 1 - i : i));
  }
  RowBlocks out{builder.take(), 0};
  if (end && is_single_step && !out.blocks.empty()) {
    out.end_blocks = finish_at(out.blocks, rows, RowFrame(settings.angle, settings.origin).to_rows(*end));
  }
  return out;
}

}  // namespace purnel

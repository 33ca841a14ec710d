/*
 * Flattens the design into one list of places on the grid, which `write_pen` has encoded.
 * `pen_items` walks the runs in sewing order and drops points that aren't finite or that fall on
 * the place before. The first place of each later run becomes a move, and `push_move` merges moves
 * with no stitch between them.
 */
#include "output/pen_stream.h"

#include "output/lowering.h"

namespace purnel {

namespace {

constexpr double shortest_stitch = 3;

/// The move that a run begins with; the thread comes from somewhere else.
void push_move(std::vector<PenItem>& items, PenItem move) {
  move.move = true;
  // `back` needs an item in the list; the caller sees to that by pushing the very first place
  // directly.
  if (items.back().move) {
    // Nothing was sewn between the two moves: one does for both.
    move.trim |= items.back().trim;
    move.tie |= items.back().tie;
    items.pop_back();
  }
  items.push_back(move);
}

/// The places that the stream is made of.
std::vector<PenItem> pen_items(const StitchedDesign& design) {
  std::vector<PenItem> items;
  std::size_t point_count = 0;
  for (const ColorBlock& block : design.blocks) {
    for (const StitchRun& run : block.runs) point_count += run.points.size();
  }
  items.reserve(point_count);

  std::uint32_t number = 0;
  for (std::size_t block = 0; block < design.blocks.size(); ++block) {
    for (const StitchRun& run : design.blocks[block].runs) {
      bool first_of_block = &run == &design.blocks[block].runs.front();
      bool started = false;
      Point needle, exact_needle;
      for (Point point : run.points) {
        // Counts every point of the design from 1, dropped ones too, so that the numbers keep
        // matching the design.
        ++number;
        if (!is_finite(point)) continue;
        Point at = on_grid(point);
        if (started) at = on_grid(nudge_for_min_stitch(needle, exact_needle, at, point, shortest_stitch));
        if (started && at == needle) {
          // The place kept takes the number of the latest point that fell on it.
          items.back().point = number;
          continue;
        }
        PenItem item{static_cast<std::int16_t>(at.x), static_cast<std::int16_t>(at.y),
                     static_cast<std::uint32_t>(block), number};
        if (started || items.empty()) {
          items.push_back(item);
        } else {
          item.trim = !first_of_block && run.trim_before;
          item.tie = !first_of_block && !run.trim_before && !design.owners.empty();
          push_move(items, item);
        }
        started = true;
        needle = at;
        exact_needle = point;
      }
    }
  }
  // A move at the very end leads to no stitch. Removing it leaves at least one item, since the
  // first is never pushed as a move.
  if (!items.empty() && items.back().move) {
    items.pop_back();
    items.back().point = number;
  }
  return items;
}

}  // namespace

PenStream write_pen(const StitchedDesign& design) {
  return encode_pen_stream(pen_items(design));
}

}  // namespace purnel

#include "output/pen_stream.h"

#include <cmath>

#include "output/lowering.h"

namespace purnel {

namespace {

constexpr double shortest_stitch = 3;

Point rounded(Point p) {
  return {std::round(p.x), std::round(p.y)};
}

/// The move that a run begins with; the thread comes from somewhere else.
void push_move(std::vector<PenItem>& items, PenItem move) {
  move.move = true;
  if (items.back().move) {
    // Nothing was sewn where the needle went last: it goes on from there at once.
    move.trim |= items.back().trim;
    move.tie |= items.back().tie;
    items.pop_back();
  }
  items.push_back(move);
}

}  // namespace

std::vector<PenItem> pen_items(const StitchedDesign& design) {
  std::vector<PenItem> items;
  std::uint32_t number = 0;
  for (std::size_t block = 0; block < design.blocks.size(); ++block) {
    bool first_run = true;
    for (const StitchRun& run : design.blocks[block].runs) {
      Point last_exact;
      bool started = false;
      for (Point point : run.points) {
        ++number;
        if (!is_finite(point)) continue;
        PenItem item{rounded(point), block, number};
        if (started) {
          item.at = nudge_for_min_stitch(items.back().at, last_exact, item.at, point, shortest_stitch);
          if (item.at == items.back().at) {
            items.back().point = number;
            continue;
          }
          items.push_back(item);
        } else if (items.empty()) {
          items.push_back(item);
        } else {
          item.trim = !first_run && run.trim_before;
          item.tie = !first_run && !run.trim_before && !design.owners.empty();
          push_move(items, item);
        }
        started = true;
        last_exact = point;
      }
      first_run = false;
    }
  }
  if (!items.empty() && items.back().move) {
    items.pop_back();
    items.back().point = number;
  }
  return items;
}

PenStream write_pen(const StitchedDesign& design) {
  return encode_pen_stream(pen_items(design));
}

}  // namespace purnel

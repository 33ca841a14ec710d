#include "design/searches/search_effort.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "design/objects/object_analysis.h"
#include "design/travel/routes/route_grid.h"
#include "geom/box.h"

namespace purnel {

namespace {

constexpr double most_attempts = 50;
constexpr double most_effort = 400e6;  // in a design

constexpr std::size_t most_fill_steps = 5000;  // in a design
constexpr std::size_t most_fill_steps_per_piece = 5;

constexpr double steps_per_cell = 0.3;
constexpr double steps_per_vertex = 3;

}  // namespace

double effort_of_one_trial(const ObjectStitches& stitches) {
  if (!stitches.analysis || stitches.groups.empty() || stitches.groups.back().size() < 2) return 0;
  Box box = empty_box;
  double vertices = 0;
  for (const AnalysedPart& part : stitches.analysis->parts) {
    box = box_around(box, box_around(part.outline));
    for (const Ring& ring : part.outline) vertices += static_cast<double>(ring.size());
  }
  if (is_empty(box)) return 0;
  Point cells = (box.max - box.min) / RouteGrid::cell_size_for(box);
  return static_cast<double>(stitches.groups.back().size()) *
         (steps_per_cell * cells.x * cells.y + steps_per_vertex * vertices);
}

std::vector<std::size_t> attempts_allowed(std::span<const double> efforts) {
  std::vector<std::size_t> attempts;
  double one_each = 0;
  for (double effort : efforts) {
    // The first attempt tries out two orders.
    attempts.push_back(2 * (one_each + effort) <= most_effort);
    if (attempts.back() > 0) one_each += effort;
  }
  auto each = to_count<std::size_t>(std::clamp(most_effort / std::fmax(one_each, 1) - 1, 1.0, most_attempts));
  for (std::size_t& allowed : attempts) allowed *= each;
  return attempts;
}

std::size_t fill_steps_per_piece(std::size_t pieces) {
  return std::min(most_fill_steps_per_piece, most_fill_steps / std::max<std::size_t>(pieces, 1));
}

}  // namespace purnel

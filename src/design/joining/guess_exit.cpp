#include "design/joining/guess_exit.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "design/joining/areas.h"
#include "design/travel/reach.h"

namespace purnel {

namespace {

/// Points that may be looked at. Beyond this a wrong guess costs less than a good one.
constexpr std::size_t most_effort = 500'000;

struct Step {
  std::size_t piece = 0;
  double distance = std::numeric_limits<double>::infinity();
  Point exit;
};

Step nearest_step(const AreaGroup& group, Point from) {
  Step best;
  auto consider = [&best](std::size_t piece, double away, Point exit) {
    if (away < best.distance) best = {piece, away, exit};
  };
  for (std::size_t i = 0; i < group.pieces.size(); ++i) {
    const StitchPiece& piece = *group.pieces[i];
    EntryVertex entry = nearest_vertex(piece, from);
    consider(i, entry.distance, piece.closed_loop ? piece.points[entry.index] : piece.points.back());
    if (piece.reversed) consider(i, distance(from, piece.reversed->front()), piece.reversed->back());
  }
  return best;
}

/// Every step looks at all that is left.
bool is_quick(const ObjectStitches& stitches) {
  std::size_t pieces = 0;
  std::size_t entries = 0;
  for (const PieceGroup& group : stitches.groups) {
    pieces += group.size();
    for (const StitchPiece& piece : group) entries += piece.closed_loop ? piece.points.size() : 1;
  }
  return pieces * entries <= most_effort;
}

}  // namespace

std::optional<Point> guess_exit(const ObjectStitches& stitches, std::optional<Point> needle) {
  std::vector<SewnArea> areas = groups_by_area(stitches);
  if (areas.empty()) return needle;
  if (!is_quick(stitches)) return areas.back().back().pieces.back()->points.back();

  Point at = needle.value_or(areas.front().front().pieces.front()->points.front());
  while (!areas.empty()) {
    auto distance_to = [at](const SewnArea& area) { return nearest_step(area.front(), at).distance; };
    auto nearest = std::min_element(areas.begin(), areas.end(), [&](const SewnArea& a, const SewnArea& b) {
      return distance_to(a) < distance_to(b);
    });
    for (AreaGroup& group : *nearest) {
      while (!group.pieces.empty()) {
        Step step = nearest_step(group, at);
        at = step.exit;
        std::swap(group.pieces[step.piece], group.pieces.back());
        group.pieces.pop_back();
      }
    }
    std::swap(*nearest, areas.back());
    areas.pop_back();
  }
  return at;
}

}  // namespace purnel

#include "design/joining/guess_exit.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "design/travel/reach.h"

namespace purnel {

namespace {

/// Points that may be looked at. Beyond this a wrong guess costs less than a good one.
constexpr std::size_t most_effort = 500'000;

/// Pieces of one group in one region: they are sewn before any other.
struct Stretch {
  std::size_t group = 0;
  std::vector<const StitchPiece*> pieces;
};
using Region = std::vector<Stretch>;

struct Step {
  std::size_t piece = 0;
  double distance = std::numeric_limits<double>::infinity();
  Point exit;
};

Step nearest_step(const Stretch& stretch, Point from) {
  Step best;
  auto consider = [&best](std::size_t piece, double away, Point exit) {
    if (away < best.distance) best = {piece, away, exit};
  };
  for (std::size_t i = 0; i < stretch.pieces.size(); ++i) {
    const StitchPiece& piece = *stretch.pieces[i];
    EntryVertex entry = nearest_vertex(piece, from);
    consider(i, entry.distance, piece.closed_loop ? piece.points[entry.index] : piece.points.back());
    if (piece.reversed) consider(i, distance(from, piece.reversed->front()), piece.reversed->back());
  }
  return best;
}

std::vector<Region> regions_of(const ObjectStitches& stitches) {
  std::vector<Region> regions;
  for (std::size_t group = 0; group < stitches.groups.size(); ++group) {
    for (std::size_t i = 0; i < stitches.groups[group].size(); ++i) {
      std::size_t number = stitches.piece_regions.empty() ? 0 : stitches.piece_regions[group][i];
      if (number >= regions.size()) regions.resize(number + 1);
      Region& region = regions[number];
      if (region.empty() || region.back().group != group) region.push_back({group, {}});
      region.back().pieces.push_back(&stitches.groups[group][i]);
    }
  }
  std::erase_if(regions, [](const Region& region) { return region.empty(); });
  return regions;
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
  std::vector<Region> regions = regions_of(stitches);
  if (regions.empty()) return needle;
  if (!is_quick(stitches)) return regions.back().back().pieces.back()->points.back();

  Point at = needle.value_or(regions.front().front().pieces.front()->points.front());
  while (!regions.empty()) {
    auto distance_to = [at](const Region& region) { return nearest_step(region.front(), at).distance; };
    auto nearest = std::min_element(regions.begin(), regions.end(), [&](const Region& a, const Region& b) {
      return distance_to(a) < distance_to(b);
    });
    for (Stretch& stretch : *nearest) {
      while (!stretch.pieces.empty()) {
        Step step = nearest_step(stretch, at);
        at = step.exit;
        std::swap(stretch.pieces[step.piece], stretch.pieces.back());
        stretch.pieces.pop_back();
      }
    }
    std::swap(*nearest, regions.back());
    regions.pop_back();
  }
  return at;
}

}  // namespace purnel

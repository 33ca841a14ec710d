#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <vector>

#include "stitch/satin/skeleton/branches/chord_cut.h"
#include "stitch/satin/skeleton/grid/skeleton.h"

// Which segments of a skeleton belong to one column? It is settled joint by joint: a segment runs on into
// another one there, or it stops, and then the shape may be cut across.

namespace purnel {

/// What becomes of one end of a segment.
struct EndLink {
  enum class Kind : unsigned char {
    Open,     // undecided
    Tip,      // runs out
    Flat,     // ends where the way from `point` along `direction` meets the outline
    AtCut,    // ends at `cut`
    Continue  // runs on into `next`, whose link says the same of this one
  };
  Kind kind = Kind::Open;
  Point point = {};
  Point direction = {};
  std::size_t cut = 0;
  SegmentEnd next = {};
};

using SegmentEnds = std::array<EndLink, 2>;

struct BranchOptions {
  bool recut_corners = false;       // cut a straight branch off a corner square to itself
  bool snap_to_corners = false;     // let a cut end in an inner corner that it nearly meets
  bool pinch_cuts = false;          // part two loops that lie side by side
  bool leaf_links_through = false;  // at a fork, run on into a short dead end even round a bend
};

struct SkeletonBranches {
  std::vector<SegmentEnds> end_links;  // one for each segment, dead ones too
  std::vector<ChordCut> cuts;
  bool corner_recut = false;  // `recut_corners` made a difference
  bool pinched = false;       // `pinch_cuts` did
};

/// None when a branch has to be cut off a junction and no cut fits.
std::optional<SkeletonBranches> skeleton_branches(const Skeleton& skeleton, const BranchOptions& options);

}  // namespace purnel

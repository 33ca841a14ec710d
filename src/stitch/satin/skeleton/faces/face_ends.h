#pragma once

#include <array>
#include <cstddef>
#include <optional>

#include "stitch/satin/skeleton/branches/branch_centrelines.h"
#include "stitch/satin/skeleton/faces/shape_faces.h"

// Which two stretches of a face's outline are the ends of its column? The rest of it are the rails.

namespace purnel {

/// From one point of the outline forward to another, or the same one: a cut, or the cap round a tip.
struct EndPair {
  std::size_t first = 0;
  std::size_t last = 0;
  bool is_cut = false;
};

struct FaceEnds {
  std::array<EndPair, 2> pairs;  // cuts before caps

  /// How much of the centre line, at its start and at its end, is too near to a cap to tell the rungs' way.
  std::array<double, 2> margins;
};

/// The face gains a vertex where the centre line, carried on, leaves it in the middle of an edge. None unless
/// there are just two ends.
std::optional<FaceEnds> find_face_ends(ShapeFace& face, const BranchCentreline& line,
                                       const Boundary& boundary);

}  // namespace purnel

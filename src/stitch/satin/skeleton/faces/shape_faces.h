#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/skeleton/branches/chord_cut.h"

// Into which parts does a shape fall when it is cut along chords?

namespace purnel {

/// A point of an outline that is this near to one of its vertices is taken for the vertex.
inline constexpr double same_vertex = 0.05;

struct FaceEdge {
  enum class Kind : unsigned char {
    Boundary,    // a part of the shape's rings
    PassingCut,  // a cut that this face's column runs along
    CutEnd       // a cut at which it ends
  };
  Kind kind = Kind::Boundary;
  std::size_t cut_index = 0;

  bool is_boundary() const { return kind == Kind::Boundary; }
  bool is_cut_end() const { return kind == Kind::CutEnd; }
};

struct ShapeFace {
  Ring outline;                 // with a positive area
  std::vector<FaceEdge> edges;  // from each point of the outline to the next
  std::vector<Ring> holes;
};

/// For a skeleton's rings. None when cuts cross, have no length, or leave a ring that belongs to no face.
std::optional<std::vector<ShapeFace>> split_at_cuts(const Shape& rings, std::span<const ChordCut> cuts);

bool face_contains(const ShapeFace& face, Point point);

}  // namespace purnel

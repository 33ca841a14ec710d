#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "geom/segment_index.h"
#include "stitch/satin/cutter/pieces/concave_corners.h"
#include "stitch/satin/cutter/pieces/effort.h"
#include "stitch/satin/cutter/pieces/split_piece.h"

namespace purnel {

/// The cuts worth trying on a piece, best first: from one concave corner to another, then those that carry an
/// edge on through its corner, then those that halve a corner; within each kind the shorter one first.
///
/// A rough outline has thousands and the search looks at a handful, so a cut is only tested when its turn has
/// come.
class CutCandidates {
 public:
  /// With `wide_search` an edge may also be carried on to a vertex that lies nearly in line with it.
  CutCandidates(const ShapePiece& piece, bool wide_search, Effort& effort);

  /// None after the last one.
  std::optional<CutCandidate> next(Effort& effort);

 private:
  enum class Kind : unsigned char { CornerToCorner, EdgeCarriedOn, Bisector };
  struct Chord {
    Kind kind;
    double length;
    CutCandidate cut;
  };

  void propose(Kind kind, const CutEnd& from, const CutEnd& to);
  void propose_ray(Kind kind, const CutEnd& from, Point direction, std::span<const ConcaveCorner> corners);
  void propose_vertex_in_line(const CutEnd& from, Point direction, Effort& effort);

  CutEnd end_on_edge(std::size_t edge, double t) const;
  std::optional<CutEnd> first_hit(Point from, Point direction, double reach) const;
  bool leaves_inwards(const CutEnd& end, Point way) const;
  bool is_inside_piece(const CutCandidate& cut) const;

  Shape rings_;
  SegmentIndex edges_;
  std::vector<std::size_t> ring_starts_;  // among the edges
  std::vector<Chord> proposed_;
  std::size_t tested_ = 0;
  std::vector<CutCandidate> given_;
};

}  // namespace purnel

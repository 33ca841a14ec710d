/*
 * Divides a shape into faces along the cuts and pairs each centre line with one of them, from
 * which its column is made. A line that ends at a cut finds its face through that cut, and other
 * lines by where their points lie. The result is all or nothing: a single line without a free face
 * or a fitting column voids it.
 */
#include "stitch/satin/skeleton/skeleton_columns.h"

#include <algorithm>

#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "stitch/satin/skeleton/faces/face_column.h"

namespace purnel {

namespace {

std::optional<std::size_t> face_ending_at(std::size_t cut, std::span<const ShapeFace> faces) {
  auto is_the_cut = [cut](const FaceEdge& edge) { return edge.is_cut_end() && edge.cut_index == cut; };
  for (std::size_t i = 0; i < faces.size(); ++i)
    if (std::ranges::any_of(faces[i].edges, is_the_cut)) return i;
  return std::nullopt;
}

/// Points at even steps along a line, without its ends.
Polyline inner_samples(const Polyline& line) {
  // Gives 15 points: on a line of length 32 they lie at 2, 4 and so on up to 30.
  constexpr int parts = 16;
  double total = polyline_length(line);
  Polyline samples;
  for (int i = 1; i < parts; ++i) samples.push_back(polyline_point_at(line, i * total / parts));
  return samples;
}

std::ptrdiff_t face_score(const ShapeFace& face, const Polyline& samples) {
  return std::ranges::count_if(samples, [&](Point point) { return face_contains(face, point); });
}

/// The face that holds most of the line; the last of equals.
std::size_t face_holding(const Polyline& line, std::span<const ShapeFace> faces) {
  Polyline samples = inner_samples(line);
  std::size_t best = 0;
  std::ptrdiff_t best_score = 0;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    std::ptrdiff_t score = face_score(faces[i], samples);
    // Only a lower score is passed over, so an equal one moves the choice to the later face. If no
    // face holds a sample, the last face is returned.
    if (score < best_score) continue;
    best_score = score;
    best = i;
  }
  return best;
}

// The start is asked before the end. A cut that no face ends at gives none, without falling back
// on the samples.
std::optional<std::size_t> face_of(const BranchCentreline& line, std::span<const ShapeFace> faces) {
  for (const EndLink& link : {line.start, line.end})
    if (link.kind == EndLink::Kind::AtCut) return face_ending_at(link.cut, faces);
  return face_holding(line.points, faces);
}

}  // namespace

std::optional<std::vector<Column>> skeleton_columns(const Shape& rings,
                                                    std::span<const BranchCentreline> centrelines,
                                                    std::span<const ChordCut> cuts, bool cut_corners) {
  std::optional<std::vector<ShapeFace>> faces = split_at_cuts(rings, cuts);
  // Equal numbers here, together with the refusal of a face claimed twice below, ensure that no
  // face is left without a column.
  if (!faces || faces->size() != centrelines.size()) return std::nullopt;
  Boundary boundary(rings);
  std::vector<bool> is_claimed(faces->size());
  std::vector<Column> columns;
  for (const BranchCentreline& line : centrelines) {
    std::optional<std::size_t> face = face_of(line, *faces);
    if (!face || is_claimed[*face]) return std::nullopt;
    is_claimed[*face] = true;
    std::optional<Column> column = face_column((*faces)[*face], line, boundary, cut_corners);
    if (!column) return std::nullopt;
    columns.push_back(*std::move(column));
  }
  return columns;
}

}  // namespace purnel

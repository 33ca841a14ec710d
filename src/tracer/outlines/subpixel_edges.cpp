/*
 * Turns a ring of pixel corners into boundary pieces, with points moved off the grid by measured
 * offsets. The ring is read as a staircase of edges, with one sample for each pixel of length, and
 * split at the samples that have a cut point. Each stretch is judged as a whole first, and only
 * then do its samples add points, since `on_grid` decides which of them do.
 */
#include "tracer/outlines/subpixel_edges.h"

#include <algorithm>
#include <cmath>

#include "tracer/outlines/edge_line.h"
#include "tracer/outlines/staircase.h"

namespace purnel {
namespace {

/// In pixels. Offsets that differ by no more are the same.
constexpr double offset_noise = 0.03;

/// Whether more than three quarters of the offsets are the same.
bool is_on_grid(std::vector<double> offsets) {
  std::size_t count = offsets.size();
  // With an even count, the lower median is the greatest offset before the upper one. For 0, 0, 0,
  // 0.2 the median is 0 and one outlier is already too many, as 4 * 1 < 4 fails. Needs at least
  // one offset.
  auto upper = offsets.begin() + static_cast<std::ptrdiff_t>(count / 2);
  std::ranges::nth_element(offsets, upper);
  double lower = count % 2 == 1 ? *upper : *std::max_element(offsets.begin(), upper);
  double median = (lower + *upper) / 2;
  auto outliers =
      std::ranges::count_if(offsets, [&](double each) { return std::abs(each - median) > offset_noise; });
  return 4 * static_cast<std::size_t>(outliers) < count;
}

/// A place `along` pixels from the start of an edge and `out` pixels outside it.
Point beside(const Staircase::Edge& edge, double along, double out) {
  return point_of(edge.start) + along * point_of(edge.direction) + out * point_of(edge.normal());
}

Point middle_of_edge(const Staircase& stairs, const Staircase::Edge& edge) {
  double offsets = 0;
  for (const Staircase::Sample& sample : stairs.samples_of(edge)) offsets += sample.offset;
  auto length = static_cast<double>(edge.length);
  return beside(edge, length / 2, offsets / length);
}

void add_points_of_sample(const Staircase& stairs, std::size_t index, EdgePiece& piece) {
  const Staircase::Sample& sample = stairs.samples[index];
  const Staircase::Edge& edge = stairs.edges[sample.edge];
  std::size_t along = index - edge.first_sample;

  // A cut point stands in for the corner. Otherwise a corner takes the shifts of both edges that
  // meet in it.
  if (sample.cut) {
    piece.points.push_back(*sample.cut);
  } else if (along == 0 && stairs.starts_at_corner(sample.edge)) {
    Point shift_before =
        stairs.sample_before(index).offset * point_of(stairs.edge_before(sample.edge).normal());
    piece.points.push_back(beside(edge, 0, sample.offset) + shift_before);
  }

  if (edge.in_notch && !piece.on_grid) {
    if (edge.notch_corner) piece.points.push_back(*edge.notch_corner);
  } else if (edge.soft) {
    // Only the middle sample adds a point, so a soft edge gives one even when a cut divides it:
    // with length 5, sample 2 puts it 2.5 pixels along.
    if (along == edge.length / 2) piece.points.push_back(middle_of_edge(stairs, edge));
  } else if (edge.step || !piece.on_grid) {
    piece.points.push_back(beside(edge, static_cast<double>(along) + 0.5, sample.offset));
  }
}

/// Of the samples from `first` up to `end`, which may lie a turn further on.
EdgePiece make_piece(const Staircase& stairs, std::size_t first, std::size_t end) {
  std::vector<double> offsets;
  offsets.reserve(end - first);
  SoftEdgeTest softness;
  for (std::size_t i = first; i < end; ++i) {
    offsets.push_back(stairs.sample(i).offset);
    softness.add(stairs.sample(i).stats);
  }
  // The next piece starts with this same point, so the two join exactly. Without a cut here the
  // ring has none at all, and the piece is closed.
  const std::optional<Point>& last_point = stairs.sample(end).cut;
  EdgePiece piece = {{}, !last_point, is_on_grid(std::move(offsets)), softness.is_soft()};
  for (std::size_t i = first; i < end; ++i) add_points_of_sample(stairs, i % stairs.samples.size(), piece);
  if (last_point) piece.points.push_back(*last_point);
  return piece;
}

}  // namespace

std::vector<EdgePiece> subpixel_edges(const LayerContext& context, const PixelRing& ring) {
  Staircase stairs = ring.points.size() >= 4 ? read_staircase(context, ring) : Staircase{};
  std::size_t count = stairs.samples.size();
  if (count == 0) {
    EdgePiece piece = {{}, true, true, false};
    for (PixelCorner corner : ring.points) piece.points.push_back(point_of(corner));
    return {piece};
  }

  std::vector<std::size_t> starts;
  for (std::size_t i = 0; i < count; ++i) {
    if (stairs.samples[i].cut) starts.push_back(i);
  }
  if (starts.empty()) starts.push_back(0);
  // The first start comes again one turn later, so the last piece runs over the ring's end: cuts
  // at samples 3 and 7 of 10 give 3 to 7 and 7 to 13.
  starts.push_back(starts.front() + count);
  std::vector<EdgePiece> pieces;
  for (std::size_t i = 1; i < starts.size(); ++i)
    pieces.push_back(make_piece(stairs, starts[i - 1], starts[i]));
  return pieces;
}

}  // namespace purnel

#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"
#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"
#include "tracer/outlines/soft_edges.h"

// A ring of pixel corners, measured against the picture side by side, and read: which of its turns are
// corners of the drawing, and which are only the steps by which pixels follow a slope?
//
// Every rule here gives the same answer to the region on the other side, which walks the other way.

namespace purnel {

struct Staircase {
  /// One side of one pixel.
  struct Sample {
    /// How far the real edge lies outside it; a multiple of 1/1024.
    double offset = 0;
    EdgeStats stats;
    std::size_t edge = 0;
    /// Set where a new neighbour begins, or other edges join: the place where the ring is cut before this
    /// side.
    std::optional<Point> cut;
  };

  /// From one turn of the ring to the next.
  struct Edge {
    PixelCorner start;
    PixelCorner direction;  // one pixel along x or y
    std::size_t length = 0;
    std::size_t first_sample = 0;
    /// One pixel long, between opposite turns: a step in a slope.
    bool step = false;
    /// One of a flight of short edges in a blur.
    bool soft = false;
    /// One of two steps that together have taken a pixel off a corner; the first holds that corner.
    bool in_notch = false;
    std::optional<Point> notch_corner = {};

    /// Points out of the region.
    PixelCorner normal() const { return {direction.y, -direction.x}; }
  };

  std::vector<Sample> samples;
  std::vector<Edge> edges;

  // Indices go round the ring.
  const Sample& sample(std::size_t index) const { return samples[wrapped(index, samples.size())]; }
  const Edge& edge(std::size_t index) const { return edges[wrapped(index, edges.size())]; }
  const Edge& edge_before(std::size_t index) const { return edge(index + edges.size() - 1); }
  const Sample& sample_before(std::size_t index) const { return sample(index + samples.size() - 1); }

  std::span<const Sample> samples_of(const Edge& of) const {
    return std::span(samples).subspan(of.first_sample, of.length);
  }

  /// Whether the turn at the start of an edge is a corner of the drawing.
  bool starts_at_corner(std::size_t index) const {
    const Edge &before = edge_before(index), &after = edge(index);
    return !before.step && !after.step && !(before.soft && after.soft);
  }

 private:
  static std::size_t wrapped(std::size_t index, std::size_t count) {
    return index < count ? index : index % count;
  }
};

Staircase read_staircase(const LayerContext& context, const PixelRing& ring);

}  // namespace purnel

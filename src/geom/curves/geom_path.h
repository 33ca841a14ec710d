#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <span>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "geom/curves/cubic.h"
#include "geom/point.h"
#include "geom/transform.h"

// The outlines that the tracer makes. Unlike a `BezierPath`, their nodes know whether they are corners, and
// a copy shares its nodes with the original until one of the two is changed.

namespace purnel {

/// A quarter of an ellipse has handles of this share of its radii.
inline constexpr double quarter_handle = 0.5522847498307936;

enum class NodeKind : unsigned char { Corner, Smooth };

struct GeomNode {
  Point point;
  Point h_in;   // second control of the segment that arrives here
  Point h_out;  // first control of the segment that leaves
  NodeKind kind = NodeKind::Corner;

  /// Between two straight sides.
  static GeomNode corner(Point point) { return {point, point, point, NodeKind::Corner}; }

  friend bool operator==(const GeomNode&, const GeomNode&) = default;
};

/// One drawing command of a walked subpath; never a quadratic.
using GeomElement = PathCommand;

/// Segment i runs from node i to node i + 1; a closed subpath has one more, back to node 0.
class GeomSubpath {
 public:
  /// Nodes lie in chunks of this many, the last chunk holding the rest.
  static constexpr std::size_t chunk_size = 256;

  bool closed = false;

  static GeomSubpath from_nodes(std::vector<GeomNode> nodes, bool closed = false);

  std::size_t node_count() const { return node_count_; }
  const GeomNode& node(std::size_t index) const {
    return chunks_.at(index / chunk_size)->at(index % chunk_size);
  }
  std::vector<GeomNode> all_nodes() const;
  std::vector<GeomNode> take_nodes() &&;

  std::size_t chunk_count() const { return chunks_.size(); }
  /// The only way to change nodes: a chunk that is shared is copied first.
  std::span<GeomNode> chunk_mut(std::size_t index);

  /// 0 for fewer than two nodes.
  std::size_t segment_count() const;
  /// Indices wrap around; needs a node.
  FitCubic segment(std::size_t index) const;
  /// Whether both of its handles lie within 1e-9 of their points.
  bool is_line_segment(std::size_t index) const;

  /// Appends a move, a line or a cubic for each segment, and a close when it is closed.
  void to_elements(std::vector<GeomElement>& elements) const;

  /// From its first node along all segments, straying at most `tolerance`. A closed one ends where it began.
  Polyline flattened(double tolerance) const;

  /// Positive when it runs clockwise on the screen. An open subpath is closed by a straight edge.
  double signed_area() const;

  /// Makes node `first` (at most the node count) the first one.
  void rotate_start(std::size_t first);
  /// The same curve run the other way: the nodes' order and their handles are swapped.
  void reverse();

  friend bool operator==(const GeomSubpath& a, const GeomSubpath& b) {
    return a.closed == b.closed && a.all_nodes() == b.all_nodes();
  }

 private:
  std::vector<std::shared_ptr<std::vector<GeomNode>>> chunks_;
  std::size_t node_count_ = 0;
};

struct GeomPath {
  std::vector<GeomSubpath> subpaths;  // in drawing order

  // One closed subpath each, clockwise on the screen.

  /// `p` and `q` are opposite corners. Starts at the upper left one.
  static GeomPath rect(Point p, Point q);
  /// A radius for each corner of `rect`, in its order. Starts where the first corner's arc ends.
  static GeomPath rounded_rect(Point p, Point q, const std::array<double, 4>& radii);
  /// In the box of `p` and `q`. Starts on the left.
  static GeomPath ellipse(Point p, Point q);
  /// At least a triangle. Unturned, it starts straight above its centre.
  static GeomPath regular_polygon(Point centre, double radius, unsigned sides, double rotation_degrees);

  std::size_t node_count() const;

  GeomPath transformed(const Transform& transform) const;
  void transform_in_place(const Transform& transform);

  friend bool operator==(const GeomPath&, const GeomPath&) = default;
};

}  // namespace purnel

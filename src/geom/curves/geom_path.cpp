/*
 * Builds, walks and changes outlines whose nodes lie in shared chunks. Copying a subpath copies
 * only pointers, and `chunk_mut` gives a chunk of its own to whoever changes it. Operations that
 * reorder nodes take them all out, work on a flat list and build the chunks anew with
 * `from_nodes`. The basic shapes are made as lists of nodes in the same way.
 */
#include "geom/curves/geom_path.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "geom/angles.h"
#include "geom/curves/geom_corners.h"
#include "geom/polyline.h"

namespace purnel {
namespace {

// Sorts each coordinate by itself, so any two opposite corners will do, in either order.
Box box_of_corners(Point p, Point q) {
  return {{std::fmin(p.x, q.x), std::fmin(p.y, q.y)}, {std::fmax(p.x, q.x), std::fmax(p.y, q.y)}};
}

GeomPath closed_path(std::vector<GeomNode> nodes) {
  return {{GeomSubpath::from_nodes(std::move(nodes), true)}};
}

}  // namespace

GeomSubpath GeomSubpath::from_nodes(std::vector<GeomNode> nodes, bool closed) {
  GeomSubpath subpath;
  subpath.closed = closed;
  subpath.node_count_ = nodes.size();
  // Every chunk but the last is full, which `node` relies on to find an index by division: 600
  // nodes give chunks of 256, 256 and 88. A list that fits into one chunk is moved in without
  // copying its nodes.
  if (nodes.size() > chunk_size) {
    for (std::size_t first = 0; first < nodes.size(); first += chunk_size) {
      auto part = std::span(nodes).subspan(first, std::min(chunk_size, nodes.size() - first));
      subpath.chunks_.push_back(std::make_shared<std::vector<GeomNode>>(part.begin(), part.end()));
    }
  } else if (!nodes.empty()) {
    subpath.chunks_.push_back(std::make_shared<std::vector<GeomNode>>(std::move(nodes)));
  }
  return subpath;
}

std::vector<GeomNode> GeomSubpath::all_nodes() const {
  std::vector<GeomNode> nodes;
  nodes.reserve(node_count_);
  for (const auto& chunk : chunks_) nodes.insert(nodes.end(), chunk->begin(), chunk->end());
  return nodes;
}

std::vector<GeomNode> GeomSubpath::take_nodes() && {
  // The nodes may be moved out only if they lie in one chunk that no other subpath holds;
  // otherwise they are copied, and the other holders keep theirs. Either way this subpath ends up
  // without nodes, but `closed` stays.
  bool sole_owner = chunks_.size() == 1 && chunks_[0].use_count() == 1;
  std::vector<GeomNode> nodes = sole_owner ? std::move(*chunks_[0]) : all_nodes();
  chunks_.clear();
  node_count_ = 0;
  return nodes;
}

std::span<GeomNode> GeomSubpath::chunk_mut(std::size_t index) {
  auto& chunk = chunks_.at(index);
  // Only this subpath's pointer is replaced, so other holders go on seeing the old nodes. An index
  // out of range has already thrown in `at`.
  if (chunk.use_count() > 1) chunk = std::make_shared<std::vector<GeomNode>>(*chunk);
  return *chunk;
}

std::size_t GeomSubpath::segment_count() const {
  if (node_count_ < 2) return 0;
  return closed ? node_count_ : node_count_ - 1;
}

FitCubic GeomSubpath::segment(std::size_t index) const {
  const GeomNode& from = node(index % node_count_);
  const GeomNode& to = node((index + 1) % node_count_);
  return {from.point, from.h_out, to.h_in, to.point};
}

bool GeomSubpath::is_line_segment(std::size_t index) const {
  return segment(index).is_line();
}

void GeomSubpath::to_elements(std::vector<GeomElement>& elements) const {
  using Kind = GeomElement::Kind;
  if (node_count_ == 0) return;
  elements.push_back({Kind::Move, node(0).point, {}, {}});
  for (std::size_t i = 0; i < segment_count(); ++i) {
    FitCubic cubic = segment(i);
    elements.push_back(is_line_segment(i)
                           ? GeomElement{Kind::Line, cubic.end, {}, {}}
                           : GeomElement{Kind::Cubic, cubic.end, cubic.control1, cubic.control2});
  }
  if (closed) elements.push_back({Kind::Close, {}, {}, {}});
}

Polyline GeomSubpath::flattened(double tolerance) const {
  if (node_count_ == 0) return {};
  Polyline line = {node(0).point};
  for (std::size_t i = 0; i < segment_count(); ++i) {
    const FitCubic cubic = segment(i);
    if (is_line_segment(i)) {
      line.push_back(cubic.end);
    } else {
      flatten_cubic(cubic.start, cubic.control1, cubic.control2, cubic.end, tolerance, line);
    }
  }
  return line;
}

double GeomSubpath::signed_area() const {
  // Adding to -0.0 leaves the first term exactly as it is, even the sign of a zero.
  double area = -0.0;
  for (std::size_t i = 0; i < segment_count(); ++i) area += segment(i).swept_area();
  // The straight edge back to the start sweeps half the cross product of its ends. For an open
  // line through (0, 0), (4, 0) and (4, 3) the sides give 0 and 6 and this edge 0, so the area is
  // 6.
  if (!closed && node_count_ > 0) area += cross(node(node_count_ - 1).point, node(0).point) / 2;
  return area;
}

void GeomSubpath::rotate_start(std::size_t first) {
  // `take_nodes` empties the chunks but leaves `closed`, which is still needed to rebuild.
  std::vector<GeomNode> nodes = std::move(*this).take_nodes();
  // A `first` past the end is lowered to the node count, for which the rotation changes nothing.
  std::ranges::rotate(nodes, nodes.begin() + static_cast<std::ptrdiff_t>(std::min(first, nodes.size())));
  *this = from_nodes(std::move(nodes), closed);
}

void GeomSubpath::reverse() {
  std::vector<GeomNode> nodes = std::move(*this).take_nodes();
  std::ranges::reverse(nodes);
  // What arrived at a node now leaves it; without the swap each segment would pick up the wrong
  // controls.
  for (GeomNode& each : nodes) std::swap(each.h_in, each.h_out);
  *this = from_nodes(std::move(nodes), closed);
}

GeomPath GeomPath::rect(Point p, Point q) {
  auto [low, high] = box_of_corners(p, q);
  return closed_path({GeomNode::corner(low), GeomNode::corner({high.x, low.y}), GeomNode::corner(high),
                      GeomNode::corner({low.x, high.y})});
}

GeomPath GeomPath::rounded_rect(Point p, Point q, const std::array<double, 4>& radii) {
  // All nodes of `rect` are corners, so each of the four radii reaches its own.
  return round_geom_corners(rect(p, q), radii);
}

GeomPath GeomPath::ellipse(Point p, Point q) {
  auto [low, high] = box_of_corners(p, q);
  Point centre = (low + high) / 2;
  Point right = {(high.x - low.x) / 2, 0};
  Point down = {0, (high.y - low.y) / 2};
  // `heading` is the half axis that the curve runs along at this node. In a box from (0, 0) to (4,
  // 2) the left node is (0, 1) with heading (0, -1), so its handles lie at about (0, 1.55) and (0,
  // 0.45).
  auto node = [&](Point radius, Point heading) {
    Point point = centre + radius;
    return GeomNode{point, point - quarter_handle * heading, point + quarter_handle * heading,
                    NodeKind::Smooth};
  };
  return closed_path({node(-right, -down), node(-down, right), node(right, down), node(down, -right)});
}

GeomPath GeomPath::regular_polygon(Point centre, double radius, unsigned sides, double rotation_degrees) {
  constexpr double pi = std::numbers::pi;
  unsigned count = std::max(sides, 3u);
  // With y pointing down, a quarter turn back puts the first node above the centre, and growing
  // angles run clockwise: four unturned sides start at the top, then go right, bottom and left.
  double first_angle = radians(rotation_degrees) - pi / 2;
  std::vector<GeomNode> nodes;
  for (unsigned i = 0; i < count; ++i) {
    double angle = first_angle + i * (2 * pi) / count;
    nodes.push_back(GeomNode::corner(centre + radius * Point{std::cos(angle), std::sin(angle)}));
  }
  return closed_path(std::move(nodes));
}

std::size_t GeomPath::node_count() const {
  std::size_t count = 0;
  for (const GeomSubpath& subpath : subpaths) count += subpath.node_count();
  return count;
}

GeomPath GeomPath::transformed(const Transform& transform) const {
  // The copy shares its chunks with this path at first; `chunk_mut` separates them before the
  // first write, so this path keeps its nodes.
  GeomPath copy = *this;
  copy.transform_in_place(transform);
  return copy;
}

void GeomPath::transform_in_place(const Transform& transform) {
  for (GeomSubpath& subpath : subpaths) {
    for (std::size_t chunk = 0; chunk < subpath.chunk_count(); ++chunk) {
      for (GeomNode& node : subpath.chunk_mut(chunk)) {
        // Handles are stored as positions, not as offsets from their node, so they go through the
        // whole transform as the point does.
        node = {transform(node.point), transform(node.h_in), transform(node.h_out), node.kind};
      }
    }
  }
}

}  // namespace purnel

/*
 * Turns drawing commands into nodes with handles, and such paths back into path data, transformed
 * copies or point lists. Reading keeps one open subpath, which a move, a close or the end of the
 * commands files away. Writing and flattening both walk the pairs from `segment_pairs`, so they
 * agree on whether there is a closing segment. Straightness is nowhere stored: it follows from
 * handles that equal their points exactly.
 */
#include "geom/curves/bezier_path.h"

#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

// A subpath whose last point lies nearer than this to its first one ends there.
constexpr double closing_distance = 1e-6;

// 0.03 mm in designs.
constexpr double flattening_tolerance = 0.3;

bool is_straight(const BezierNode& from, const BezierNode& to) {
  return from.h_out == from.point && to.h_in == to.point;
}

BezierNode plain_node(Point point) {
  return {point, point, point};
}

/// A last node on top of the first one melts into it, so that a curved end keeps its shape.
void close_subpath(BezierSubpath& subpath) {
  std::vector<BezierNode>& nodes = subpath.nodes;
  if (nodes.size() >= 2 && distance(nodes.back().point, nodes.front().point) < closing_distance) {
    // The last segment now ends at the first node, so its incoming handle has to move there before
    // the node goes.
    nodes.front().h_in = nodes.back().h_in;
    nodes.pop_back();
  }
  subpath.closed = true;
}

void push_point(std::string& text, Point point) {
  push_number(text, point.x);
  text += ' ';
  push_number(text, point.y);
  text += ' ';
}

}  // namespace

BezierPath parse_svg_path_data(std::string_view data) {
  return bezier_path_from_commands(parse_path_commands(data), {});
}

BezierPath bezier_path_from_commands(const std::vector<PathCommand>& commands, const Transform& transform) {
  BezierPath path;
  BezierSubpath open;
  auto finish = [&] {
    if (!open.nodes.empty()) path.push_back(std::move(open));
    // Clears the `closed` flag too, and leaves no nodes, which is how the loop knows that no
    // subpath is open.
    open = {};
  };
  for (const PathCommand& command : commands) {
    Point to = transform(command.to);
    if (command.kind == PathCommand::Kind::Move) {
      finish();
      open.nodes.push_back(plain_node(to));
      continue;
    }
    // After a close, drawing commands are dropped until the next move.
    if (open.nodes.empty()) continue;
    // This reference dies with the next `push_back`, so `h_out` is set before the new node is
    // added. Each node starts with `h_out` on its point, which is why a line needn't touch it.
    BezierNode& last = open.nodes.back();
    switch (command.kind) {
      case PathCommand::Kind::Move:
        break;
      case PathCommand::Kind::Line:
        open.nodes.push_back(plain_node(to));
        break;
      case PathCommand::Kind::Quadratic: {
        constexpr double two_thirds = 0.6666666666666666;
        Point control = transform(command.c1);
        // The cubic that draws the same curve has its controls two thirds of the way to the
        // quadratic's one. From 0 to 6 with the control at 3, they are 2 and 4.
        last.h_out = last.point + two_thirds * (control - last.point);
        open.nodes.push_back({to, to + two_thirds * (control - to), to});
        break;
      }
      case PathCommand::Kind::Cubic:
        last.h_out = transform(command.c1);
        open.nodes.push_back({to, transform(command.c2), to});
        break;
      case PathCommand::Kind::Close:
        close_subpath(open);
        finish();
        break;
    }
  }
  finish();
  return path;
}

std::string bezier_path_to_svg_data(const BezierPath& path) {
  std::string text;
  for (const BezierSubpath& subpath : path) {
    if (subpath.nodes.empty()) continue;
    text += 'M';
    push_point(text, subpath.nodes[0].point);
    for (auto [start, end] : segment_pairs(subpath)) {
      const BezierNode& from = subpath.nodes[start];
      const BezierNode& to = subpath.nodes[end];
      // A curved closing segment is written in full, although "Z" follows. Read back, its last
      // node lies on the first, and `close_subpath` merges them.
      if (!is_straight(from, to)) {
        text += 'C';
        push_point(text, from.h_out);
        push_point(text, to.h_in);
        push_point(text, to.point);
      } else if (end != 0) {  // "Z" draws the closing line
        text += 'L';
        push_point(text, to.point);
      }
    }
    if (subpath.closed) text += "Z ";
  }
  // Every piece ends with a space, so one is left over; an empty text has none to take.
  if (!text.empty()) text.pop_back();
  return text;
}

BezierPath transform_bezier_path(const BezierPath& path, const Transform& transform) {
  BezierPath out = path;
  for (BezierSubpath& subpath : out) {
    for (BezierNode& node : subpath.nodes) {
      // Equal points stay equal under the same transform, so straight sides stay straight.
      node = {transform(node.point), transform(node.h_in), transform(node.h_out)};
    }
  }
  return out;
}

std::vector<std::pair<std::size_t, std::size_t>> segment_pairs(const BezierSubpath& subpath) {
  std::vector<std::pair<std::size_t, std::size_t>> pairs;
  std::size_t count = subpath.nodes.size();
  if (count < 2) return pairs;
  for (std::size_t i = 1; i < count; ++i) pairs.emplace_back(i - 1, i);
  // Two closed nodes give (0, 1) and (1, 0), there and back; a single node has no segment even
  // when closed.
  if (subpath.closed) pairs.emplace_back(count - 1, 0);
  return pairs;
}

std::vector<FlatSubpath> flatten_bezier_path(const BezierPath& path) {
  std::vector<FlatSubpath> flat;
  for (const BezierSubpath& subpath : path) {
    if (subpath.nodes.empty()) continue;
    Polyline points = {subpath.nodes[0].point};
    for (auto [start, end] : segment_pairs(subpath)) {
      const BezierNode& from = subpath.nodes[start];
      const BezierNode& to = subpath.nodes[end];
      if (is_straight(from, to)) {
        points.push_back(to.point);
      } else {
        flatten_cubic(from.point, from.h_out, to.h_in, to.point, flattening_tolerance, points);
      }
    }
    // A lone node has no segments and leaves nothing to draw.
    if (points.size() == 1) continue;
    // The closing segment has come back to the first point, which `closed` already implies.
    if (subpath.closed && distance(points.back(), points.front()) < closing_distance) points.pop_back();
    flat.push_back({std::move(points), subpath.closed});
  }
  return flat;
}

}  // namespace purnel

#include "svg/bounds.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "geom/box.h"
#include "geom/curves/measured_path.h"
#include "svg/text.h"
#include "svg/tree.h"

namespace purnel {

namespace {

class Bounds {
 public:
  void add(Point point, Point reach) {
    if (!is_finite(point)) return;
    box_ = box_around(box_, Box{point - reach, point + reach});
  }

  std::optional<Box> box() const {
    if (is_empty(box_)) return std::nullopt;
    return box_;
  }

 private:
  Box box_ = empty_box;
};

/// Calls `visit` with the places strictly inside the curve where it turns back in one direction.
template <class Visit>
void turning_points(double p0, double p1, double p2, double p3, const Visit& visit) {
  double a = p3 - p0 + 3 * (p1 - p2);
  double b = 2 * (p0 - 2 * p1 + p2);
  double c = p1 - p0;
  auto visit_inside = [&](double t) {
    if (t > 0 && t < 1) visit(t);
  };
  if (std::abs(a) < 1e-12 * (std::abs(b) + std::abs(c))) {
    if (b != 0) visit_inside(-c / b);
    return;
  }
  double under_root = b * b - 4 * a * c;
  if (under_root < 0) return;
  double root = std::sqrt(under_root);
  visit_inside((-b + root) / (2 * a));
  visit_inside((-b - root) / (2 * a));
}

void add_cubic(Bounds& bounds, const CubicSegment& p, Point reach) {
  bounds.add(p.end, reach);
  auto add = [&](double t) { bounds.add(p.at(t), reach); };
  turning_points(p.start.x, p.control1.x, p.control2.x, p.end.x, add);
  turning_points(p.start.y, p.control1.y, p.control2.y, p.end.y, add);
}

/// `reach` is how far the pen goes beyond the line to each side.
void add_path(Bounds& bounds, const std::vector<PathCommand>& commands, const Transform& transform,
              Point reach) {
  Point last;
  for (const PathCommand& command : commands) {
    if (command.kind == PathCommand::Kind::Close) continue;
    Point to = transform(command.to);
    if (command.kind == PathCommand::Kind::Move) {  // draws nothing by itself
      last = to;
      continue;
    }
    bounds.add(last, reach);
    Point c1 = transform(command.c1);
    if (command.kind == PathCommand::Kind::Cubic) {
      add_cubic(bounds, {last, c1, transform(command.c2), to}, reach);
    } else if (command.kind == PathCommand::Kind::Quadratic) {
      add_cubic(bounds, {last, last + (c1 - last) * (2.0 / 3), to + (c1 - to) * (2.0 / 3), to}, reach);
    } else {
      bounds.add(to, reach);
    }
    last = to;
  }
}

/// By the boxes of their stitches.
void add_bx_letters(Bounds& bounds, const BxText& text, const Transform& frame) {
  for (const BxLetter& letter : text.letters) {
    if (!letter.glyph) continue;
    auto [min, max] = letter.glyph->box;
    for (Point corner : {min, Point{max.x, min.y}, max, Point{min.x, max.y}})
      bounds.add(frame(letter.transform(corner)), {});
  }
}

/// Whether a subpath goes to more than one place from its start.
bool may_enclose(std::span<const PathCommand> subpath) {
  Polyline places;
  for (const PathCommand& command : subpath) {
    auto visit = [&](Point point) {
      if (std::find(places.begin(), places.end(), point) == places.end()) places.push_back(point);
    };
    if (command.kind != PathCommand::Kind::Close) visit(command.to);
    if (command.kind == PathCommand::Kind::Quadratic || command.kind == PathCommand::Kind::Cubic)
      visit(command.c1);
    if (command.kind == PathCommand::Kind::Cubic) visit(command.c2);
    if (places.size() > 2) return true;
  }
  return false;
}

/// A stray line in a path that is only filled shows nothing.
std::vector<PathCommand> without_bare_lines(const std::vector<PathCommand>& commands) {
  std::vector<PathCommand> kept;
  for (auto start = commands.begin(); start != commands.end();) {
    auto end = std::find_if(start + 1, commands.end(), [](const PathCommand& command) {
      return command.kind == PathCommand::Kind::Move;
    });
    if (may_enclose({start, end})) kept.insert(kept.end(), start, end);
    start = end;
  }
  return kept;
}

}  // namespace

std::optional<Box> path_bounds(const std::vector<PathCommand>& commands) {
  Bounds bounds;
  add_path(bounds, commands, {}, {});
  return bounds.box();
}

std::optional<Box> SvgTree::bounding_box() const {
  Bounds bounds;
  for (const SvgNode& node : nodes_) {
    auto add = [&](const std::vector<PathCommand>& commands, const std::optional<SvgStroke>& stroke) {
      // The pen is a circle in the element's own units, and an ellipse on the page.
      const Transform& t = node.transform;
      double half = stroke ? stroke->width / 2 : 0;
      add_path(bounds, stroke ? commands : without_bare_lines(commands), t,
               {half * length({t.a, t.c}), half * length({t.b, t.d})});
    };
    if (node.kind == SvgNode::Kind::Path && node.visible) add(node.commands, node.stroke);
    if (node.kind != SvgNode::Kind::Text) continue;
    for (const TextOutline& outline : node.text->outlines)
      add(outline.commands, node.text->elements[outline.element].stroke);
    if (node.text->bx) add_bx_letters(bounds, *node.text->bx, node.transform);
  }
  return bounds.box();
}

}  // namespace purnel

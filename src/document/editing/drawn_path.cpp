#include "document/editing/drawn_path.h"

#include "base/error.h"
#include "document/editing/find_object.h"
#include "document/reading/page.h"
#include "geom/curves/measured_path.h"

namespace purnel {

namespace {

/// "M 1 1 Z" draws nothing, but would give the same node as a dot, which is sewn.
std::vector<PathCommand> without_empty_subpaths(const std::vector<PathCommand>& commands) {
  std::vector<PathCommand> kept;
  for (const PathCommand& command : commands) {
    if (command.kind == PathCommand::Kind::Close && !kept.empty() &&
        kept.back().kind == PathCommand::Kind::Move) {
      kept.pop_back();
    } else {
      kept.push_back(command);
    }
  }
  return kept;
}

/// A drop or a dot, drawn as one segment that ends where it began, has a single node: it would be written
/// without that segment.
void split_single_loop(BezierSubpath& subpath) {
  if (!subpath.closed || subpath.nodes.size() != 1) return;
  CubicSegment loop = segment_from(subpath, 0);
  CubicSegment there = cubic_subsegment(loop, 0, 0.5), back = cubic_subsegment(loop, 0.5, 1);
  subpath.nodes = {{loop.start, back.control2, there.control1}, {there.end, there.control2, back.control1}};
}

}  // namespace

DrawnOutline drawn_path(const Document& document, std::size_t index) {
  const std::string& id = object_at(document, index).id;
  const SvgNode* node = document.tree->find(id);
  if (!node) throw Error(id + " isn't drawn");
  if (node->kind != SvgNode::Kind::Path) throw Error("lettering is edited as text, not point by point");
  Transform to_design = design_frame(document, node->transform);
  BezierPath path = bezier_path_from_commands(without_empty_subpaths(node->commands), to_design);
  for (BezierSubpath& subpath : path) split_single_loop(subpath);
  return {std::move(path), to_design, node->element};
}

}  // namespace purnel

#include "svg/text/text_path.h"

#include <algorithm>
#include <utility>

#include "geom/curves/path_commands.h"

namespace purnel {

namespace {

/// A line whose handles lie on its ends is run through at a changing speed, which chords measure badly.
void even_out_lines(BezierSubpath& subpath) {
  for (auto [start, end] : segment_pairs(subpath)) {
    BezierNode& from = subpath.nodes[start];
    BezierNode& to = subpath.nodes[end];
    if (from.h_out != from.point || to.h_in != to.point) continue;
    Point third = (to.point - from.point) / 3;
    from.h_out += third;
    to.h_in -= third;
  }
}

/// Taken across a tiny stretch, so that there is one also where a handle lies on its node.
Point direction_at(const CubicSegment& cubic, double t) {
  constexpr double step = 1e-4;
  Point direction = unit(cubic.at(std::min(t + step, 1.0)) - cubic.at(std::max(t - step, 0.0)));
  return direction == Point{} ? Point{1, 0} : direction;
}

}  // namespace

TextPath::TextPath(std::vector<PathCommand> commands, const Transform& transform, std::uint32_t element)
    : commands_(std::move(commands)), element_(element) {
  for (PathCommand& command : commands_) command = transformed(command, transform);
  for (BezierSubpath& subpath : bezier_path_from_commands(commands_, {})) {
    even_out_lines(subpath);
    if (std::optional<MeasuredPath> measured = MeasuredPath::create(subpath)) {
      ends_.push_back(length() + measured->total());
      subpaths_.push_back(std::move(*measured));
    }
  }
}

std::optional<TextPath::Place> TextPath::at(double distance) const {
  if (ends_.empty() || !(distance >= 0 && distance <= length())) return std::nullopt;
  auto end = std::lower_bound(ends_.begin(), ends_.end(), distance);
  const MeasuredPath& subpath = subpaths_.at(static_cast<std::size_t>(end - ends_.begin()));
  auto [segment, t] = subpath.locate(1 - (*end - distance) / subpath.total());
  const CubicSegment& cubic = subpath.segments().at(segment);
  return Place{cubic.at(t), direction_at(cubic, t)};
}

}  // namespace purnel

/*
 * Turns an outline's commands into straight segments in single precision. Each command starts from
 * the point where the last one ended, and every contour is led back to its start, so that a level
 * line's crossings can be counted on the result.
 */
#include "fonts/outline_collector.h"

namespace purnel {

namespace {

constexpr int curve_pieces = 8;

}  // namespace

void OutlineCollector::move_to(float x, float y) {
  close();
  current_ = start_ = {x, y};
}

void OutlineCollector::line_to(float x, float y) {
  segments_.push_back({current_.x, current_.y, x, y});
  current_ = {x, y};
}

void OutlineCollector::quad_to(float x1, float y1, float x, float y) {
  // A copy, because each `line_to` below moves `current_`.
  Place from = current_;
  for (int k = 1; k <= curve_pieces; ++k) {
    // Halfway, from 0 by way of 80 to 100, the weights 1/4, 1/2 and 1/4 give 65. At the last step
    // `s` is 0, so the curve ends exactly on its given point.
    float t = static_cast<float>(k) / curve_pieces, s = 1 - t;
    auto at = [&](float start, float control, float end) {
      return s * s * start + 2 * t * s * control + t * t * end;
    };
    line_to(at(from.x, x1, x), at(from.y, y1, y));
  }
}

/// In the font's own single precision, which `FitCubic` doesn't have.
void OutlineCollector::curve_to(float x1, float y1, float x2, float y2, float x, float y) {
  Place from = current_;
  for (int k = 1; k <= curve_pieces; ++k) {
    float t = static_cast<float>(k) / curve_pieces, s = 1 - t;
    auto at = [&](float start, float first, float second, float end) {
      return s * s * s * start + 3 * t * s * s * first + 3 * t * t * s * second + t * t * t * end;
    };
    line_to(at(from.x, x1, x2, x), at(from.y, y1, y2, y));
  }
}

// Adds nothing when the contour is already back at its start, so closing twice does no harm.
void OutlineCollector::close() {
  if (current_ != start_) line_to(start_.x, start_.y);
}

std::vector<OutlineSegment> outline_segments(const std::vector<PathCommand>& outline) {
  using Kind = PathCommand::Kind;
  auto x = [](Point point) { return static_cast<float>(point.x); };
  auto y = [](Point point) { return static_cast<float>(point.y); };
  OutlineCollector collector;
  for (const auto& [kind, to, c1, c2] : outline) {
    if (kind == Kind::Move) collector.move_to(x(to), y(to));
    if (kind == Kind::Line) collector.line_to(x(to), y(to));
    if (kind == Kind::Quadratic) collector.quad_to(x(c1), y(c1), x(to), y(to));
    if (kind == Kind::Cubic) collector.curve_to(x(c1), y(c1), x(c2), y(c2), x(to), y(to));
    if (kind == Kind::Close) collector.close();
  }
  // For a last contour that has no Close command.
  collector.close();
  return collector.segments();
}

}  // namespace purnel

#include "document/reading/flatten.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// And a hair, because in letters of a round size many curves need just so many points: their place would
/// decide whether they get one more, and no copy of a word would be like the other.
constexpr double tolerance = 0.3 + 1e-9;

/// The points of an outline are copied and measured many times before any stitch is made of them.
constexpr double steps_per_outline_point = 5 * steps_per_point;

class Flattener {
 public:
  Flattener(const Transform& transform, bool has_caps) : transform_(transform), has_caps_(has_caps) {}

  void add(const PathCommand& command) {
    Point to = place(command.to);
    std::size_t points_before = line_.points.size();
    switch (command.kind) {
      case PathCommand::Kind::Move:
        finish_open();
        start_ = to;
        line_.points.push_back(to);
        break;
      case PathCommand::Kind::Line:
        go_on_after_close();
        line_.points.push_back(to);
        break;
      case PathCommand::Kind::Quadratic:
        go_on_after_close();
        add_quadratic(line_.points.back(), place(command.c1), to);
        break;
      case PathCommand::Kind::Cubic:
        go_on_after_close();
        flatten_cubic(Point(line_.points.back()), place(command.c1), place(command.c2), to, tolerance,
                      line_.points);
        break;
      case PathCommand::Kind::Close:
        close();
        break;
    }
    if (line_.points.size() > points_before)
      spend(static_cast<double>(line_.points.size() - points_before) * steps_per_outline_point);
  }

  std::vector<LinePath> finish() {
    finish_open();
    return std::move(lines_);
  }

 private:
  Point place(Point p) const { return transform_(p) * units_per_pixel; }

  void go_on_after_close() {
    if (line_.points.empty()) line_.points.push_back(start_);
  }

  void add_quadratic(Point from, Point control, Point to) {
    double bend = length(from - 2 * control + to);
    int steps = std::clamp(to_count<int>(std::ceil(std::sqrt(bend * 0.25 / tolerance))), 1, 512);
    for (int k = 1; k <= steps; ++k) {
      double t = static_cast<double>(k) / steps;
      double rest = 1 - t;
      line_.points.push_back(rest * rest * from + 2 * rest * t * control + t * t * to);
    }
  }

  void close() {
    if (has_caps_ && line_.points.size() == 1) line_.points.push_back(start_);
    if (line_.points.size() >= 2) {
      if (distance(line_.points.back(), start_) <= 1e-6) line_.points.pop_back();
      line_.closed = true;
      lines_.push_back(std::move(line_));
    }
    line_ = {};
  }

  void finish_open() {
    if (line_.points.size() >= 2) lines_.push_back(std::move(line_));
    line_ = {};
  }

  Transform transform_;
  bool has_caps_;
  Point start_;
  LinePath line_;
  std::vector<LinePath> lines_;
};

}  // namespace

std::vector<LinePath> flatten_path(std::span<const PathCommand> commands, const Transform& transform,
                                   bool has_caps) {
  Flattener flattener(transform, has_caps);
  for (const PathCommand& command : commands) flattener.add(command);
  return flattener.finish();
}

}  // namespace purnel

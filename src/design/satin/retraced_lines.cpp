#include "design/satin/retraced_lines.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "geom/polyline.h"
#include "geom/segment.h"

namespace purnel {

namespace {

constexpr double same_place = 0.5;

bool lies_on(Point place, Point from, Point to) {
  return distance_to_segment(place, from, to) <= same_place;
}

/// Follows a line and takes off what it walks back over.
class Pen {
 public:
  explicit Pen(double least_length) : least_length_(least_length) {}

  /// Gives what is left of the line.
  Polyline follow(const Polyline& line) {
    way_.clear();
    for (Point point : line) {
      while (leads_back(point) && lies_on(way_.end()[-2], way_.back(), point)) step_back();
      if (leads_back(point) && lies_on(point, way_.end()[-2], way_.back())) {
        step_back();
        way_.push_back(point);
        is_on_way_ = true;
      } else if (undone_.empty() || distance(way_.back(), point) > same_place) {
        finish_stretch();
        way_.push_back(point);
        continue;
      }
      seen_.push_back(point);
    }
    finish_stretch();
    return std::move(way_);
  }

  std::vector<Polyline> take_stretches() { return std::move(stretches_); }

 private:
  bool leads_back(Point to) const {
    return way_.size() >= 2 && dot(way_.end()[-2] - way_.back(), to - way_.back()) > 0;
  }

  void step_back() {
    if (!is_on_way_) undone_.push_back(way_.back());
    way_.pop_back();
    is_on_way_ = false;
  }

  void finish_stretch() {
    if (undone_.empty()) return;
    Polyline stretch = undone_;
    stretch.push_back(way_.back());
    if (polyline_length(stretch) >= least_length_) {
      stretches_.push_back(std::move(stretch));
    } else {
      if (is_on_way_) way_.pop_back();
      way_.insert(way_.end(), undone_.rbegin(), undone_.rend());
      way_.insert(way_.end(), seen_.begin(), seen_.end());
    }
    undone_.clear();
    seen_.clear();
    is_on_way_ = false;
  }

  double least_length_;
  Polyline way_;
  std::vector<Polyline> stretches_;

  // While it walks back:
  Polyline undone_;         // the points that it passed again, the one where it turned first
  Polyline seen_;           // those of the line since then
  bool is_on_way_ = false;  // the way's last point lies between two that were drawn
};

/// A closed line may turn back at its start: it is followed twice, from two places.
Polyline follow_round(Pen& pen, Polyline ring) {
  for (int i = 0; i < 2 && ring.size() >= 3; ++i) {
    std::ranges::rotate(ring, ring.begin() + std::ssize(ring) / 2);
    ring.push_back(ring.front());
    ring = pen.follow(ring);
    if (distance(ring.front(), ring.back()) <= same_place) ring.pop_back();
  }
  return ring;
}

}  // namespace

std::vector<LinePath> without_retraced_stretches(std::span<const LinePath> lines, double width) {
  std::vector<LinePath> result;
  for (const LinePath& line : lines) {
    Pen pen(width);
    Polyline left = line.closed ? follow_round(pen, line.points) : pen.follow(line.points);
    std::vector<Polyline> stretches = pen.take_stretches();
    if (stretches.empty()) {
      result.push_back(line);
      continue;
    }
    PenMarks marks = line.marks;
    const LineCap turn = marks.turn();
    // A stretch begins at its tip and ends on the rest of the line, or where the whole line does.
    LineCap end = line.closed ? turn : marks.start;
    if (polyline_length(left) >= width) {
      result.push_back({std::move(left), line.closed, {}, marks});
      end = LineCap::Butt;
    }
    for (Polyline& stretch : stretches)
      result.push_back({std::move(stretch), false, {}, {turn, end, marks.corners, marks.miter_limit}});
  }
  return result;
}

}  // namespace purnel

#pragma once

#include <cmath>
#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

struct Segment {
  Point from;
  Point to;
};

/// Many segments, of which a question about one place only looks at the few that lie near it.
///
/// Neighbours in the list are neighbours on the line, as a rule, so each run of them gets a circle round it.
/// The visits come in list order and may hold a few segments that are not near after all.
class SegmentIndex {
 public:
  SegmentIndex() = default;

  void add_line(std::span<const Point> line);

  /// Closing edge included; a ring of one point gives a segment without length.
  void add_ring(std::span<const Point> ring);

  std::size_t size() const { return segments_.size(); }
  bool empty() const { return segments_.empty(); }
  const Segment& operator[](std::size_t i) const { return segments_[i]; }

  /// To the nearest segment; infinity when there is none.
  double distance_to(Point point) const;

  /// `visit(index)` for the segments that a ray may meet. `direction` is a unit vector. What lies beyond
  /// `reach` is left out, and the visitor may shorten it on the way.
  template <class Visit>
  void near_ray(Point from, Point direction, const double& reach, Visit&& visit) const {
    for (const Run& run : runs_) {
      Point to_center = run.center - from;
      double ahead = dot(direction, to_center);
      if (std::abs(cross(direction, to_center)) > run.radius || ahead < -run.radius ||
          ahead - run.radius > reach)
        continue;
      for (std::size_t i = run.first; i < run.end; ++i) visit(i);
    }
  }

  /// `visit(own index, other's index)` for segments that may meet, until it gives false.
  template <class Visit>
  void near_segments(const SegmentIndex& other, Visit&& visit) const {
    std::vector<const Run*> near;
    for (const Run& run : runs_) {
      near.clear();
      for (const Run& there : other.runs_)
        if (touch(run, there)) near.push_back(&there);
      if (near.empty()) continue;
      for (std::size_t i = run.first; i < run.end; ++i)
        for (const Run* there : near)
          for (std::size_t j = there->first; j < there->end; ++j)
            if (!visit(i, j)) return;
    }
  }

 private:
  /// SegmentIndex `first` up to `end` lie within the circle.
  struct Run {
    std::size_t first = 0;
    std::size_t end = 0;
    Point center;
    double radius = 0;
  };

  static bool touch(const Run& a, const Run& b) {
    Point way = b.center - a.center;
    double reach = a.radius + b.radius;
    return !(dot(way, way) > reach * reach);
  }

  void add_runs(std::size_t first);

  std::vector<Segment> segments_;
  std::vector<Run> runs_;
};

}  // namespace purnel

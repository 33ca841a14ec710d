#pragma once

#include <cmath>
#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"
#include "geom/segment.h"

namespace purnel {

/// Many segments, of which a question about one place only looks at the few that lie near it.
///
/// Neighbours in the list are neighbours on the line, as a rule, so each run of them gets a circle round it,
/// and so does each run of runs. The visits come in list order and may hold a few segments that are not
/// near after all.
class SegmentIndex {
 public:
  SegmentIndex() = default;

  void add_line(std::span<const Point> line);

  /// Closing edge included; a ring of one point gives a segment without length.
  void add_ring(std::span<const Point> ring);

  std::size_t size() const { return segments_.size(); }
  const Segment& operator[](std::size_t i) const { return segments_[i]; }

  /// To the nearest segment; infinity when there is none.
  double distance_to(Point point) const;

  /// `visit(index)` for the segments that may come within `reach` of the point.
  template <class Visit>
  void near_point(Point point, double reach, Visit&& visit) const {
    Run around{0, 0, point, reach};
    visit_runs([&around](const Run& run) { return touch(around, run, 0); },
               [&visit](const Run& run) {
                 for (std::size_t i = run.first; i < run.end; ++i) visit(i);
               });
  }

  /// `visit(index)` for the segments that a ray may meet. `direction` is a unit vector. What lies beyond
  /// `reach` is left out, and the visitor may shorten it on the way.
  template <class Visit>
  void near_ray(Point from, Point direction, const double& reach, Visit&& visit) const {
    auto may_meet = [&](const Run& run) {
      Point to_center = run.center - from;
      double ahead = dot(direction, to_center);
      return !(std::abs(cross(direction, to_center)) > run.radius) && ahead >= -run.radius &&
             ahead - run.radius <= reach;
    };
    visit_runs(may_meet, [&](const Run& run) {
      for (std::size_t i = run.first; i < run.end; ++i) visit(i);
    });
  }

  /// `visit(own index, other's index)` for segments that may meet, until it gives false.
  template <class Visit>
  void near_segments(const SegmentIndex& other, Visit&& visit) const {
    near_segments(other, 0.0, visit);
  }

  /// The same for segments that may come within `reach` of each other, which the visitor may shorten.
  template <class Visit>
  void near_segments(const SegmentIndex& other, const double& reach, Visit&& visit) const {
    std::vector<const Run*> near;
    for (const Run& own : runs_) {
      near.clear();
      other.visit_runs([&](const Run& run) { return touch(own, run, reach); },
                       [&near](const Run& run) { near.push_back(&run); });
      for (std::size_t i = own.first; !near.empty() && i < own.end; ++i) {
        for (const Run* there : near) {
          for (std::size_t j = there->first; j < there->end; ++j) {
            if (!visit(i, j)) return;
          }
        }
      }
    }
  }

 private:
  /// Entries `first` up to `end` of a list lie within the circle.
  struct Run {
    std::size_t first = 0;
    std::size_t end = 0;
    Point center;
    double radius = 0;
  };

  static bool touch(const Run& a, const Run& b, double gap) {
    Point way = b.center - a.center;
    double reach = a.radius + b.radius + gap;
    return !(dot(way, way) > reach * reach);
  }

  template <class IsNear, class Visit>
  void visit_runs(IsNear&& is_near, Visit&& visit) const {
    for (const Run& block : blocks_) {
      if (!is_near(block)) continue;
      for (std::size_t i = block.first; i < block.end; ++i) {
        if (is_near(runs_[i])) visit(runs_[i]);
      }
    }
  }

  void add_runs(std::size_t first);

  std::vector<Segment> segments_;
  std::vector<Run> runs_;    // of segments
  std::vector<Run> blocks_;  // of runs
};

}  // namespace purnel

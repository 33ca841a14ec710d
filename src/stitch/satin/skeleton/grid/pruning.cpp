/*
 * Simplifies the graph in place by one small change at a time: the least significant spur goes
 * first, and only when no spur qualifies is a short link between two junctions collapsed. Each
 * change can alter degrees, lengths and radii that decide the next, so the joints' degrees are
 * counted afresh before every step. Segments and joints are marked dead rather than erased, which
 * keeps the indices to them valid.
 */
#include "stitch/satin/skeleton/grid/pruning.h"

#include <algorithm>
#include <cmath>

#include "geom/polyline.h"

namespace purnel {

namespace {

/// A branch has to reach this far beyond its junction's disc, and by this share of the disc's radius.
constexpr double least_reach = 5;
constexpr double least_share_of_radius = 0.8;

class Pruner {
 public:
  Pruner(SkeletonGraph& graph, const Boundary& boundary)
      : joints_(graph.joints), segments_(graph.segments), boundary_(boundary) {
    for (const SkeletonSegment& segment : segments_) lengths_.push_back(polyline_length(segment.points));
  }

  /// False when there is nothing left to do.
  bool prune_one() {
    count_degrees();
    return remove_shortest_spur() || collapse_short_link();
  }

 private:
  // A loop counts twice at its joint, so its degree is at least 2 and it is never taken for a
  // spur.
  void count_degrees() {
    degrees_.assign(joints_.size(), 0);
    for (const SkeletonSegment& segment : segments_) {
      if (!segment.alive) continue;
      ++degrees_[segment.joint_a];
      ++degrees_[segment.joint_b];
    }
  }

  bool remove_shortest_spur() {
    struct Spur {
      std::size_t segment, leaf, junction;
      double score;
    };
    std::optional<Spur> shortest;
    for (std::size_t i = 0; i < segments_.size(); ++i) {
      std::size_t leaf = segments_[i].joint_a, junction = segments_[i].joint_b;
      if (degrees_[leaf] != 1) std::swap(leaf, junction);
      if (!segments_[i].alive || degrees_[leaf] != 1 || degrees_[junction] < 3) continue;
      double radius = std::fmax(joints_[junction].radius, least_radius);
      // How far the leaf's disc sticks out of the junction's. With length 12, leaf radius 2 and
      // junction radius 10 it is 4, below the limit of 8, so the spur may go with a score of 0.4;
      // at length 20 it is 12 and the spur stays.
      double reach = lengths_[i] + joints_[leaf].radius - radius;
      if (!(reach < std::fmax(least_reach, least_share_of_radius * radius))) continue;
      if (!shortest || reach / radius < shortest->score) shortest = {i, leaf, junction, reach / radius};
    }
    if (!shortest) return false;
    segments_[shortest->segment].alive = joints_[shortest->leaf].alive = false;
    merge_through(shortest->junction);
    return true;
  }

  /// Makes one segment of two, when they are all that is left at a junction.
  void merge_through(std::size_t junction) {
    std::vector<SegmentEnd> ends = segments_at_joint(segments_, junction);
    // With three or more ends left it is still a junction, and a single segment with both ends
    // here is a loop that has nothing to be joined to.
    if (ends.size() != 2 || ends[0].segment == ends[1].segment) return;
    SkeletonSegment &first = segments_[ends[0].segment], &second = segments_[ends[1].segment];
    // The dead give up their points: a long line with many spurs would else be kept once for each.
    Polyline points = std::move(first.points), rest = std::move(second.points);
    if (ends[0].end == 0) std::ranges::reverse(points);
    if (ends[1].end == 1) std::ranges::reverse(rest);
    // The first line now ends at the junction and the second begins there, so the second's first
    // point is left out as a repeat.
    points.insert(points.end(), rest.begin() + 1, rest.end());
    first.alive = second.alive = joints_[junction].alive = false;
    lengths_.push_back(polyline_length(points));
    // The new segment is built in full before the vector can grow, after which `first` and
    // `second` may no longer be used.
    segments_.push_back(
        {std::move(points), first.joint_at(1 - ends[0].end), second.joint_at(1 - ends[1].end)});
  }

  bool collapse_short_link() {
    for (std::size_t i = 0; i < segments_.size(); ++i) {
      std::size_t a = segments_[i].joint_a, b = segments_[i].joint_b;
      if (!segments_[i].alive || a == b || degrees_[a] < 3 || degrees_[b] < 3) continue;
      if (!(lengths_[i] < least_share_of_radius * std::fmax(joints_[a].radius, joints_[b].radius))) continue;
      // The link has to be dead before the junctions are joined, or it would be kept as a loop at
      // the joint that remains.
      segments_[i].alive = false;
      join_junctions(a, b);
      return true;
    }
    return false;
  }

  void join_junctions(std::size_t kept, std::size_t gone) {
    Point middle = (joints_[kept].point + joints_[gone].point) / 2;
    joints_[kept] = {middle, distance_to_boundary(middle, boundary_)};
    joints_[gone].alive = false;
    for (std::size_t i = 0; i < segments_.size(); ++i) {
      SkeletonSegment& segment = segments_[i];
      bool starts_here = segment.joint_a == kept || segment.joint_a == gone;
      bool ends_here = segment.joint_b == kept || segment.joint_b == gone;
      if (!segment.alive || !(starts_here || ends_here)) continue;
      if (starts_here) {
        segment.joint_a = kept;
        // The old points stay, so the segment gets a short piece from the new middle to where it
        // used to begin.
        segment.points.insert(segment.points.begin(), middle);
      }
      if (ends_here) {
        segment.joint_b = kept;
        segment.points.push_back(middle);
      }
      lengths_[i] = polyline_length(segment.points);
    }
  }

  std::vector<SkeletonJoint>& joints_;
  std::vector<SkeletonSegment>& segments_;
  const Boundary& boundary_;
  // Runs parallel to the segments, dead ones included, so whatever adds or reshapes a segment must
  // update it too.
  std::vector<double> lengths_;       // of the segments
  std::vector<std::size_t> degrees_;  // of the joints: the living segments' ends there
};

}  // namespace

void prune_skeleton(SkeletonGraph& graph, const Boundary& boundary) {
  Pruner pruner(graph, boundary);
  // This ends because each successful step leaves fewer living segments: a spur or a link dies,
  // and a merge puts one in place of two.
  while (pruner.prune_one()) {
  }
}

}  // namespace purnel

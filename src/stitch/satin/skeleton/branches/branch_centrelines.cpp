#include "stitch/satin/skeleton/branches/branch_centrelines.h"

namespace purnel {

namespace {

BranchCentreline trace_centreline(const Skeleton& skeleton, std::span<const SegmentEnds> end_links,
                                  SegmentEnd entry, std::vector<bool>& visited) {
  BranchCentreline line;
  line.start = end_links[entry.segment][entry.end];
  for (;; entry = line.end.next) {
    visited[entry.segment] = true;
    const SkeletonSegment& segment = skeleton.segments[entry.segment];
    int shared = line.points.empty() ? 0 : 1;
    if (entry.end == 0)
      line.points.insert(line.points.end(), segment.points.begin() + shared, segment.points.end());
    else
      line.points.insert(line.points.end(), segment.points.rbegin() + shared, segment.points.rend());

    line.end = end_links[entry.segment][1 - entry.end];
    if (line.end.kind != EndLink::Kind::Continue || visited.at(line.end.next.segment)) return line;
    const SkeletonJoint& joint = skeleton.joints[segment.joint_at(1 - entry.end)];
    line.discs.push_back({joint.point, joint.radius});
  }
}

}  // namespace

std::vector<BranchCentreline> branch_centrelines(const Skeleton& skeleton,
                                                 std::span<const SegmentEnds> end_links) {
  std::vector<BranchCentreline> lines;
  std::vector<bool> visited(skeleton.segments.size());
  auto trace_from = [&](SegmentEnd entry) {
    if (skeleton.segments[entry.segment].alive && !visited[entry.segment])
      lines.push_back(trace_centreline(skeleton, end_links, entry, visited));
  };
  for (std::size_t i = 0; i < skeleton.segments.size(); ++i) {
    for (std::size_t end : {0, 1})
      if (end_links[i][end].kind != EndLink::Kind::Continue) trace_from({i, end});
  }
  for (std::size_t i = 0; i < skeleton.segments.size(); ++i) trace_from({i, 0});
  return lines;
}

}  // namespace purnel

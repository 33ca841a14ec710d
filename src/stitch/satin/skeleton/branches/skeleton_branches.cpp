/*
 * Decides for the ends of living segments whether they run on, run out, end flat or stop at a cut.
 * The linker first lists the segment ends at each joint, then tries the pinches, which settle two
 * joints at once, and then goes through the joints that are left. The number of ends at a joint
 * picks the treatment: one is a tip, two are linked or cut at a corner, and three or more go
 * through the pairing. Links refer to cuts by index, so cuts are only ever appended. One branch
 * that can't be cut off makes the whole result none.
 */
#include "stitch/satin/skeleton/branches/skeleton_branches.h"

#include <algorithm>
#include <cmath>

#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/branches/boundary_search.h"
#include "stitch/satin/skeleton/branches/corner_cut.h"
#include "stitch/satin/skeleton/branches/cuts.h"
#include "stitch/satin/skeleton/branches/pairing.h"

namespace purnel {

namespace {

using enum EndLink::Kind;

class BranchLinker {
 public:
  BranchLinker(const Skeleton& skeleton, const BranchOptions& options)
      : skeleton_(skeleton),
        options_(options),
        boundary_(skeleton.rings),
        is_pinched_(skeleton.joints.size()),
        ends_(skeleton.joints.size()) {
    result_.end_links.resize(skeleton.segments.size());
    for (std::size_t i = 0; i < skeleton.segments.size(); ++i) {
      // Dead segments stay out of these lists, so that their sizes count living ends only. A
      // segment that begins and ends at one joint is listed there twice.
      if (!skeleton.segments[i].alive) continue;
      for (std::size_t end : {0, 1}) ends_.at(skeleton.segments[i].joint_at(end)).push_back({i, end});
    }
  }

  std::optional<SkeletonBranches> link_all() && {
    // The pinches go first, since `settle` would otherwise link the ends at these joints in its
    // own way.
    for (std::size_t i = 0; options_.pinch_cuts && i < skeleton_.segments.size(); ++i) try_pinch(i);
    for (std::size_t joint = 0; joint < skeleton_.joints.size(); ++joint)
      if (skeleton_.joints[joint].alive && !is_pinched_[joint] && !settle(joint)) return std::nullopt;
    return std::move(result_);
  }

 private:
  EndLink& link_of(SegmentEnd end) { return result_.end_links[end.segment][end.end]; }

  void link(SegmentEnd a, SegmentEnd b) {
    link_of(a) = {.kind = Continue, .next = b};
    link_of(b) = {.kind = Continue, .next = a};
  }

  void end_at_cut(const Branch& branch, const ChordCut& cut) {
    link_of(branch.end) = {.kind = AtCut, .cut = result_.cuts.size()};
    result_.cuts.push_back(cut);
  }

  /// The chord through the waist between two junctions, from the outline's corner at one to that at the
  /// other.
  std::optional<ChordCut> pinch_cut(const SkeletonJoint& a, const SkeletonJoint& b) const {
    // The search reaches somewhat beyond the joint's disc: 12 for a radius of 4.
    auto corner_at = [this](const SkeletonJoint& joint) {
      return sharpest_concave_corner(boundary_, joint.point, std::fmax(joint.radius, least_radius) * 2.5 + 2,
                                     true);
    };
    std::optional<BoundaryPoint> from = corner_at(a), to = corner_at(b);
    if (!from || !to) return std::nullopt;
    double size = distance(from->point, to->point);
    // Both joints may find the same corner, and the lower limit turns down such a chord of no
    // length.
    if (size < 1 || size > widest_column || !chord_inside(boundary_, from->point, to->point))
      return std::nullopt;
    return ChordCut{.a = *from, .b = *to, .pinch = true};
  }

  /// Where three segments join the same two junctions, as in an 8, two become a loop and the third is cut
  /// off.
  void try_pinch(std::size_t index) {
    const SkeletonSegment& segment = skeleton_.segments[index];
    std::size_t a = segment.joint_a, b = segment.joint_b;
    if (!segment.alive || a == b || is_pinched_[a] || is_pinched_[b]) return;
    // With three ends at each joint, and all of those at `a` leading to `b`, there is no room at
    // `b` for any other segment.
    if (ends_[a].size() != 3 || ends_[b].size() != 3) return;
    std::vector<SegmentEnd> others;
    for (SegmentEnd end : ends_[a]) {
      if (skeleton_.segments[end.segment].joint_at(1 - end.end) != b) return;
      if (end.segment != index) others.push_back(end);
    }
    std::optional<ChordCut> cut = pinch_cut(skeleton_.joints[a], skeleton_.joints[b]);
    if (!cut) return;

    // With segments 0, 1 and 2 between the joints and `index` 0, segments 0 and 1 are linked at
    // both joints into a ring, and segment 2 gets a tip at each end.
    SegmentEnd partner = others[0];
    link({index, 0}, partner);
    link({index, 1}, {partner.segment, 1 - partner.end});
    result_.end_links[others[1].segment] = {EndLink{Tip}, EndLink{Tip}};
    // No end link names this cut; its `pinch` flag marks it instead.
    result_.cuts.push_back(*cut);
    is_pinched_[a] = is_pinched_[b] = result_.pinched = true;
  }

  /// False when a branch can't be cut off.
  bool settle(std::size_t joint) {
    const std::vector<SegmentEnd>& ends = ends_[joint];
    if (ends.size() > 2) return settle_junction(measure_junction(skeleton_, boundary_, joint, ends));
    if (ends.size() == 1) link_of(ends[0]) = {Tip};
    if (ends.size() == 2 && !(skeleton_.joints[joint].corner && cut_corner(joint))) link(ends[0], ends[1]);
    return true;
  }

  bool cut_corner(std::size_t joint) {
    Junction corner = measure_junction(skeleton_, boundary_, joint, ends_[joint]);
    std::optional<CornerCut> cut = corner_cut(boundary_, corner, options_);
    // No link has been written yet, so the caller can still join the two ends.
    if (!cut) return false;
    end_at_cut(*cut->other, cut->cast.cut);
    link_of(cut->main->end) = {Flat, cut->inside_main, cut->cast.direction};
    result_.corner_recut |= cut->is_recut;
    return true;
  }

  bool settle_junction(const Junction& junction) {
    Pairing pairing = pair_branches(skeleton_, ends_, junction, options_.leaf_links_through);
    // The stem writes no link unless both arms can be cut, so the pair can still be tried after
    // it.
    return (pairing.stem && run_stem_through(junction, *pairing.stem)) ||
           link_and_cut_rest(junction, pairing);
  }

  bool run_stem_through(const Junction& junction, std::size_t index) {
    std::vector<ArmCut> arms = arm_cuts(boundary_, options_.snap_to_corners, junction, index);
    if (arms.size() < 2) return false;
    const Branch& stem = junction.branches[index];
    link_of(stem.end) = {Flat, stem.at(junction.radius),
                         unit(arms[0].cast.direction + arms[1].cast.direction)};
    for (const ArmCut& arm : arms) end_at_cut(*arm.arm, arm.cast.cut);
    return true;
  }

  bool link_and_cut_rest(const Junction& junction, const Pairing& pair) {
    const std::vector<Branch>& branches = junction.branches;
    link(branches[pair.first].end, branches[pair.second].end);
    std::vector<std::size_t> order = angular_order(junction);
    std::size_t count = order.size();
    for (std::size_t place = 0; place < count; ++place) {
      std::size_t index = order[place];
      if (index == pair.first || index == pair.second) continue;
      const Branch& branch = branches[index];
      // The neighbours wrap round: of four branches, the first in order lies between the last and
      // the second.
      std::optional<CutPair> ends =
          junction_cut(boundary_, junction, branch, branches[order[(place + count - 1) % count]],
                       branches[order[(place + 1) % count]]);
      std::optional<ChordCut> cut = ends ? make_cut(boundary_, ends->a, ends->b, branch.path) : std::nullopt;
      // The links written so far need no undoing, as `link_all` then gives up the whole result.
      if (!cut) return false;
      // The indices of a crossing's four branches add up to 6.
      cut->straight_pair = count == 4 && are_in_line(branch, branches[6 - pair.first - pair.second - index]);
      end_at_cut(branch, *cut);
    }
    return true;
  }

  const Skeleton& skeleton_;
  const BranchOptions& options_;
  Boundary boundary_;
  std::vector<bool> is_pinched_;  // by joint
  EndsByJoint ends_;
  SkeletonBranches result_;
};

}  // namespace

std::optional<SkeletonBranches> skeleton_branches(const Skeleton& skeleton, const BranchOptions& options) {
  return BranchLinker(skeleton, options).link_all();
}

}  // namespace purnel

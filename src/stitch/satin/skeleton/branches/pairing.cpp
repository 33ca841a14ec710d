/*
 * Scores the branches of a junction two by two and picks the pair that runs on most naturally as
 * one stroke. With more than three branches the lowest score decides alone. At a fork that pair is
 * only a first guess: a wide third branch, a straight run or short leaf, a loop and a lonely
 * branch are looked at in that order, and the first to apply decides. Angles are in radians, as
 * the turn needed to come in by one branch and leave by the other.
 */
#include "stitch/satin/skeleton/branches/pairing.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "geom/angles.h"

namespace purnel {

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

/// How much one would have to turn to come in against one direction and leave along the other.
double bend_between(Point a, Point b) {
  // Both directions lead away from the joint, so opposite ones, π apart, give 0, and two that
  // coincide give π.
  return std::numbers::pi - angle_between(a, b);
}

double deviation(const Branch& a, const Branch& b) {
  // The kinder of two measures counts, so a branch that bends soon after the joint can still be in
  // line by its tangent.
  return std::fmin(bend_between(a.far_direction, b.far_direction), bend_between(a.tangent, b.tangent));
}

class PairFinder {
 public:
  PairFinder(const Skeleton& skeleton, const EndsByJoint& ends, const Junction& junction)
      : skeleton_(skeleton), ends_(ends), junction_(junction), branches_(junction.branches) {}

  Pairing best_pair() const {
    Pairing best;
    double lowest = infinity;
    for (std::size_t i = 0; i < branches_.size(); ++i) {
      for (std::size_t j = i + 1; j < branches_.size(); ++j) {
        double score = pair_score(branches_[i], branches_[j]);
        // Written so that a score that is not a number never wins; on a tie the earlier pair
        // stays.
        if (!(score < lowest)) continue;
        lowest = score;
        best = {i, j};
      }
    }
    return best;
  }

  Pairing pair_at_fork(bool leaf_links_through) const {
    constexpr double wider_stem = 1.25, lone_stem_angle = 1;
    Pairing best = best_pair();
    // The indices of the three branches add up to 3.
    std::size_t third = 3 - best.first - best.second;
    const Branch &a = branches_[best.first], &b = branches_[best.second];
    if (!(is_short_leaf(a) && is_short_leaf(b)) &&
        branches_[third].clearance >= wider_stem * std::fmax(a.clearance, b.clearance))
      return {best.first, best.second, third};
    if (are_in_line(a, b) || (leaf_links_through && (is_short_leaf(a) || is_short_leaf(b)))) return best;
    if (std::optional<Pairing> loop = straightest_loop()) return *loop;

    std::size_t loneliest = 0;
    for (std::size_t i : {1, 2})
      if (continuation_angle(i) >= continuation_angle(loneliest)) loneliest = i;
    // That is about 57° away from running on into either of the others. The stem may be one of the
    // pair itself, which stays as it is for a fallback.
    if (continuation_angle(loneliest) >= lone_stem_angle) best.stem = loneliest;
    return best;
  }

 private:
  std::size_t far_joint(SegmentEnd end) const {
    return skeleton_.segments[end.segment].joint_at(1 - end.end);
  }

  /// Such as a serif: too short for its width to mean anything.
  bool is_short_leaf(const Branch& branch) const {
    return ends_[far_joint(branch.end)].size() == 1 && branch.length <= 4 * junction_.radius;
  }

  /// Low for branches that are in line, equally wide, and wide.
  double pair_score(const Branch& a, const Branch& b) const {
    constexpr double mismatch_weight = 0.6, width_weight = 0.2;
    double score = bend_between(a.far_direction, b.far_direction);
    // Widths are compared only between two short leaves or two branches that are none. Clearances
    // of 4 and 2 cost 0.6 * ln 2, about 0.42; the floor of 0.1 keeps the logarithm finite.
    if (is_short_leaf(a) == is_short_leaf(b))
      score +=
          mismatch_weight * std::abs(std::log(std::fmax(a.clearance, 0.1) / std::fmax(b.clearance, 0.1)));
    auto half_width = [this](const Branch& branch) {
      return is_short_leaf(branch) ? infinity : branch.clearance;
    };
    // The bonus is at most 0.4, since the width is capped at two radii, which also keeps the
    // infinity of a leaf out of the score.
    return score -
           width_weight * std::min({2 * junction_.radius, half_width(a), half_width(b)}) / junction_.radius;
  }

  /// Whether the two meet again away from the junction.
  bool closes_loop(const Branch& a, const Branch& b) const {
    if (a.end.segment == b.end.segment) return true;
    std::size_t start = far_joint(a.end), goal = far_joint(b.end);
    if (start == junction_.joint || goal == junction_.joint) return false;
    std::vector<bool> seen(ends_.size());
    // The junction counts as seen from the outset, so that a way back through it is no loop.
    seen[junction_.joint] = seen[start] = true;
    for (std::vector<std::size_t> waiting = {start}; !waiting.empty() && !seen[goal];) {
      std::size_t joint = waiting.back();
      waiting.pop_back();
      for (SegmentEnd end : ends_[joint]) {
        std::size_t next = far_joint(end);
        if (!seen[next]) waiting.push_back(next);
        seen[next] = true;
      }
    }
    return seen[goal];
  }

  std::optional<Pairing> straightest_loop() const {
    std::optional<Pairing> straightest;
    double least = infinity;
    for (const Pairing& pair : {Pairing{0, 1}, Pairing{0, 2}, Pairing{1, 2}}) {
      const Branch &a = branches_[pair.first], &b = branches_[pair.second];
      if (!(deviation(a, b) < least) || !closes_loop(a, b)) continue;
      least = deviation(a, b);
      straightest = pair;
    }
    return straightest;
  }

  /// The least that a branch of a fork has to bend to run on.
  double continuation_angle(std::size_t i) const {
    return std::fmin(bend_between(branches_[i].far_direction, branches_[(i + 1) % 3].far_direction),
                     bend_between(branches_[i].far_direction, branches_[(i + 2) % 3].far_direction));
  }

  const Skeleton& skeleton_;
  const EndsByJoint& ends_;
  const Junction& junction_;
  const std::vector<Branch>& branches_;
};

}  // namespace

Pairing pair_branches(const Skeleton& skeleton, const EndsByJoint& ends, const Junction& junction,
                      bool leaf_links_through) {
  PairFinder finder(skeleton, ends, junction);
  return junction.branches.size() == 3 ? finder.pair_at_fork(leaf_links_through) : finder.best_pair();
}

bool are_in_line(const Branch& a, const Branch& b) {
  return deviation(a, b) <= 0.7;
}

}  // namespace purnel

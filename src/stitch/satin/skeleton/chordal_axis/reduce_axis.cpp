/*
 * Takes the pruned mesh and parts it further in three passes: sharp corners are split, pairs of
 * close junctions are straightened, and each junction still left loses one branch. The passes
 * share the mesh and the marks, and each looks at the links as the steps before left them. A cut
 * takes a link from both triangles, so one cut can settle two junctions. At the end no remaining
 * triangle has three links, which leaves only paths and cycles.
 */
#include "stitch/satin/skeleton/chordal_axis/reduce_axis.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "base/numbers.h"
#include "geom/angles.h"
#include "stitch/satin/skeleton/chordal_axis/axis_walk.h"
#include "stitch/satin/skeleton/chordal_axis/prune_limbs.h"

namespace purnel {

namespace {

// Turns are in radians: this is about 34°, the next about 60°.
constexpr double sharp_outline_turn = 0.6;
constexpr double sharp_axis_turn = 1.05;                     // up to here a column goes round the corner
constexpr double sharpest_strict_turn = 2.0943951023931953;  // 120°: beyond it a mitre grows long

/// Where the cosines of two pairs of branches are nearer than this, it isn't plain which pair runs through.
constexpr double least_lead = 0.03;

class AxisReducer {
 public:
  AxisReducer(Triangulation& mesh, std::vector<TriangleMarks>& marks, bool strict)
      : mesh_(mesh), marks_(marks), strict_(strict) {}

  // False leaves the mesh partly cut, so the result is then of no use to the caller.
  bool reduce() {
    for (std::size_t triangle = 0; triangle < marks_.size(); ++triangle)
      if (is_corner_sleeve(triangle) && !split_at_corner(triangle)) return false;
    // When a crossing is straightened, both its junctions drop to two links. The test then passes
    // over the second one, here and in the last pass.
    for (std::size_t triangle = 0; triangle < marks_.size(); ++triangle)
      if (is_junction(triangle)) straighten_crossing(triangle);
    for (std::size_t triangle = 0; triangle < marks_.size(); ++triangle)
      if (is_junction(triangle) && !detach_side_branch(triangle)) return false;
    return true;
  }

 private:
  bool is_junction(std::size_t triangle) const {
    return !marks_[triangle].removed && mesh_.triangles[triangle].links() == 3;
  }

  bool is_sharp_corner(std::size_t vertex, double width) const {
    std::size_t count = mesh_.origins[vertex].ring_len;
    // The outline's direction is compared about a quarter of the width before and after the
    // vertex, but no farther than a quarter of the ring. The inner `max` keeps the upper bound at
    // 1 or more for rings of fewer than four points, as `clamp` needs ordered bounds.
    std::size_t gap =
        std::clamp<std::size_t>(to_count<std::size_t>(std::round(width * 0.25 / outline_sample_step)), 1,
                                std::max<std::size_t>(count / 4, 1));
    Point corner = mesh_.points[vertex];
    // Going `count - gap` forward is going `gap` back: with 100 points and a gap of 5, 95 steps
    // on.
    Point in = unit(corner - mesh_.points[mesh_.along_ring(vertex, count - gap)]);
    Point out = unit(mesh_.points[mesh_.along_ring(vertex, gap)] - corner);
    return std::abs(turn_angle(in, out)) > sharp_outline_turn;
  }

  // A sleeve that absorbed nothing is no corner, as `any_of` is false for an empty list. The mean
  // edge stands in for the column's width.
  bool is_corner_sleeve(std::size_t triangle) const {
    const TriangleMarks& marks = marks_[triangle];
    if (marks.removed || mesh_.triangles[triangle].links() != 2 || marks.absorbed.size() > 2) return false;
    return std::ranges::any_of(marks.absorbed, [&](std::size_t vertex) {
      return is_sharp_corner(vertex, triangle_mean_edge(mesh_, triangle));
    });
  }

  /// The triangle's ways out but this one, by rising slot.
  std::vector<AxisExit> other_exits(AxisExit exit) const {
    std::vector<AxisExit> others;
    for (std::size_t slot = 0; slot < 3; ++slot)
      if (slot != exit.slot && mesh_.triangles[exit.triangle].neighbours[slot])
        others.push_back({exit.triangle, slot});
    return others;
  }

  /// The two ways out of a corner. A blunt one is two corner sleeves close together.
  std::pair<AxisExit, AxisExit> sides_of_corner(std::size_t sleeve) const {
    AxisExit first = {sleeve, mesh_.triangles[sleeve].first_slot().value()},
             second = other_exits(first).at(0);
    // With a twin, the turn is measured between the outer ways of both sleeves, leaving out the
    // stretch between them. Two turns of 45° so count as one of 90°, which is split, while each
    // alone would be too slight.
    for (auto [towards, away] : {std::pair{first, second}, std::pair{second, first}}) {
      auto twin =
          walk_axis_branch(mesh_, towards, [this](std::size_t other) { return is_corner_sleeve(other); });
      if (twin) return {away, other_exits(*twin).at(0)};
    }
    return {first, second};
  }

  /// False when the corner is too sharp.
  bool split_at_corner(std::size_t sleeve) {
    auto [near_side, far_side] = sides_of_corner(sleeve);
    double cosine = dot(branch_direction(mesh_, near_side), branch_direction(mesh_, far_side));
    // Both directions lead away from the corner, so a straight run has cosine -1 and turn 0, and a
    // right angle has cosine 0 and turn 1.57. The clamp keeps a product rounded past 1 from making
    // `acos` give NaN.
    double turn = std::numbers::pi - std::acos(std::clamp(cosine, -1.0, 1.0));
    if (turn <= sharp_axis_turn) return true;
    if (strict_ && turn > sharpest_strict_turn) return false;

    TriangleMarks& last = marks_[far_side.triangle];
    Point split = mesh_.midpoint(mesh_.triangles[far_side.triangle].edge(far_side.slot));
    // The list can't be empty, which `min` requires: this triangle is the sleeve or its twin, and
    // both passed `is_corner_sleeve`.
    last.tip = std::ranges::min(last.absorbed, total_less,
                                [&](std::size_t vertex) { return distance(mesh_.points[vertex], split); });
    // The triangle across the split gets the same tip, so the columns on both sides reach into the
    // corner.
    marks_[unlink_triangles(mesh_, far_side)].tip = last.tip;
    last.absorbed.clear();
    // With a twin this sleeve keeps both links. Left as it was, it could be found again as the
    // twin of a later corner.
    marks_[sleeve].absorbed.clear();
    return true;
  }

  void cut_link(AxisExit exit) {
    const Triangle& triangle = mesh_.triangles[exit.triangle];
    // The mark goes to the triangle across the link, not to the junction that the cut starts from.
    if (triangle.neighbours[exit.slot]) marks_[unlink_triangles(mesh_, exit)].cut = triangle.edge(exit.slot);
  }

  /// Where two strokes cross, the axis has two junctions close together.
  void straighten_crossing(std::size_t junction) {
    for (std::size_t slot = 0; slot < 3; ++slot) {
      AxisExit towards = {junction, slot};
      auto back = walk_axis_branch(mesh_, towards, [this](std::size_t other) { return is_junction(other); });
      // Only the first slot that leads to another junction is tried, even if that pair is then
      // left uncut.
      if (back) return keep_straightest_pair(other_exits(towards), other_exits(*back));
    }
  }

  /// Lets one branch of each junction run on into the other, unless one junction has a straighter pair
  /// itself.
  void keep_straightest_pair(const std::vector<AxisExit>& here, const std::vector<AxisExit>& there) {
    const Point ways_here[] = {branch_direction(mesh_, here.at(0)), branch_direction(mesh_, here.at(1))};
    const Point ways_there[] = {branch_direction(mesh_, there.at(0)), branch_direction(mesh_, there.at(1))};
    // The lowest cosine marks the most opposite ways. With ways of 180° and 90° here and 0° and
    // 270° there, the first pair gives -1 and is kept; the 90° and 270° branches are cut off, so
    // one stroke runs through and the other becomes two.
    std::size_t from = 0, to = 0;
    for (std::size_t i = 0; i < 2; ++i) {
      for (std::size_t k = 0; k < 2; ++k)
        if (dot(ways_here[i], ways_there[k]) < dot(ways_here[from], ways_there[to])) from = i, to = k;
    }
    double cosine = dot(ways_here[from], ways_there[to]);
    // Both junctions then keep three links and are left to `detach_side_branch`.
    if (cosine > dot(ways_here[0], ways_here[1]) || cosine > dot(ways_there[0], ways_there[1])) return;
    cut_link(here[1 - from]);
    cut_link(there[1 - to]);
  }

  /// False when it isn't plain which branch that is.
  bool detach_side_branch(std::size_t junction) {
    std::array<Point, 3> ways;
    for (std::size_t slot = 0; slot < 3; ++slot) ways[slot] = branch_direction(mesh_, {junction, slot});
    // Each entry belongs to the slot left out. In a T with ways at 0°, 180° and 90° the entries
    // are 0, 0 and -1, so the third branch is cut.
    std::array cosine_without = {dot(ways[1], ways[2]), dot(ways[0], ways[2]), dot(ways[0], ways[1])};
    auto side = std::ranges::min_element(cosine_without, total_less) - cosine_without.begin();
    // Sorting loses the slots, so `side` has to be found before. Three branches 120° apart all
    // give -0.5: with no lead, strict mode refuses them.
    std::ranges::sort(cosine_without, total_less);
    if (strict_ && cosine_without[1] - cosine_without[0] < least_lead) return false;
    cut_link({junction, static_cast<std::size_t>(side)});
    return true;
  }

  Triangulation& mesh_;
  std::vector<TriangleMarks>& marks_;
  bool strict_;
};

}  // namespace

// Pruning comes first because the corner pass looks for the tips it leaves in `absorbed`. The mesh
// is changed even when none is returned.
std::optional<std::vector<TriangleMarks>> reduce_axis(Triangulation& mesh, bool strict) {
  std::optional<std::vector<TriangleMarks>> marks = prune_limbs(mesh);
  if (!marks || !AxisReducer(mesh, *marks, strict).reduce()) return std::nullopt;
  return marks;
}

}  // namespace purnel

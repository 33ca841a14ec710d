/*
 * Prunes one limb after another, the shortest first, until none is left or the step budget is
 * spent. `limbs_` is the queue, `lengths_` holds the key under which each limb stands in it, and
 * `walked_by_` tells which walks came through a triangle. Pruning changes the links of the limb's
 * base, so the walks noted there are measured again and the rest of the queue stays as it is. The
 * caller's mesh is unlinked in place along the way.
 */
#include "stitch/satin/skeleton/chordal_axis/prune_limbs.h"

#include <algorithm>
#include <array>
#include <set>
#include <utility>

#include "stitch/satin/skeleton/chordal_axis/axis_walk.h"

namespace purnel {

namespace {

/// Triangles walked through in search of limbs. A letter takes a few thousand.
constexpr std::size_t most_steps = 4'000'000;

class LimbPruner {
 public:
  explicit LimbPruner(Triangulation& mesh)
      : mesh_(mesh),
        marks_(mesh.triangles.size()),
        lengths_(mesh.triangles.size()),
        walked_by_(mesh.triangles.size()) {}

  std::optional<std::vector<TriangleMarks>> prune_all() {
    for (std::size_t triangle = 0; triangle < marks_.size(); ++triangle) reconsider(triangle);
    while (!limbs_.empty() && steps_ <= most_steps) prune(limbs_.begin()->second);
    // The budget is shared by all walks. Once it is exceeded the marks are only half done, so they
    // aren't handed out.
    if (steps_ > most_steps) return std::nullopt;
    return std::move(marks_);
  }

 private:
  /// Limbs are pruned into junctions, and into what was one.
  bool is_seed(std::size_t triangle) const {
    std::size_t links = mesh_.triangles[triangle].links();
    return !marks_[triangle].removed && (links == 3 || (links == 2 && !marks_[triangle].absorbed.empty()));
  }

  std::size_t apex_of_end(std::size_t end) const {
    return mesh_.triangles[end].corners[mesh_.triangles[end].first_slot().value()];
  }

  /// None when the branch is no limb.
  std::optional<double> limb_length(AxisExit base) {
    AxisWalk walk(mesh_, base);
    Point centre = mesh_.midpoint(walk.chord());
    // The tiny excess keeps the chord's own ends inside the circle in spite of rounding.
    double radius = mesh_.length(walk.chord()) / 2 * 1.000000001;
    auto is_near = [&](std::size_t vertex) { return distance(mesh_.points[vertex], centre) <= radius; };
    do {
      // Noted before the tests, so that failed walks are on record too: a junction that stops this
      // walk can become a sleeve later and let it through.
      walked_by_[walk.current()].push_back(base);
      if (++steps_ > most_steps || !std::ranges::all_of(mesh_.triangles[walk.current()].corners, is_near))
        return std::nullopt;
    } while (walk.advance());

    std::size_t end = walk.current();
    const std::vector<std::size_t>& absorbed = marks_[end].absorbed;
    if (mesh_.triangles[end].links() != 1 || !std::ranges::all_of(absorbed, is_near)) return std::nullopt;
    // If 10 is travelled to the last chord and the apex lies 4 beyond it, the limb is 14 long;
    // with absorbed tips it stays 10.
    if (!absorbed.empty()) return walk.travelled();
    return walk.travelled() + distance(mesh_.midpoint(walk.chord()), mesh_.points[apex_of_end(end)]);
  }

  void reconsider(AxisExit base) {
    std::optional<double>& length = lengths_[base.triangle][base.slot];
    // The old length is part of the key, so the entry has to go before `length` is overwritten.
    if (length) limbs_.erase({*length, base});
    bool has_branch = is_seed(base.triangle) && mesh_.triangles[base.triangle].neighbours[base.slot];
    length = has_branch ? limb_length(base) : std::nullopt;
    if (length) limbs_.insert({*length, base});
  }

  void reconsider(std::size_t triangle) {
    for (std::size_t slot = 0; slot < 3; ++slot) reconsider(AxisExit{triangle, slot});
  }

  // `base` is a copy because `reconsider` erases the queue entry it comes from.
  void prune(AxisExit base) {
    // Collected while the link at the base still stands, as the walk has to cross it.
    std::vector<std::size_t> triangles = collect_branch(mesh_, base).triangles;
    std::vector<std::size_t> tips = marks_[triangles.back()].absorbed;
    if (tips.empty()) tips = {apex_of_end(triangles.back())};
    std::ranges::copy(tips, std::back_inserter(marks_[base.triangle].absorbed));
    unlink_triangles(mesh_, base);
    // Index 0 is the base itself, which stays on the axis.
    for (std::size_t i = 1; i < triangles.size(); ++i) marks_[triangles[i]].removed = true;

    for (std::size_t triangle : triangles) reconsider(triangle);
    // The list is taken out first, since the new walks append to it while the loop runs. Repeats
    // are dropped because each would cost another walk.
    std::vector<AxisExit> changed = std::exchange(walked_by_[base.triangle], {});
    std::ranges::sort(changed);
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    for (AxisExit exit : changed) reconsider(exit);
  }

  Triangulation& mesh_;
  std::vector<TriangleMarks> marks_;
  std::set<std::pair<double, AxisExit>> limbs_;                // by length, then by triangle and slot
  std::vector<std::array<std::optional<double>, 3>> lengths_;  // of the limb behind each slot
  std::vector<std::vector<AxisExit>> walked_by_;               // whose answer depends on each triangle
  std::size_t steps_ = 0;
};

}  // namespace

std::optional<std::vector<TriangleMarks>> prune_limbs(Triangulation& mesh) {
  return LimbPruner(mesh).prune_all();
}

}  // namespace purnel

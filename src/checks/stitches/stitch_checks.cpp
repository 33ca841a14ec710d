#include "checks/stitches/stitch_checks.h"

#include <algorithm>

#include "checks/stitches/bunched_holes.h"
#include "checks/stitches/piled_thread.h"
#include "checks/stitches/stitch_messages.h"
#include "checks/tallies.h"

namespace purnel {

namespace {

/// Those of machine files are `manual`, too.
bool has_fixed_stitches(const DesignObject& object) {
  return object.edited || object.params.kind == StitchKind::Manual;
}

/// Walks once over all stitches and keeps what is wrong with them.
class StitchWalk {
 public:
  StitchWalk(const StitchedDesign& design, const PlanSettings& plan) : design_(design), plan_(plan) {}

  void walk() {
    for (std::size_t block = 0; block < design_.blocks.size(); ++block) {
      const std::vector<StitchRun>& runs = design_.blocks[block].runs;
      for (std::size_t run = 0; run < runs.size(); ++run) {
        if (runs[run].points.empty()) continue;
        if (run == 0 || runs[run].trim_before) close_piece();
        measure(runs[run].points);
        add_to_piece({block, run, 0});
        find_tiny_stitches(block, run, runs[run].points);
        look_at_stitches(block, run, runs[run].points);
      }
      close_piece();
      find_long_jumps(block);
    }
  }

  void count_by_squares(const Box& extent) {
    StitchBands stitches(design_);
    bunched_ = find_bunched_holes(design_, extent, stitches);
    piled_ = find_piled_thread(design_, extent, stitches, plan_.limits.thickest_thread);
  }

  std::vector<Finding> findings(const std::vector<DesignObject>& objects) const {
    const CheckLimits& limits = plan_.limits;
    std::vector<Finding> found;
    auto report = [&found](const Tallies& tallies, Severity severity, auto message) {
      tallies.report(severity, message, found);
    };
    report(too_short_, Severity::Error,
           [&](const CheckTally& tally) { return too_short_message(tally, plan_.min_stitch / 10); });
    report(too_long_, Severity::Warning, [&](const CheckTally& tally) {
      bool is_fixed =
          tally.object && *tally.object < objects.size() && has_fixed_stitches(objects[*tally.object]);
      return too_long_message(tally, limits.longest_stitch, !is_fixed);
    });
    report(hard_to_trim_, Severity::Warning,
           [&](const CheckTally& tally) { return hard_to_trim_message(tally, limits.shortest_piece); });
    report(tiny_, Severity::Warning, tiny_stitches_message);
    report(bunched_, Severity::Note, bunched_holes_message);
    report(piled_, Severity::Note, piled_thread_message);
    report(jumps_, Severity::Warning,
           [&](const CheckTally& tally) { return long_jumps_message(tally, limits.longest_jump); });
    return found;
  }

 private:
  struct PieceState {
    Needle first;
    std::size_t stitches = 0;
    double length = 0;
  };

  std::optional<std::size_t> owner(const Needle& needle) const {
    return design_.owner(needle.block, needle.run, needle.point);
  }
  Point point(const Needle& needle) const {
    return design_.blocks[needle.block].runs[needle.run].points[needle.point];
  }

  void measure(const Polyline& points) {
    lengths_.assign(1, 0);
    along_.assign(1, 0);
    for (std::size_t i = 1; i < points.size(); ++i) {
      lengths_.push_back(distance(points[i - 1], points[i]));
      along_.push_back(along_.back() + lengths_.back());
    }
  }

  void add_to_piece(const Needle& first) {
    if (!piece_) piece_ = PieceState{.first = first};
    piece_->stitches += along_.size() - 1;
    piece_->length += along_.back();
  }

  void close_piece() {
    if (!piece_) return;
    if (piece_->stitches < fewest_in_piece || piece_->length < 10 * plan_.limits.shortest_piece) {
      hard_to_trim_.add(owner(piece_->first), point(piece_->first), -piece_->length);
    }
    piece_.reset();
  }

  /// Stretches in which every window of ten stitches is too short count as one place.
  void find_tiny_stitches(std::size_t block, std::size_t run, const Polyline& points) {
    if (points.size() <= tiny_in_a_row) return;
    std::size_t windows = points.size() - tiny_in_a_row;
    auto window = [this](std::size_t start) { return along_[start + tiny_in_a_row] - along_[start]; };
    auto is_tiny = [](double length) { return length < 10 * tiny_mm * tiny_in_a_row; };

    for (std::size_t start = 0; start < windows; ++start) {
      double shortest = window(start);
      if (!is_tiny(shortest)) continue;
      std::size_t last = start;
      while (last + 1 < windows && is_tiny(window(last + 1))) shortest = std::min(shortest, window(++last));
      std::size_t middle = (start + last + tiny_in_a_row) / 2;
      tiny_.add(design_.owner(block, run, middle), points[middle], -shortest / tiny_in_a_row);
      start = last + tiny_in_a_row - 1;  // the next window starts where the last one ended
    }
  }

  void look_at_stitches(std::size_t block, std::size_t run, const Polyline& points) {
    double shortest = plan_.min_stitch - 0.001;
    double longest = 10 * plan_.limits.longest_stitch;
    for (std::size_t i = 1; i < points.size(); ++i) {
      double length = lengths_[i];
      if (length < shortest) too_short_.add(design_.owner(block, run, i), points[i], -length);
      if (length > longest) too_long_.add(design_.owner(block, run, i), points[i], length);
    }
  }

  void find_long_jumps(std::size_t block) {
    const std::vector<StitchRun>& runs = design_.blocks[block].runs;
    std::optional<Point> last;
    for (std::size_t run = 0; run < runs.size(); ++run) {
      const Polyline& points = runs[run].points;
      if (points.empty()) continue;
      if (last && !runs[run].trim_before) {
        double jump = distance(*last, points.front());
        if (jump > 10 * plan_.limits.longest_jump) {
          jumps_.add(design_.owner(block, run, 0), points.front(), jump);
        }
      }
      last = points.back();
    }
  }

  const StitchedDesign& design_;
  const PlanSettings& plan_;
  std::optional<PieceState> piece_;  // between two cuts
  std::vector<double> lengths_;      // of the run's stitches, each at the point where it ends
  std::vector<double> along_;        // the run's length up to each point
  Tallies too_short_, too_long_, hard_to_trim_, tiny_, bunched_, piled_, jumps_;
};

}  // namespace

std::vector<Finding> check_stitches(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                    const PlanSettings& plan) {
  std::optional<Box> extent = design.extent();
  if (!extent) return {};
  StitchWalk walk(design, plan);
  walk.walk();
  walk.count_by_squares(*extent);
  return walk.findings(objects);
}

}  // namespace purnel

#include "checks/stitches/stitch_checks.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "checks/stitches/square_grid.h"
#include "checks/stitches/stitch_messages.h"
#include "checks/tallies.h"

namespace purnel {

namespace {

constexpr double hole_square = 10 * hole_square_mm;
constexpr double thread_square = 10;
constexpr double usual_squares = 16'000'000;

/// Thread is laid into the squares in samples no longer than this.
constexpr double thread_sample = 2.5;
constexpr double most_samples = 4096;

/// A point by its place in the design, which also says whose it is.
struct Needle {
  std::size_t block = 0;
  std::size_t run = 0;
  std::size_t point = 0;
};

/// Small, because there are many and every stitch crosses several.
struct ThreadSquare {
  static constexpr std::uint32_t nobody = std::numeric_limits<std::uint32_t>::max();

  float length = 0;               // single precision: a limit is met or not by what it adds up to
  std::uint32_t object = nobody;  // whose stitch came first
};

/// Walks once over all stitches and keeps what is wrong with them.
class StitchWalk {
 public:
  StitchWalk(const StitchedDesign& design, const PlanSettings& plan, const Box& extent)
      : design_(design),
        plan_(plan),
        origin_(extent.min),
        holes_(square_at(extent.min, hole_square), square_at(extent.max, hole_square), most_squares(design)),
        thread_({0, 0}, last_thread_square(extent), most_squares(design)) {}

  void walk() {
    for (std::size_t block = 0; block < design_.blocks.size(); ++block) {
      const std::vector<StitchRun>& runs = design_.blocks[block].runs;
      for (std::size_t run = 0; run < runs.size(); ++run) {
        if (runs[run].points.empty()) continue;
        if (run == 0 || runs[run].trim_before) close_piece();
        measure(runs[run].points);
        add_to_piece({block, run, 0});
        count_holes(block, run, runs[run].points);
        find_tiny_stitches(block, run, runs[run].points);
        look_at_stitches(block, run, runs[run].points);
      }
      close_piece();
      find_long_jumps(block);
    }
    find_bunched_holes();
    find_piled_thread();
  }

  std::vector<Finding> findings() const {
    const CheckLimits& limits = plan_.limits;
    std::vector<Finding> found;
    auto report = [&found](const Tallies& tallies, Severity severity, auto message) {
      tallies.report(severity, message, found);
    };
    report(too_short_, Severity::Error,
           [&](const Tally& tally) { return too_short_message(tally, plan_.min_stitch / 10); });
    report(too_long_, Severity::Warning,
           [&](const Tally& tally) { return too_long_message(tally, limits.longest_stitch); });
    report(hard_to_trim_, Severity::Warning,
           [&](const Tally& tally) { return hard_to_trim_message(tally, limits.shortest_piece); });
    report(tiny_, Severity::Warning, tiny_stitches_message);
    report(bunched_, Severity::Note, bunched_holes_message);
    report(piled_, Severity::Note, piled_thread_message);
    report(jumps_, Severity::Warning,
           [&](const Tally& tally) { return long_jumps_message(tally, limits.longest_jump); });
    return found;
  }

 private:
  struct Piece {
    Needle first;
    std::size_t stitches = 0;
    double length = 0;
  };

  struct HoleSpot {
    Square square;
    Needle needle;  // the one that made it crowded
  };

  /// A list of single squares takes about as much memory as twenty in an array.
  static double most_squares(const StitchedDesign& design) {
    std::size_t needles = 0;
    for (std::size_t count : design.object_stitch_counts) needles += count;
    return std::max(usual_squares, 20 * static_cast<double>(needles));
  }

  static Square last_thread_square(const Box& extent) {
    Point size = extent.max - extent.min;
    return {to_count<std::int64_t>(std::ceil(size.x / thread_square)),
            to_count<std::int64_t>(std::ceil(size.y / thread_square))};
  }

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
    if (!piece_) piece_ = Piece{.first = first};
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

  void count_holes(std::size_t block, std::size_t run, const Polyline& points) {
    for (std::size_t i = 0; i < points.size(); ++i) {
      Square square = square_at(points[i], hole_square);
      std::uint16_t& count = holes_[square];
      if (count == std::numeric_limits<std::uint16_t>::max()) continue;
      if (++count == bunched_holes) spots_.push_back({square, {block, run, i}});
    }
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
      if (length > 0 && std::isfinite(length)) lay_thread({block, run, i}, points[i - 1], points[i], length);
    }
  }

  void lay_thread(const Needle& end, Point from, Point to, double length) {
    double samples = std::clamp(std::ceil(length / thread_sample), 1.0, most_samples);
    auto portion = static_cast<float>(length / samples);
    for (double sample = 0.5; sample < samples; ++sample) {
      Point at = from + sample / samples * (to - from) - origin_;
      // Nothing lies left of the origin but by rounding, so dropping the fraction is rounding down.
      ThreadSquare& square = thread_[{to_count<std::int64_t>(at.x / thread_square),
                                      to_count<std::int64_t>(at.y / thread_square)}];
      if (square.length == 0)
        square.object = static_cast<std::uint32_t>(owner(end).value_or(ThreadSquare::nobody));
      square.length += portion;
    }
  }

  void find_bunched_holes() {
    for (const HoleSpot& spot : spots_) {
      Point middle{static_cast<double>(spot.square.column) + 0.5, static_cast<double>(spot.square.row) + 0.5};
      bunched_.add(owner(spot.needle), hole_square * middle, holes_[spot.square]);
    }
  }

  void find_piled_thread() {
    thread_.for_each([this](Square square, const ThreadSquare& thread) {
      double thickness = static_cast<double>(thread.length) / 10;
      if (!(thickness > plan_.limits.thickest_thread)) return;
      std::optional<std::size_t> object;
      if (thread.object != ThreadSquare::nobody) object = thread.object;
      Point middle{static_cast<double>(square.column) + 0.5, static_cast<double>(square.row) + 0.5};
      piled_.add(object, origin_ + thread_square * middle, thickness);
    });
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
  Point origin_;
  std::optional<Piece> piece_;   // between two cuts
  std::vector<double> lengths_;  // of the run's stitches, each at the point where it ends
  std::vector<double> along_;    // the run's length up to each point
  SquareGrid<std::uint16_t> holes_;
  std::vector<HoleSpot> spots_;
  SquareGrid<ThreadSquare> thread_;
  Tallies too_short_, too_long_, hard_to_trim_, tiny_, bunched_, piled_, jumps_;
};

}  // namespace

std::vector<Finding> check_stitches(const StitchedDesign& design, const PlanSettings& plan) {
  std::optional<Box> extent = design.extent();
  if (!extent) return {};
  StitchWalk walk(design, plan, *extent);
  walk.walk();
  return walk.findings();
}

}  // namespace purnel

#include "output/lowering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <utility>

#include "base/numbers.h"

namespace purnel {

namespace {

Point rounded(Point p) {
  return {std::round(p.x), std::round(p.y)};
}

class Lowering {
 public:
  Lowering(const StitchedDesign& design, const WriterOptions& options, int max_step)
      : design_(design), options_(options), max_step_(max_step) {}

  MachineStitchList lower() {
    // Growing a list of this size costs more than lowering does: its memory is new to the process.
    constexpr std::size_t room_for_locks_and_jumps = 16;
    std::size_t expected = 0;
    for (const ColorBlock& block : design_.blocks) {
      for (const StitchRun& run : block.runs) expected += run.points.size() + room_for_locks_and_jumps;
    }
    list_.stitches.reserve(expected);

    for (std::size_t block = 0; block < design_.blocks.size(); ++block) {
      if (block > 0 && placed_) {
        cut_thread();
        push_for_nobody(MachineStitchKind::ColorChange);
      }
      const std::vector<StitchRun>& runs = design_.blocks[block].runs;
      for (std::size_t run = 0; run < runs.size(); ++run) {
        add_run(runs[run], owners_of(block, run), run == 0);
      }
    }
    if (placed_) {
      cut_thread();
      push_for_nobody(MachineStitchKind::End);
    }
    return std::move(list_);
  }

 private:
  std::span<const RunOwner> owners_of(std::size_t block, std::size_t run) const {
    if (block >= design_.owners.size() || run >= design_.owners[block].size()) return {};
    return design_.owners[block][run];
  }

  void add_run(const StitchRun& run, std::span<const RunOwner> owners, bool first_of_block) {
    const Polyline& points = run.points;
    std::size_t i = 0;
    while (i < points.size() && !is_finite(points[i])) ++i;
    if (i == points.size()) return;
    Point start = on_grid(points[i]);

    if (!first_of_block && placed_) {
      if (run.trim_before) {
        cut_thread();
      } else if (!design_.owners.empty() && start != needle_) {
        tie_off();
      }
    }
    std::size_t owner = 0;
    object_.reset();
    if (!owners.empty()) object_ = owners[0].object;
    if (!placed_ || start != needle_) split_long_move(start, MachineStitchKind::Jump);
    needle_ = start;
    push(needle_, MachineStitchKind::Stitch);
    add_lock_stitches(direction_from(start, std::span(points).subspan(i)));

    Point exact_needle = points[i];
    for (++i; i < points.size(); ++i) {
      if (!is_finite(points[i])) continue;
      while (owner + 1 < owners.size() && owners[owner + 1].first_point <= i) {
        object_ = owners[++owner].object;
      }
      Point next = on_grid(
          nudge_for_min_stitch(needle_, exact_needle, on_grid(points[i]), points[i], options_.min_stitch));
      if (next == needle_ || distance(needle_, next) < options_.min_stitch) continue;
      split_long_move(next, MachineStitchKind::Stitch);
      way_back_ = needle_ - next;
      needle_ = next;
      exact_needle = points[i];
    }
    placed_ = true;
  }

  /// Where a run leads from its first point: the lock there is then covered by the run's own stitches.
  static Point direction_from(Point start, std::span<const Point> points) {
    for (Point point : points) {
      if (is_finite(point) && on_grid(point) != start) return unit(on_grid(point) - start);
    }
    return {1, 0};
  }

  /// Goes there from where the needle is, in equal steps that the format can hold. Both ends are whole, so
  /// rounding the steps between them never makes one too long.
  void split_long_move(Point to, MachineStitchKind kind) {
    Point way = to - needle_;
    double longest = std::max(std::abs(way.x), std::abs(way.y));
    int count = std::max(1, to_count<int>(std::ceil(longest / max_step_)));
    for (int i = 1; i <= count; ++i) push(rounded(needle_ + way * i / count), kind);
  }

  void cut_thread() {
    tie_off();
    push(needle_, MachineStitchKind::Trim);
  }

  void tie_off() { add_lock_stitches(unit(way_back_)); }

  /// Small stitches around the needle, out along `direction`. They always end where they began, whatever
  /// their count, because the next move is measured from there.
  void add_lock_stitches(Point direction) {
    if (options_.lock.style == LockStyle::None || options_.lock.count == 0) return;
    constexpr double turn = std::numbers::pi / 3;
    Point turned{direction.x * std::cos(turn) - direction.y * std::sin(turn),
                 direction.x * std::sin(turn) + direction.y * std::cos(turn)};
    bool triangle = options_.lock.style == LockStyle::Triangle;

    // Rounding can bring a short lock below the machine's shortest stitch.
    constexpr double longest_lock = 60;
    double size = std::max(10 * options_.lock.length_mm, options_.min_stitch);
    std::array<Point, 3> pattern;
    std::size_t corners = 0;
    for (;; size += 1) {
      corners = 0;
      pattern[corners++] = rounded(needle_ + direction * size);
      if (triangle) pattern[corners++] = rounded(needle_ + turned * size);
      pattern[corners++] = needle_;
      double shortest = distance(needle_, pattern[0]);
      for (std::size_t i = 1; i < corners; ++i)
        shortest = std::min(shortest, distance(pattern[i - 1], pattern[i]));
      if (shortest >= options_.min_stitch || size > longest_lock) break;
    }
    for (std::size_t i = 0; i < options_.lock.count || i % corners != 0; ++i) {
      push(pattern[i % corners], MachineStitchKind::Stitch);
    }
  }

  void push(Point at, MachineStitchKind kind) {
    if (list_.owners.empty() || list_.owners.back().object != object_) {
      list_.owners.push_back({list_.stitches.size(), object_});
    }
    list_.stitches.push_back({static_cast<std::int16_t>(at.x), static_cast<std::int16_t>(at.y), kind});
    halve_lone_long_stitch(list_.stitches.size() - 2);
  }

  /// A stitch that is too long for one byte is written like a jump. Only in wide satin, which has several in
  /// a row, is it read as a stitch again.
  void halve_lone_long_stitch(std::size_t i) {
    if (!is_long_stitch(i) || is_long_stitch(i - 1) || is_long_stitch(i + 1)) return;
    MachineStitch middle = list_.stitches[i - 1];
    middle.x = static_cast<std::int16_t>(middle.x + (list_.stitches[i].x - middle.x) / 2);
    middle.y = static_cast<std::int16_t>(middle.y + (list_.stitches[i].y - middle.y) / 2);
    list_.stitches.insert(list_.stitches.begin() + static_cast<std::ptrdiff_t>(i), middle);
    if (list_.owners.back().first > i) ++list_.owners.back().first;
    halve_lone_long_stitch(i + 1);  // of 25.5 mm, the second half is still one
  }

  bool is_long_stitch(std::size_t i) const {
    constexpr int longest_in_a_byte = 127;
    if (max_step_ <= longest_in_a_byte || i == 0 || i >= list_.stitches.size()) return false;
    const MachineStitch &from = list_.stitches[i - 1], &to = list_.stitches[i];
    return from.kind == MachineStitchKind::Stitch && to.kind == MachineStitchKind::Stitch &&
           std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) > longest_in_a_byte;
  }

  void push_for_nobody(MachineStitchKind kind) {
    std::optional<std::size_t> object = std::exchange(object_, std::nullopt);
    push(needle_, kind);
    object_ = object;
  }

  const StitchedDesign& design_;
  const WriterOptions& options_;
  const int max_step_;

  MachineStitchList list_;
  bool placed_ = false;  // something is sewn already
  Point needle_;
  Point way_back_{1, 0};  // from the needle along the last stitch
  std::optional<std::size_t> object_;
};

}  // namespace

WriterOptions writer_options(const DocumentSettings& settings) {
  return {settings.minst > 0.1 ? settings.minst * 10 : 0, settings.lock};
}

Point on_grid(Point p) {
  constexpr double farthest = 10000;
  Point whole = rounded(p);
  return {std::clamp(whole.x, -farthest, farthest), std::clamp(whole.y, -farthest, farthest)};
}

MachineStitchList lower_to_machine_stitches(const StitchedDesign& design, const WriterOptions& options,
                                            int max_step) {
  return Lowering(design, options, max_step).lower();
}

Point nudge_for_min_stitch(Point current, Point from, Point rounded_point, Point exact, double min_stitch) {
  // A stitch of just the minimum counts as long enough, whatever its last bits say.
  constexpr double tolerance = 0.001;
  if (min_stitch <= 0 || distance(current, rounded_point) >= min_stitch ||
      distance(from, exact) < min_stitch - tolerance) {
    return rounded_point;
  }
  Point best = rounded_point;
  double best_distance = std::numeric_limits<double>::infinity();
  for (int dx = -2; dx <= 2; ++dx) {
    for (int dy = -2; dy <= 2; ++dy) {
      Point candidate = rounded_point + Point{static_cast<double>(dx), static_cast<double>(dy)};
      if (distance(current, candidate) < min_stitch) continue;
      double off = distance(candidate, exact);
      if (off < best_distance) {
        best = candidate;
        best_distance = off;
      }
    }
  }
  return best;
}

}  // namespace purnel

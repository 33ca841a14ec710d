#include "stitch/satin/rails/narrowest_folds.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <queue>

#include "base/numbers.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Far more than an estimate can be off by, as a share.
constexpr double rounding = 1e-6;

/// In points looked at. It takes a scribble, or a circle in which all folds are alike, to need more.
constexpr std::size_t most_search_work = 30'000'000;

double rung_spacing(double longer_rail, const TrialRules& rules) {
  return std::max(longer_rail / rules.steps, rules.least_step);
}

/// Finds the point at an arc length at once, right but for rounding.
class QuickLine {
 public:
  explicit QuickLine(const Polyline& line) : line_(line), lengths_(rail_table(line).lengths) {
    directions_.reserve(line.size());
    for (std::size_t i = 1; i < line.size(); ++i) directions_.push_back(unit(line[i] - line[i - 1]));

    std::size_t stretches = 4 * line.size();
    stretches_per_length_ = static_cast<double>(stretches) / std::max(lengths_.back(), 1.0);
    edge_at_.reserve(stretches + 2);
    for (std::uint32_t edge = 0; edge < directions_.size(); ++edge) {
      while (static_cast<double>(edge_at_.size()) < lengths_[edge + 1] * stretches_per_length_)
        edge_at_.push_back(edge);
    }
    edge_at_.resize(stretches + 2, static_cast<std::uint32_t>(directions_.size() - 1));
  }

  double length_to(std::size_t point) const { return lengths_[point]; }

  /// `along` is on the line.
  Point at(double along) const {
    std::size_t edge = edge_at_[static_cast<std::size_t>(static_cast<int>(along * stretches_per_length_))];
    while (lengths_[edge + 1] < along && edge + 1 < directions_.size()) ++edge;
    return line_[edge] + (along - lengths_[edge]) * directions_[edge];
  }

 private:
  const Polyline& line_;
  std::vector<double> lengths_;
  std::vector<Point> directions_;
  std::vector<std::uint32_t> edge_at_;  // where each of many even stretches of the line begins
  double stretches_per_length_ = 0;
};

/// Branch and bound. The fold in the middle of a range says how narrow the others there can be, since no end
/// of a rung moves further than it moves along the line. The most promising range is halved until it is one
/// fold; that one is measured, and ranges that can't beat the folds measured so far are never opened.
class FoldSearch {
 public:
  FoldSearch(const Polyline& line, std::size_t span, const TrialRules& rules)
      : line_(line), quick_(line), span_(span), both_rails_(quick_.length_to(span)), rules_(rules) {}

  NarrowestFolds run(std::span<const FoldRange> folds) {
    for (const FoldRange& range : folds) consider(range);
    std::size_t most_work = work_ + most_search_work;
    while (!open_.empty() && open_.top().least_width <= threshold_ && work_ < most_work) {
      FoldRange range = open_.top().range;
      open_.pop();
      if (range.first_start == range.last_start && range.first_tip == range.last_tip)
        measure(range.first_start, range.first_tip);
      else
        halve(range);
    }
    NarrowestFolds result{{}, work_};
    for (const Measured& fold : best_) result.columns.push_back({folded(fold.start, fold.tip), fold.width});
    return result;
  }

 private:
  struct OpenRange {
    double least_width = 0;
    FoldRange range;
    bool operator<(const OpenRange& other) const { return least_width > other.least_width; }
  };
  struct Measured {
    double width = 0;
    std::size_t start = 0;
    std::size_t tip = 0;
    auto operator<=>(const Measured&) const = default;
  };

  void halve(const FoldRange& range) {
    FoldRange low = range, high = range;
    if (range.last_start - range.first_start > range.last_tip - range.first_tip) {
      low.last_start = (range.first_start + range.last_start) / 2;
      high.first_start = low.last_start + 1;
    } else {
      low.last_tip = (range.first_tip + range.last_tip) / 2;
      high.first_tip = low.last_tip + 1;
    }
    consider(low);
    consider(high);
  }

  void consider(const FoldRange& range) {
    double first_start = quick_.length_to(range.first_start), last_start = quick_.length_to(range.last_start);
    double first_tip = quick_.length_to(range.first_tip), last_tip = quick_.length_to(range.last_tip);
    double start = (first_start + last_start) / 2, tip = (first_tip + last_tip) / 2;
    double slack = (last_start - start) + (last_tip - tip);

    double half = both_rails_ / 2, longer = half + std::abs(tip - start - half);
    double shortest = std::max(longer - slack, half);
    double longest = std::min(longer + slack, both_rails_ / (1 + rules_.least_balance) * (1 + rounding));
    if (shortest > longest) return;  // all are out of balance

    // The number of rungs varies too. Even one fold may get either of two, by rounding.
    int fewest_steps = static_cast<int>(half / rung_spacing(longest, rules_) - rounding) + 1;
    int most_steps = static_cast<int>(half / rung_spacing(shortest, rules_) + rounding) + 1;
    double least_width = std::numeric_limits<double>::infinity();
    for (int steps = fewest_steps; steps <= most_steps; ++steps)
      least_width = std::min(least_width, estimate_width(start, tip, steps) - slack);
    if (least_width <= threshold_) open_.push({least_width, range});
  }

  double estimate_width(double start, double tip, int steps) {
    double end = start + both_rails_, step_a = (tip - start) / steps, step_b = (end - tip) / steps;
    double sum = 0;  // the last rung, in the tip, has no length
    for (int k = 0; k < steps; ++k)
      sum += distance(quick_.at(start + k * step_a), quick_.at(end - k * step_b));
    work_ += 3 * static_cast<std::size_t>(steps);
    return sum / (steps + 1);
  }

  Column folded(std::size_t start, std::size_t tip) const {
    std::span<const Point> both = std::span(line_).subspan(start, span_ + 1);
    std::span<const Point> rail_a = both.first(tip - start + 1), rail_b = both.subspan(tip - start);
    return {{rail_a.begin(), rail_a.end()}, {rail_b.rbegin(), rail_b.rend()}};
  }

  void measure(std::size_t start, std::size_t tip) {
    if (tip <= start || tip >= start + span_) return;
    work_ += 2 * span_;
    std::optional<double> width = trial_width(folded(start, tip), rules_);
    if (!width) return;
    Measured fold{*width, start, tip};
    best_.insert(std::upper_bound(best_.begin(), best_.end(), fold), fold);
    if (best_.size() > rules_.keep) best_.pop_back();
    if (best_.size() == rules_.keep) threshold_ = best_.back().width * (1 + rounding) + 1e-9;
  }

  const Polyline& line_;
  QuickLine quick_;
  std::size_t span_;
  double both_rails_;
  TrialRules rules_;
  std::priority_queue<OpenRange> open_;
  std::vector<Measured> best_;
  double threshold_ = std::numeric_limits<double>::infinity();  // a wider fold can't be among the narrowest
  std::size_t work_ = 0;
};

}  // namespace

std::optional<double> trial_width(const Column& column, const TrialRules& rules) {
  auto [shorter, longer] = std::minmax({polyline_length(column.rail_a), polyline_length(column.rail_b)});
  if (!(shorter >= rules.least_balance * longer)) return std::nullopt;
  return mean_width(sample_rungs(column, rung_spacing(longer, rules)));
}

void keep_narrowest(std::vector<TrialColumn>& trials, std::size_t keep) {
  std::ranges::stable_sort(trials, total_less, &TrialColumn::width);
  if (trials.size() > keep) trials.resize(keep);
}

Polyline twice_round(const Ring& ring) {
  Polyline line = ring;
  line.insert(line.end(), ring.begin(), ring.end());
  return line;
}

NarrowestFolds narrowest_folds(const Polyline& line, std::size_t span, std::span<const FoldRange> folds,
                               const TrialRules& rules) {
  if (span < 2) return {};
  return FoldSearch(line, span, rules).run(folds);
}

}  // namespace purnel

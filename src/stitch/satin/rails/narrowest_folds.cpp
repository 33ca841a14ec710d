#include "stitch/satin/rails/narrowest_folds.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Far more than an estimate can be off by, as a share.
constexpr double rounding = 1e-6;

double rung_spacing(double longer_rail, const TrialRules& rules) {
  return std::max(longer_rail / rules.steps, rules.least_step);
}

Column folded(const Polyline& line, Fold fold) {
  std::span<const Point> rail_a = std::span(line).subspan(fold.start, fold.tip - fold.start + 1);
  std::span<const Point> rail_b = std::span(line).subspan(fold.tip, fold.end - fold.tip + 1);
  return {{rail_a.begin(), rail_a.end()}, {rail_b.rbegin(), rail_b.rend()}};
}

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

NarrowestFolds::NarrowestFolds(Polyline line, const TrialRules& rules)
    : line_(std::move(line)), rules_(rules), lengths_(rail_table(line_).lengths) {
  directions_.reserve(line_.size());
  for (std::size_t i = 1; i < line_.size(); ++i) directions_.push_back(unit(line_[i] - line_[i - 1]));

  std::size_t stretches = 4 * line_.size();
  stretches_per_length_ = static_cast<double>(stretches) / std::max(lengths_.back(), 1.0);
  edge_at_.reserve(stretches + 1);
  for (std::uint32_t edge = 0; edge < directions_.size(); ++edge) {
    while (static_cast<double>(edge_at_.size()) < lengths_[edge + 1] * stretches_per_length_)
      edge_at_.push_back(edge);
  }
  edge_at_.resize(stretches + 2, static_cast<std::uint32_t>(directions_.size() - 1));
}

inline Point NarrowestFolds::point_at(double along) const {
  std::size_t edge = edge_at_[static_cast<std::uint32_t>(along * stretches_per_length_)];
  while (lengths_[edge + 1] < along && edge + 1 < directions_.size()) ++edge;
  return line_[edge] + (along - lengths_[edge]) * directions_[edge];
}

double NarrowestFolds::estimate_width(const Places& places) const {
  double step_a = (places.tip - places.start) / places.steps,
         step_b = (places.end - places.tip) / places.steps;
  double sum = 0;  // the last rung, in the tip, has no length
  for (double k = 0; k < places.steps; ++k)
    sum += distance(point_at(places.start + k * step_a), point_at(places.end - k * step_b));
  return sum / (places.steps + 1);
}

/// No point of a rung moves further than along the line, and on average half as far as its rail's two ends.
bool NarrowestFolds::is_ruled_out(const Places& places) const {
  double moved = std::abs(places.tip - last_.tip) +
                 (std::abs(places.start - last_.start) + std::abs(places.end - last_.end)) / 2;
  return places.steps == last_.steps && last_estimate_ - moved > threshold_;
}

void NarrowestFolds::lower_threshold(double estimate) {
  best_estimates_.push(estimate);
  if (best_estimates_.size() > rules_.keep) best_estimates_.pop();
  if (best_estimates_.size() == rules_.keep) threshold_ = best_estimates_.top() * (1 + rounding) + 1e-9;
}

void NarrowestFolds::offer(Fold fold) {
  Places places{lengths_[fold.start], lengths_[fold.tip], lengths_[fold.end]};
  double length_a = places.tip - places.start, length_b = places.end - places.tip;
  double shorter = std::min(length_a, length_b), longer = std::max(length_a, length_b);
  double balanced = rules_.least_balance * longer;
  if (!(longer > 0) || shorter < balanced * (1 - rounding)) return;

  // Rounding decides whether a column that is a whole number of steps long gets one more.
  double steps = (length_a + length_b) / 2 / rung_spacing(longer, rules_);
  places.steps = static_cast<int>(steps - rounding) + 1;
  bool may_get_one_more = steps + rounding > places.steps;
  if (!may_get_one_more && is_ruled_out(places)) return;

  double estimate = estimate_width(places);
  last_ = places;
  last_estimate_ = estimate;
  if (may_get_one_more) {
    ++places.steps;
    estimate = std::min(estimate, estimate_width(places));
  }
  if (estimate > threshold_) return;
  hopefuls_.push_back({fold, estimate});
  if (!may_get_one_more && shorter >= balanced * (1 + rounding)) lower_threshold(estimate);
}

std::vector<TrialColumn> NarrowestFolds::narrowest() const {
  std::vector<TrialColumn> trials;
  for (const Hopeful& hopeful : hopefuls_) {
    if (hopeful.estimate > threshold_) continue;
    Column column = folded(line_, hopeful.fold);
    if (std::optional<double> width = trial_width(column, rules_))
      trials.push_back({std::move(column), *width});
    if (trials.size() > 4 * rules_.keep) keep_narrowest(trials, rules_.keep);  // a circle has many equals
  }
  keep_narrowest(trials, rules_.keep);
  return trials;
}

}  // namespace purnel

#include "checks/tallies.h"

namespace purnel {

void Tallies::add(std::optional<std::size_t> object, Point at, double score, std::size_t count) {
  auto [entry, is_new] = places_.try_emplace(object, tallies_.size());
  if (is_new) {
    tallies_.push_back({.object = object, .count = count, .at = at, .worst = score});
    return;
  }
  CheckTally& tally = tallies_[entry->second];
  tally.count += count;
  if (score > tally.worst) {
    tally.at = at;
    tally.worst = score;
  }
}

void Tallies::report(Severity severity, const std::function<std::string(const CheckTally&)>& message,
                     std::vector<Finding>& findings) const {
  for (const CheckTally& tally : tallies_) {
    findings.push_back(
        {.object = tally.object, .at = tally.at, .message = message(tally), .severity = severity});
  }
}

}  // namespace purnel

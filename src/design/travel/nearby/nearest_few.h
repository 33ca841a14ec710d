#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

#include "base/numbers.h"

namespace purnel {

/// Keeps the few nearest of many candidates, the nearest one first. Of equally near ones the one that came
/// up first stays in front.
template <class Candidate>
class NearestFew {
 public:
  explicit NearestFew(std::size_t most) : most_(most) {}

  void add(double distance, const Candidate& candidate) {
    if (distances_.size() == most_ && !total_less(distance, distances_.back())) return;
    auto place = std::upper_bound(distances_.begin(), distances_.end(), distance, total_less);
    candidates_.insert(candidates_.begin() + (place - distances_.begin()), candidate);
    distances_.insert(place, distance);
    if (distances_.size() <= most_) return;
    candidates_.pop_back();
    distances_.pop_back();
  }

  const std::vector<Candidate>& candidates() const { return candidates_; }

 private:
  std::size_t most_;
  std::vector<double> distances_;
  std::vector<Candidate> candidates_;
};

}  // namespace purnel

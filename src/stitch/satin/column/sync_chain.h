#pragma once

#include <vector>

#include "stitch/satin/column/column.h"

// Sync pairs that were found one by one may contradict each other. Which of them can a column have together?

namespace purnel {

/// Whether one pair comes after the other on both rails, by more than 0.05 mm: a nearer one says nothing new.
inline bool rises(SyncPair from, SyncPair to) {
  constexpr double least_step = 0.5;
  return to.along_a - from.along_a > least_step && to.along_b - from.along_b > least_step;
}

/// The most pairs that rise one after the other. Of equally long chains the one that ends last.
std::vector<SyncPair> longest_rising_chain(std::vector<SyncPair> pairs);

/// First come, first kept: those that lie more than `least_step` beyond the last one kept, on both rails.
std::vector<SyncPair> rising_pairs(const std::vector<SyncPair>& pairs, double least_step);

}  // namespace purnel

/*
 * Picks sync pairs that rise together on both rails, in one of two ways: the longest chain, found
 * by dynamic programming, or a single pass that keeps what fits after the last pair kept.
 */
#include "stitch/satin/column/sync_chain.h"

#include <algorithm>
#include <limits>

#include "base/numbers.h"

namespace purnel {

std::vector<SyncPair> longest_rising_chain(std::vector<SyncPair> pairs) {
  constexpr std::size_t none = std::numeric_limits<std::size_t>::max();
  // Sorted along rail a, a pair can only follow earlier ones, so looking backwards is enough.
  std::ranges::stable_sort(pairs, total_less, &SyncPair::along_a);
  std::vector<std::size_t> chain(pairs.size(), 1), previous(pairs.size(), none), longest_so_far(pairs.size());
  std::size_t last = none;
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    // Looking backwards the search ends after a few steps, as a rule. The earliest of equal links wins.
    for (std::size_t k = i; k-- > 0 && longest_so_far[k] + 1 >= chain[i];) {
      if (chain[k] + 1 < chain[i] || !rises(pairs[k], pairs[i])) continue;
      chain[i] = chain[k] + 1;
      previous[i] = k;
    }
    if (last == none || chain[i] >= chain[last]) last = i;
    // The longest chain that ends at or before this pair, which lets the backward search stop
    // early: chains of 1, 2, 1 store 1, 2, 2.
    longest_so_far[i] = chain[last];
  }
  std::vector<SyncPair> rising;
  // The links lead from the last pair to the first, hence the reversal.
  for (; last != none; last = previous[last]) rising.push_back(pairs[last]);
  std::ranges::reverse(rising);
  return rising;
}

std::vector<SyncPair> rising_pairs(const std::vector<SyncPair>& pairs, double least_step) {
  std::vector<SyncPair> kept;
  for (SyncPair pair : pairs) {
    if (kept.empty() ||
        (pair.along_a > kept.back().along_a + least_step && pair.along_b > kept.back().along_b + least_step))
      kept.push_back(pair);
  }
  return kept;
}

}  // namespace purnel

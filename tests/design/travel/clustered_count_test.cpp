/*
 * Pins down how many lines a set of positions counts as. Ten positions within 0.9 count as two,
 * while positions 6 apart count singly. Lists may come unsorted.
 */
#include "design/travel/nearby/clustered_count.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(ClusteredCount, ABundleCountsAsAFew) {
  struct Case {
    std::vector<double> positions;
    std::size_t count;
  };
  const std::vector<Case> cases = {
      {{}, 0},
      {{5}, 1},
      {{6, 0}, 2},
      {{0, 6.01}, 2},
      {{0.9, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0}, 2},
      {{3, 3, 3, 3, 3}, 2},
      {{0, 0.5, 1, 100, 100.5, 101}, 5},  // the sum is rounded, not each bundle
      {{1.5, 0, 0.5, 1}, 3},
  };
  for (const Case& c : cases) EXPECT_EQ(count_clustered_positions(c.positions), c.count);
}

}  // namespace
}  // namespace purnel

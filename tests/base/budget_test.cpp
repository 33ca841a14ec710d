/*
 * Tests how `spend` uses up a budget, and how shares, trials, cached work and large inputs change
 * what is charged.
 */
#include "base/budget.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/parallel.h"

namespace purnel {
namespace {

TEST(Budget, EndsForGoodOnceItIsUsedUp) {
  spend(1e30);  // nobody counts
  Budget budget(100, "too much");
  spend(100);
  // Exactly 100 steps fit. After the first failure even a spend of 0 throws.
  EXPECT_THROW(spend(1), OverBudget);
  EXPECT_THROW(spend(0), OverBudget);

  Budget another(100, "too much");
  EXPECT_THROW(spend(std::nan("")), OverBudget);
}

TEST(Budget, AShareThatFailsCostsTheSameWithAnyNumberOfThreads) {
  for (std::size_t threads : {1U, 8U}) {
    ThreadLimit limit(threads);
    Budget whole(120'000, "too much");
    {
      Budget share = Budget::share();
      EXPECT_THROW(parallel_for(100'000, [](std::size_t i) { spend(static_cast<double>(i % 7)); }),
                   OverBudget);
    }
    // The jobs would spend 299,995 steps in all, but the whole is charged exactly 40,000, wherever
    // the threads stopped.
    EXPECT_EQ(whole.spent(), 40'000);
    EXPECT_NO_THROW(spend(0));
  }
}

TEST(Budget, WhatACacheKeepsIsPaidOnce) {
  Budget whole(1000, "too much");
  for (int i = 0; i < 5; ++i) {
    Budget trial = Budget::trial();
    spend(300);
    // Five charges of 300 would exceed 1000; the same key, 7, is charged once.
    Budget::spend_once(7, trial.spent());
  }
  EXPECT_EQ(whole.spent(), 300);
}

TEST(Budget, GrowsWithLargeInputsOnly) {
  Budget whole(Budget::least_steps, "too much");
  Budget::allow_for_input(90'000);
  Budget::allow_for_input(300'000);
  spend(3 * Budget::least_steps);
  EXPECT_THROW(spend(1), OverBudget);
}

}  // namespace
}  // namespace purnel

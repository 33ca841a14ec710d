#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string_view>
#include <unordered_set>

#include "base/error.h"

// How much work may a file ask for? A few bytes can mean billions of stitches, in more ways than anybody can
// foresee. So whoever does work that the size of the input doesn't bound calls `spend`, and the run ends with
// a sentence when too much has been spent.
//
// Work is counted in steps, never measured by a clock: a step is about ten nanoseconds, or two bytes that are
// kept. What is spent must depend on the input alone, and not on what a cache holds or another thread has
// done.

namespace purnel {

/// Counts work that is about to be done against this thread's budget, if it has one. Throws an `OverBudget`
/// when that is used up, and from then on at every call. Costs about a step itself: call it once for a row or
/// a line, not for each point.
void spend(double steps);

/// To make a point and keep it.
inline constexpr double steps_per_point = 8;

/// Thrown by `spend`. Whoever catches it to go on without something must have given that a share of its own,
/// or spend no more.
class OverBudget : public Error {
 public:
  using Error::Error;
};

/// While it lives, this thread and the jobs of its parallel calls spend from it.
class Budget {
 public:
  /// What any run may spend, however small its input: enough for a jacket back of 700,000 stitches with a
  /// thousand objects and as many satin letters.
  static constexpr double least_steps = 500e6;
  static constexpr double part_for_a_share = 1.0 / 3;

  /// For a whole run. `complaint` is the message of its `OverBudget` and has to outlive it.
  Budget(double steps, std::string_view complaint);

  /// For a part that the rest can do without, such as one object. What it spends, up to its own limit, comes
  /// out of the budget around it. So an `OverBudget` may be that one's too: whoever goes on after it calls
  /// `spend(0)` to find out.
  static Budget share();

  /// As large as this part of the whole run's, but taken from nobody: for work that may not count in the end.
  static Budget trial(double part = part_for_a_share);

  /// For pictures, whose cost follows their pixels.
  static Budget unlimited();

  Budget(const Budget&) = delete;
  Budget& operator=(const Budget&) = delete;
  ~Budget();

  /// Never more than its limit, however many threads went beyond that at once.
  double spent() const;

  /// The same, as a part of the whole run's budget.
  double part_spent() const;

  /// Of the whole run's budget. Not while a parallel call runs.
  static double part_left();

  /// A large input may take longer than a small one. Not while a parallel call runs.
  static void allow_for_input(std::size_t bytes);

  /// For work that a cache keeps, which must have been done as a trial: the whole run pays for each key once,
  /// whoever asks first and whether or not the answer was there.
  static void spend_once(std::uint64_t key, double steps);

  /// For the worker pool: makes this thread spend from another one's budget, or from none, and gives back the
  /// one that it had.
  static Budget* adopt(Budget* budget);
  static Budget* current();

 private:
  friend void spend(double steps);
  Budget(double steps, std::string_view complaint, Budget* whole, Budget* payer);
  static Budget* whole_run();
  static double steps_of_run();
  void take(std::uint64_t steps);

  std::uint64_t limit_;
  std::string_view complaint_;
  Budget* before_;
  Budget* whole_;
  Budget* payer_;  // whom it takes from, if anybody
  std::atomic<std::uint64_t> spent_ = 0;
  std::mutex keys_lock_;
  std::unordered_set<std::uint64_t> paid_keys_;
};

}  // namespace purnel

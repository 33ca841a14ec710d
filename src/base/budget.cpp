/*
 * Keeps, for each thread, a pointer to the budget it spends from. A new budget puts itself there
 * and its destructor puts the earlier one back, so budgets on a thread must end in the reverse
 * order of their making. Spending ends up in `take`, which counts, charges the payer if there is
 * one, and throws once the limit is passed.
 */
#include "base/budget.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/numbers.h"

namespace purnel {

namespace {

thread_local Budget* budget_here = nullptr;

/// An input up to this size gets `least_steps`, a larger one as many for each such piece.
constexpr double small_input = 100'000;

/// More than any run gets, and so little that adding it up never overflows.
constexpr std::uint64_t endless = std::uint64_t{1} << 46;

constexpr std::string_view too_much_for_a_part = "it takes too many stitches or too much work";

/// Whole numbers add up alike in any order. What is no number counts as too much.
std::uint64_t whole_steps(double steps) {
  return steps < endless ? to_count<std::uint64_t>(steps) : endless;
}

}  // namespace

void spend(double steps) {
  if (budget_here != nullptr) budget_here->take(whole_steps(steps));
}

// Being its own `whole_` is what marks a whole run; shares and trials made under it inherit that
// pointer and take their size from its limit.
Budget::Budget(double steps, std::string_view complaint) : Budget(steps, complaint, this, nullptr) {}

Budget::Budget(double steps, std::string_view complaint, Budget* whole, Budget* payer)
    : limit_(whole_steps(steps)), complaint_(complaint), before_(adopt(this)), whole_(whole), payer_(payer) {}

// The arguments are worked out before the new budget adopts the thread, so the payer is the budget
// around it. The result is built in place, which keeps the adopted address valid.
Budget Budget::share() {
  return Budget(part_for_a_share * steps_of_run(), too_much_for_a_part, whole_run(), budget_here);
}

Budget Budget::trial(double part) {
  return Budget(part * steps_of_run(), too_much_for_a_part, whole_run(), nullptr);
}

Budget Budget::unlimited() {
  return Budget(endless, "", whole_run(), nullptr);
}

Budget* Budget::whole_run() {
  return budget_here != nullptr ? budget_here->whole_ : nullptr;
}

double Budget::steps_of_run() {
  return whole_run() != nullptr ? static_cast<double>(whole_run()->limit_) : least_steps;
}

Budget::~Budget() {
  adopt(before_);
}

double Budget::spent() const {
  return static_cast<double>(std::min(spent_.load(), limit_));
}

double Budget::part_spent() const {
  return spent() / steps_of_run();
}

double Budget::part_left() {
  return whole_run() != nullptr ? 1 - whole_run()->part_spent() : 1;
}

// Only what exceeds one small input adds to the limit: 300,000 bytes add 2 × `least_steps`.
void Budget::allow_for_input(std::size_t bytes) {
  Budget* whole = whole_run();
  if (whole != nullptr)
    whole->limit_ += whole_steps((static_cast<double>(bytes) / small_input - 1) * least_steps);
}

void Budget::spend_once(std::uint64_t key, double steps) {
  Budget* whole = whole_run();
  if (whole == nullptr) return;
  std::lock_guard lock(whole->keys_lock_);
  // A key already paid for still takes 0 steps, so that a run beyond its limit throws here too.
  whole->take(whole->paid_keys_.insert(key).second ? whole_steps(steps) : 0);
}

Budget* Budget::adopt(Budget* budget) {
  return std::exchange(budget_here, budget);
}

Budget* Budget::current() {
  return budget_here;
}

void Budget::take(std::uint64_t steps) {
  if (limit_ >= endless) return;
  std::uint64_t before = spent_.fetch_add(steps, std::memory_order_relaxed);
  // The payer is charged only for what lies within this limit: with a limit of 100, 90 spent and
  // 30 more to take, it pays 10. This comes before the throw, so that the payer has its due even
  // when this budget runs out.
  if (payer_ != nullptr) payer_->take(std::min(before + steps, limit_) - std::min(before, limit_));
  if (before + steps > limit_) throw OverBudget(std::string(complaint_));
}

}  // namespace purnel

#include "base/budget.h"

#include <cmath>
#include <limits>
#include <string>
#include <utility>

#include "base/numbers.h"

namespace purnel {

namespace {

thread_local Budget* budget_here = nullptr;

/// An input up to this size gets `least_steps`, a larger one as many for each such piece.
constexpr double small_input = 100'000;

}  // namespace

void spend(double steps) {
  if (budget_here != nullptr) budget_here->take(steps);
}

Budget::Budget(double steps, std::string_view complaint) : Budget(steps, complaint, nullptr) {}

Budget::Budget(double steps, std::string_view complaint, Budget* whole)
    : limit_(steps), complaint_(complaint), before_(adopt(this)), whole_(whole != nullptr ? whole : this) {}

Budget Budget::share() {
  Budget* whole = budget_here != nullptr ? budget_here->whole_ : nullptr;
  double steps = whole != nullptr ? whole->limit_ : least_steps;
  return Budget(steps / 2, "it takes too many stitches or too much work", whole);
}

Budget Budget::unlimited() {
  return Budget(std::numeric_limits<double>::infinity(), "");
}

Budget::~Budget() {
  adopt(before_);
}

double Budget::spent() const {
  return std::fmin(static_cast<double>(spent_), limit_);
}

void Budget::allow_for_input(std::size_t bytes) {
  if (budget_here == nullptr) return;
  budget_here->whole_->limit_ += std::fmax(static_cast<double>(bytes) / small_input - 1, 0) * least_steps;
}

void Budget::spend_once(std::uint64_t key, double steps) {
  if (budget_here == nullptr) return;
  Budget& whole = *budget_here->whole_;
  std::lock_guard lock(whole.keys_lock_);
  whole.take(whole.paid_keys_.insert(key).second ? steps : 0);
}

Budget* Budget::adopt(Budget* budget) {
  return std::exchange(budget_here, budget);
}

Budget* Budget::current() {
  return budget_here;
}

void Budget::take(double steps) {
  if (std::isinf(limit_)) return;
  // Whole numbers add up alike in any order. What is no number counts as too much.
  auto whole_steps = to_count<std::uint64_t>(std::fmin(steps, limit_ + 1));
  std::uint64_t total = spent_.fetch_add(whole_steps, std::memory_order_relaxed) + whole_steps;
  if (static_cast<double>(total) > limit_) throw OverBudget(std::string(complaint_));
}

}  // namespace purnel

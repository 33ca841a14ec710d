#pragma once

#include "design/searches/exact_search.h"
#include "design/searches/trial_search.h"

// The searches that settle the order of a whole group of pieces before the first of them is sewn.

namespace purnel {

/// The searches of one object. For one thread at a time.
struct ObjectSearches {
  std::size_t most_attempts = 0;  // of the trial search

  // The object is sewn again when the thread turns out to come from elsewhere. These spare it the searches
  // that it has made before, and never change an answer.
  TrialMemory trials = {};
  ExactMemory exact = {};
};

}  // namespace purnel

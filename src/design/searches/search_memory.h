#pragma once

#include "design/searches/exact_search.h"
#include "design/searches/trial_search.h"

// The searches that settle the order of a whole group of pieces before the first of them is sewn.

namespace purnel {

/// Spares one object the searches that it has made before, when it is sewn again because the thread turned
/// out to come from elsewhere. It never changes an answer. For one thread at a time.
struct SearchMemory {
  TrialMemory trials;
  ExactMemory exact;
};

}  // namespace purnel

#pragma once

#include "design/searches/fill_order.h"
#include "design/searches/trial_search.h"

// The searches that settle the order of a whole group of pieces before the first of them is sewn.

namespace purnel {

/// The searches of one object. For one thread at a time.
struct ObjectSearches {
  std::size_t most_attempts = 0;         // of the trial search
  std::size_t fill_steps_per_piece = 0;  // of the search for the order of a fill

  /// The object is sewn again when the thread turns out to come from elsewhere. This spares it the searches
  /// that it has made before, and never changes an answer.
  TrialMemory trials = {};
};

}  // namespace purnel

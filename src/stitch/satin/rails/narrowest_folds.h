#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/column/column.h"

// Where does a line have to be folded so that its two halves are the rails of a narrow column?

namespace purnel {

/// The folds of a line with a start and a tip within these indices, both ends included. Rail a runs from the
/// start to the tip, and rail b backwards to the tip from the point that lies a fixed span after the start.
struct FoldRange {
  std::size_t first_start = 0;
  std::size_t last_start = 0;
  std::size_t first_tip = 0;
  std::size_t last_tip = 0;
};

/// How columns are measured against each other.
struct TrialRules {
  std::size_t keep = 1;      // how many of the narrowest are wanted
  double steps = 1;          // rungs lie this part of the longer rail apart,
  double least_step = 0;     // or this far when that is more
  double least_balance = 0;  // the shorter rail's share of the longer one, below which it is no column
};

struct TrialColumn {
  Column column;
  double width = 0;
};

/// The mean length of the column's rungs; none when its rails are out of balance.
std::optional<double> trial_width(const Column& column, const TrialRules& rules);

/// Sorts them, equals staying in their order, and drops all but the first `keep`.
void keep_narrowest(std::vector<TrialColumn>& trials, std::size_t keep);

/// A ring as a line in which every point has a whole turn ahead of it.
Polyline twice_round(const Ring& ring);

struct NarrowestFolds {
  std::vector<TrialColumn> columns;  // narrowest first; equals by their start, then by their tip
  std::size_t work = 0;              // about how many points were looked at
};

/// The narrowest of very many folds, just as measuring each with `trial_width` would find them. Only on a
/// scribble or a circle of thousands of points does it stop early, with what it has by then.
///
/// The line is `is_sewable`, and every start has the same length of it within `span`.
NarrowestFolds narrowest_folds(const Polyline& line, std::size_t span, std::span<const FoldRange> folds,
                               const TrialRules& rules);

}  // namespace purnel

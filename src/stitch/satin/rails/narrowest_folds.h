#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <queue>
#include <vector>

#include "stitch/satin/column/column.h"

// Where does a line have to be folded so that its two halves are the rails of a narrow column?

namespace purnel {

/// Three points of a line, rising. Rail a runs from `start` to `tip`, rail b backwards from `end` to `tip`.
struct Fold {
  std::size_t start = 0;
  std::size_t tip = 0;
  std::size_t end = 0;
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

/// Finds the narrowest of very many folds of one line, just as measuring each with `trial_width` would.
///
/// A fold's width is first estimated from the line's own arc lengths, which is right but for rounding, and
/// only those that may be among the narrowest become columns. Offer neighbours one after another: a fold that
/// is much too wide rules out the next few.
class NarrowestFolds {
 public:
  /// The line has 2 points or more and is `is_sewable`.
  NarrowestFolds(Polyline line, const TrialRules& rules);

  void offer(Fold fold);

  /// Narrowest first; equals in the order in which they were offered.
  std::vector<TrialColumn> narrowest() const;

 private:
  /// A fold as arc lengths, with the number of steps between its rungs.
  struct Places {
    double start = 0;
    double tip = 0;
    double end = 0;
    double steps = 0;
  };
  struct Hopeful {
    Fold fold;
    double estimate = 0;
  };

  Point point_at(double along) const;
  double estimate_width(const Places& places) const;
  bool is_ruled_out(const Places& places) const;
  void lower_threshold(double estimate);

  Polyline line_;
  TrialRules rules_;
  std::vector<double> lengths_;
  std::vector<Point> directions_;
  std::vector<std::uint32_t> edge_at_;  // where each of many even stretches of the line begins
  double stretches_per_length_ = 0;

  std::priority_queue<double> best_estimates_;
  double threshold_ = std::numeric_limits<double>::infinity();  // a wider fold can't be among the narrowest
  std::vector<Hopeful> hopefuls_;
  Places last_;
  double last_estimate_ = 0;
};

}  // namespace purnel

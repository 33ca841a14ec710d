#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "base/numbers.h"

namespace purnel {

struct OpenCell {
  std::uint32_t cell;
  std::uint32_t next;  // among those that are filed with it
  double cost;         // of the way so far
};

/// The cells that a search still has to look at, the most promising first.
///
/// What a way through a cell may cost is counted in sixteenths. Of equal costs the larger cell comes first,
/// then the shorter way to it. Cells are filed by their cost, so adding and taking don't depend on how many
/// there are.
class OpenCells {
 public:
  /// Empties the list. No way that is added may cost more than `most`.
  void start(double most) {
    for (std::size_t place = lowest_; place < end_; ++place) first_[place] = none;
    first_.resize(rank(most) + 1, none);
    entries_.clear();
    lowest_ = first_.size();
    end_ = 0;
  }

  void add(std::uint32_t cell, double expected, double cost) {
    std::size_t place = std::min(rank(expected), first_.size() - 1);
    entries_.push_back({cell, first_[place], cost});
    first_[place] = static_cast<std::uint32_t>(entries_.size() - 1);
    lowest_ = std::min(lowest_, place);
    end_ = std::max(end_, place + 1);
  }

  /// Takes out the next entry; false when there is none.
  bool take(OpenCell& taken) {
    while (lowest_ < end_ && first_[lowest_] == none) ++lowest_;
    if (lowest_ >= end_) return false;
    std::uint32_t* best = &first_[lowest_];
    for (std::uint32_t* link = &entries_[*best].next; *link != none; link = &entries_[*link].next) {
      const OpenCell& here = entries_[*link];
      const OpenCell& before = entries_[*best];
      if (here.cell > before.cell || (here.cell == before.cell && here.cost < before.cost)) best = link;
    }
    taken = entries_[*best];
    *best = taken.next;
    return true;
  }

 private:
  static constexpr std::uint32_t none = std::numeric_limits<std::uint32_t>::max();
  static std::size_t rank(double cost) { return to_count<std::size_t>(cost * 16); }

  std::vector<std::uint32_t> first_;  // of the entries of each cost
  std::vector<OpenCell> entries_;
  std::size_t lowest_ = 0;  // no entries are filed before this place, nor from the next one on
  std::size_t end_ = 0;
};

}  // namespace purnel

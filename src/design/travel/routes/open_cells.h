#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <limits>
#include <memory>
#include <utility>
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
    std::size_t places = rank(most) + 1;
    if (places != places_) first_ = std::make_unique_for_overwrite<std::uint32_t[]>(places);
    places_ = places;
    is_filed_.assign(places / 64 + 1, 0);
    entries_.clear();
    unused_ = none;
    lowest_ = is_filed_.size();
  }

  void add(std::uint32_t cell, double expected, double cost) {
    if (unused_ == none) {
      unused_ = static_cast<std::uint32_t>(entries_.size());
      entries_.push_back({0, none, 0});
    }
    std::size_t place = std::min(rank(expected), places_ - 1);
    std::uint32_t entry = std::exchange(unused_, entries_[unused_].next);
    entries_[entry] = {cell, (is_filed_[place / 64] & bit_of(place)) != 0 ? first_[place] : none, cost};
    first_[place] = entry;
    is_filed_[place / 64] |= bit_of(place);
    lowest_ = std::min(lowest_, place / 64);
  }

  /// Takes out the next entry; false when there is none.
  bool take(OpenCell& taken) {
    if (!find_lowest()) return false;
    std::size_t place = lowest_place();
    std::uint32_t* best = &first_[place];
    for (std::uint32_t* link = &entries_[*best].next; *link != none; link = &entries_[*link].next) {
      const OpenCell& here = entries_[*link];
      const OpenCell& before = entries_[*best];
      if (here.cell > before.cell || (here.cell == before.cell && here.cost < before.cost)) best = link;
    }
    taken = entries_[*best];
    entries_[*best].next = std::exchange(unused_, *best);
    *best = taken.next;
    is_filed_[lowest_] ^= first_[place] == none ? bit_of(place) : 0;
    return true;
  }

 private:
  static constexpr std::uint32_t none = std::numeric_limits<std::uint32_t>::max();
  static std::size_t rank(double cost) { return to_count<std::uint32_t>(cost * 16); }
  static std::uint64_t bit_of(std::size_t place) { return std::uint64_t{1} << place % 64; }

  bool find_lowest() {
    while (lowest_ < is_filed_.size() && is_filed_[lowest_] == 0) ++lowest_;
    return lowest_ < is_filed_.size();
  }
  std::size_t lowest_place() const {
    return 64 * lowest_ + static_cast<std::size_t>(std::countr_zero(is_filed_[lowest_]));
  }

  // The first of the entries of each cost that has any. Not cleared: few searches touch more than a page of
  // it.
  std::unique_ptr<std::uint32_t[]> first_;
  std::size_t places_ = 0;
  std::vector<std::uint64_t> is_filed_;  // a bit for each cost that has entries
  std::size_t lowest_ = 0;               // no bit is set before this word
  std::vector<OpenCell> entries_;
  std::uint32_t unused_ = none;  // the first of the entries that were taken, which are used again
};

}  // namespace purnel

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

namespace purnel {

/// What a search remembers of the cells that it has reached: the cheapest way to each.
///
/// Cells are kept in short pages that are made when the first of them is reached, so memory and clearing
/// follow the search and not the size of the grid. Lives on from search to search.
class ReachedCells {
 public:
  using Cell = std::uint32_t;

  /// Forgets the search before.
  void start(std::size_t cells) {
    for (std::size_t i = 1; i < pages_.size(); ++i) page_at_[pages_[i].place] = 0;
    pages_.resize(1);
    if (page_at_.size() <= cells / page_size) page_at_.resize(cells / page_size + 1);
  }

  void reach(Cell cell, double cost, Cell parent) {
    std::uint32_t& number = page_at_[cell / page_size];
    if (number == 0) {
      number = static_cast<std::uint32_t>(pages_.size());
      pages_.emplace_back().place = cell / page_size;
    }
    pages_[number].costs[cell % page_size] = cost;
    pages_[number].parents[cell % page_size] = parent;
  }

  /// Infinite for a cell that wasn't reached.
  double cost(Cell cell) const { return page_of(cell).costs[cell % page_size]; }
  Cell parent(Cell cell) const { return page_of(cell).parents[cell % page_size]; }

 private:
  static constexpr Cell page_size = 16;

  struct Page {
    Page() { costs.fill(std::numeric_limits<double>::infinity()); }
    std::array<double, page_size> costs;
    std::array<Cell, page_size> parents = {};
    std::uint32_t place = 0;
  };

  const Page& page_of(Cell cell) const { return pages_[page_at_[cell / page_size]]; }

  std::vector<std::uint32_t> page_at_;
  std::vector<Page> pages_;  // the first one stands for all in which nothing is reached
};

}  // namespace purnel

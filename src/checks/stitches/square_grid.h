#pragma once

#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "geom/point.h"

namespace purnel {

/// One square of a plane that is divided into equal ones.
struct Square {
  std::int64_t column = 0;
  std::int64_t row = 0;
  friend bool operator==(const Square&, const Square&) = default;
};

inline Square square_at(Point point, double side) {
  return {to_count<std::int64_t>(std::floor(point.x / side)),
          to_count<std::int64_t>(std::floor(point.y / side))};
}

inline Point middle_of(Square square, double side) {
  return side * Point{static_cast<double>(square.column) + 0.5, static_cast<double>(square.row) + 0.5};
}

/// A value for every square of a plane. They lie in one flat array as long as there are at most
/// `most_flat` of them between `first` and `last`; a stray point far away costs speed, not memory.
template <class Value>
class SquareGrid {
 public:
  SquareGrid(Square first, Square last, double most_flat) : first_(first) {
    double columns = static_cast<double>(last.column) - static_cast<double>(first.column) + 1;
    double rows = static_cast<double>(last.row) - static_cast<double>(first.row) + 1;
    if (columns * rows > most_flat) return;
    columns_ = to_count<std::uint64_t>(columns);
    rows_ = to_count<std::uint64_t>(rows);
    flat_.resize(columns_ * rows_);
  }

  Value& operator[](Square square) {
    // Left of `first` the unsigned difference is huge, so one comparison tests both sides.
    std::uint64_t column =
        static_cast<std::uint64_t>(square.column) - static_cast<std::uint64_t>(first_.column);
    std::uint64_t row = static_cast<std::uint64_t>(square.row) - static_cast<std::uint64_t>(first_.row);
    if (column < columns_ && row < rows_) return flat_[row * columns_ + column];
    auto [entry, is_new] = places_.try_emplace(square, sparse_.size());
    if (is_new) sparse_.emplace_back(square, Value{});
    return sparse_[entry->second].second;
  }

  /// Visits all squares: row after row, then those outside the array in the order in which they came up.
  template <class Visit>
  void for_each(Visit&& visit) const {
    for (std::uint64_t row = 0; row < rows_; ++row) {
      for (std::uint64_t column = 0; column < columns_; ++column) {
        visit(Square{first_.column + static_cast<std::int64_t>(column),
                     first_.row + static_cast<std::int64_t>(row)},
              flat_[row * columns_ + column]);
      }
    }
    for (const auto& [square, value] : sparse_) visit(square, value);
  }

 private:
  struct Hash {
    std::size_t operator()(const Square& square) const {
      return static_cast<std::size_t>(static_cast<std::uint64_t>(square.column) * 0x9e3779b97f4a7c15 ^
                                      static_cast<std::uint64_t>(square.row) * 0xc2b2ae3d27d4eb4f);
    }
  };

  Square first_;
  std::uint64_t columns_ = 0;
  std::uint64_t rows_ = 0;
  std::vector<Value> flat_;
  std::vector<std::pair<Square, Value>> sparse_;
  std::unordered_map<Square, std::size_t, Hash> places_;
};

}  // namespace purnel

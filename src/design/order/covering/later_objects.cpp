#include "design/order/covering/later_objects.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/box.h"

namespace purnel {

namespace {

constexpr double most_cells_along = 64;
constexpr std::size_t most_cells_of_an_object = 9;

Box whole_box(std::span<const Box> boxes) {
  Box whole = empty_box;
  for (const Box& box : boxes) {
    if (is_empty(box) || !is_finite(box.min) || !is_finite(box.max)) continue;
    whole = box_around(whole, box);
  }
  return whole;
}

}  // namespace

LaterObjects::LaterObjects(std::vector<Box> boxes) : boxes_(std::move(boxes)) {
  Box whole = whole_box(boxes_);
  if (!is_empty(whole)) {
    origin_ = whole.min;
    Point size = whole.max - whole.min;
    double along = std::clamp(std::sqrt(static_cast<double>(boxes_.size())), 1.0, most_cells_along);
    cell_size_ = std::fmax(std::fmax(size.x, size.y) / along, 1);
    columns_ = to_count<std::size_t>(size.x / cell_size_) + 1;
    rows_ = to_count<std::size_t>(size.y / cell_size_) + 1;
  }
  places_.resize(columns_ * rows_);
  for (std::size_t place = 0; place < boxes_.size(); ++place) {
    const Box& box = boxes_[place];
    if (is_empty(box)) continue;
    Range rows = cells(box.min.y, box.max.y, origin_.y, rows_);
    Range columns = cells(box.min.x, box.max.x, origin_.x, columns_);
    if ((rows.last - rows.first + 1) * (columns.last - columns.first + 1) > most_cells_of_an_object) {
      large_.push_back(static_cast<std::uint32_t>(place));
      continue;
    }
    for (std::size_t row = rows.first; row <= rows.last; ++row) {
      for (std::size_t column = columns.first; column <= columns.last; ++column) {
        places_[row * columns_ + column].push_back(static_cast<std::uint32_t>(place));
      }
    }
  }
}

/// Cells at the rim also hold what lies beyond them.
LaterObjects::Range LaterObjects::cells(double low, double high, double origin, std::size_t count) const {
  auto cell = [&](double place) {
    return std::min(to_count<std::size_t>(std::floor((place - origin) / cell_size_)), count - 1);
  };
  return {cell(low), cell(high)};
}

std::vector<std::size_t> LaterObjects::find(std::size_t position, const Box& box) const {
  // A bit for each place puts them in order and drops repeats: sorting would cost many times the looking.
  std::vector<std::uint64_t> is_near(boxes_.size() / 64 + 1);
  std::size_t looked_at = is_near.size();
  auto look_in = [&](const std::vector<std::uint32_t>& places) {
    for (auto later = places.rbegin(); later != places.rend() && *later > position; ++later, ++looked_at)
      is_near[*later / 64] |= std::uint64_t{1} << *later % 64;
  };
  Range rows = cells(box.min.y, box.max.y, origin_.y, rows_);
  Range columns = cells(box.min.x, box.max.x, origin_.x, columns_);
  for (std::size_t row = rows.first; row <= rows.last; ++row) {
    for (std::size_t column = columns.first; column <= columns.last; ++column) {
      look_in(places_[row * columns_ + column]);
    }
  }
  look_in(large_);
  std::vector<std::size_t> found;
  for (std::size_t word = position / 64; word < is_near.size(); ++word) {
    for (std::uint64_t bits = is_near[word]; bits != 0; bits &= bits - 1) {
      std::size_t later = 64 * word + static_cast<std::size_t>(std::countr_zero(bits));
      if (overlap(boxes_[later], box)) found.push_back(later);
    }
  }
  spend(static_cast<double>(looked_at + 2 * found.size()) / 8);
  return found;
}

}  // namespace purnel

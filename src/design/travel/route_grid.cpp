#include "design/travel/route_grid.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace purnel {

namespace {

using Crossing = std::pair<double, int>;

constexpr double usual_cells = 400'000;
constexpr double most_cells = 4'000'000;
constexpr double smallest_cell = 2.5;

std::int64_t whole(double value) {
  return to_count<std::int64_t>(value);
}

/// Lists are short as a rule, and equal places must keep their order.
void sort_crossings(std::vector<Crossing>& crossings) {
  auto less = [](const Crossing& a, const Crossing& b) { return total_less(a.first, b.first); };
  if (crossings.size() > 32) {
    std::stable_sort(crossings.begin(), crossings.end(), less);
    return;
  }
  for (std::size_t i = 1; i < crossings.size(); ++i) {
    for (std::size_t j = i; j > 0 && less(crossings[j], crossings[j - 1]); --j) {
      std::swap(crossings[j], crossings[j - 1]);
    }
  }
}

}  // namespace

std::optional<RouteGrid> RouteGrid::build(std::span<const ShapeView> shapes, const Box& box) {
  if (!(box.min.x <= box.max.x) || !is_finite(box.min) || !is_finite(box.max)) return std::nullopt;
  double width = std::fmax(box.max.x - box.min.x, 1);
  double height = std::fmax(box.max.y - box.min.y, 1);
  double cell_size = std::fmax(std::sqrt(width * height / usual_cells), smallest_cell);
  auto cells_along = [&](double side) { return std::ceil(side / cell_size) + 2; };
  while (cells_along(width) * cells_along(height) > most_cells) cell_size *= 2;

  RouteGrid grid(box, cell_size, to_count<std::uint32_t>(cells_along(width)),
                 to_count<std::uint32_t>(cells_along(height)));
  std::vector<std::vector<Crossing>> crossings(grid.rows_);
  for (const ShapeView& shape : shapes) grid.mark(shape, crossings);
  grid.measure_clearance();
  grid.number_components();
  return grid;
}

RouteGrid::RouteGrid(const Box& box, double cell_size, std::uint32_t columns, std::uint32_t rows)
    : origin_(box.min - Point{cell_size, cell_size}),
      cell_size_(cell_size),
      columns_(columns),
      rows_(rows),
      clearance_(std::size_t{columns} * rows),
      components_(clearance_.size()) {}

void RouteGrid::mark(const ShapeView& shape, std::vector<std::vector<Crossing>>& crossings) {
  std::int64_t first = rows_;
  std::int64_t last = 0;
  for (const Ring& ring : shape.rings) {
    if (ring.size() < 3) continue;
    Point from = ring.back();
    for (Point to : ring) {
      double low = std::fmin(from.y, to.y);
      double high = std::fmax(from.y, to.y);
      if (high > low) {
        auto row_at = [&](double y) { return whole(std::ceil((y - origin_.y) / cell_size_ - 0.5)); };
        std::int64_t begin = std::max<std::int64_t>(row_at(low), 0);
        std::int64_t end = std::min<std::int64_t>(row_at(high), rows_);
        for (std::int64_t row = begin; row < end; ++row) {
          double y = origin_.y + (static_cast<double>(row) + 0.5) * cell_size_;
          if ((from.y <= y) == (to.y <= y)) continue;
          double x = (y - from.y) / (to.y - from.y) * (to.x - from.x) + from.x;
          crossings[static_cast<std::size_t>(row)].emplace_back(x, to.y > from.y ? 1 : -1);
        }
        first = std::min(first, begin);
        last = std::max(last, end);
      }
      from = to;
    }
  }
  for (std::int64_t row = first; row < last; ++row) {
    std::vector<Crossing>& found = crossings[static_cast<std::size_t>(row)];
    sort_crossings(found);
    int winding = 0;
    for (std::size_t i = 0; i + 1 < found.size(); ++i) {
      winding += found[i].second;
      bool inside = shape.rule == FillRule::EvenOdd ? winding % 2 != 0 : winding != 0;
      if (inside) mark_span(static_cast<std::uint32_t>(row), found[i].first, found[i + 1].first);
    }
    found.clear();
  }
}

void RouteGrid::mark_span(std::uint32_t row, double from, double to) {
  std::int64_t last = whole(std::floor((to - origin_.x) / cell_size_ - 0.5));
  if (last < 0) return;
  std::int64_t first = std::max<std::int64_t>(whole(std::ceil((from - origin_.x) / cell_size_ - 0.5)), 0);
  last = std::min<std::int64_t>(last, columns_ - 1);
  if (first > last) return;
  auto start = clearance_.begin() + static_cast<std::ptrdiff_t>(row) * columns_;
  std::fill(start + first, start + last + 1, std::uint8_t{3});
}

void RouteGrid::measure_clearance() {
  // What lies beyond the grid counts as outside, so a cell on its border is at the edge.
  auto measure = [this](std::size_t cell, bool border, std::ptrdiff_t row_before, std::ptrdiff_t beside) {
    std::uint8_t& value = clearance_[cell];
    if (value == 0) return;
    if (border) {
      value = 1;
      return;
    }
    const std::uint8_t* here = &value;
    std::uint8_t smallest =
        std::min({here[row_before - 1], here[row_before], here[row_before + 1], here[beside]});
    value = std::min<std::uint8_t>(value, static_cast<std::uint8_t>(1 + smallest));
  };
  auto columns = static_cast<std::ptrdiff_t>(columns_);
  for (std::uint32_t row = 0; row < rows_; ++row) {
    for (std::uint32_t column = 0; column < columns_; ++column) {
      bool border = row == 0 || column == 0 || column + 1 == columns_;
      measure(std::size_t{row} * columns_ + column, border, -columns, -1);
    }
  }
  for (std::uint32_t row = rows_; row-- > 0;) {
    for (std::uint32_t column = columns_; column-- > 0;) {
      bool border = row + 1 == rows_ || column == 0 || column + 1 == columns_;
      measure(std::size_t{row} * columns_ + column, border, columns, 1);
    }
  }
}

void RouteGrid::number_components() {
  std::uint32_t count = 0;
  std::vector<Cell> open;
  auto is_new = [this](std::size_t cell) { return clearance_[cell] != 0 && components_[cell] == 0; };

  // The first cell of every run of new cells beside a span of the next row.
  auto push_runs = [&](std::size_t row, std::size_t first, std::size_t last) {
    bool in_run = false;
    for (std::size_t cell = row * columns_ + first; cell <= row * columns_ + last; ++cell) {
      bool found = is_new(cell);
      if (found && !in_run) open.push_back(static_cast<Cell>(cell));
      in_run = found;
    }
  };

  for (std::size_t start = 0; start < size(); ++start) {
    if (!is_new(start)) continue;
    ++count;
    open.push_back(static_cast<Cell>(start));
    while (!open.empty()) {
      std::size_t cell = open.back();
      open.pop_back();
      if (components_[cell] != 0) continue;
      std::size_t row = cell / columns_;
      std::size_t first = cell % columns_;
      std::size_t last = first;
      while (first > 0 && clearance_[row * columns_ + first - 1] != 0) --first;
      while (last + 1 < columns_ && clearance_[row * columns_ + last + 1] != 0) ++last;
      auto span = components_.begin() + static_cast<std::ptrdiff_t>(row * columns_);
      std::fill(span + static_cast<std::ptrdiff_t>(first), span + static_cast<std::ptrdiff_t>(last) + 1,
                count);
      if (row > 0) push_runs(row - 1, first, last);
      if (row + 1 < rows_) push_runs(row + 1, first, last);
    }
  }
}

std::optional<RouteGrid::Cell> RouteGrid::cell_at(Point point) const {
  double column = std::floor((point.x - origin_.x) / cell_size_);
  double row = std::floor((point.y - origin_.y) / cell_size_);
  if (!(column >= 0 && row >= 0 && column < columns_ && row < rows_)) return std::nullopt;
  return static_cast<Cell>(row) * columns_ + static_cast<Cell>(column);
}

bool RouteGrid::is_inside(Point point) const {
  std::optional<Cell> cell = cell_at(point);
  return cell && clearance_[*cell] != 0;
}

std::optional<RouteGrid::Cell> RouteGrid::free_cell(Point point, double radius,
                                                    std::optional<std::uint32_t> component) const {
  double reach = std::fmax(3 * cell_size_, radius + cell_size_);
  auto window = std::min<std::int64_t>(whole(std::ceil(reach / cell_size_)), 16);
  std::int64_t row = to_count<std::int32_t>(std::floor((point.y - origin_.y) / cell_size_));
  std::int64_t column = to_count<std::int32_t>(std::floor((point.x - origin_.x) / cell_size_));
  std::int64_t last_row = std::min<std::int64_t>(row + window, std::int64_t{rows_} - 1);
  std::int64_t last_column = std::min<std::int64_t>(column + window, std::int64_t{columns_} - 1);

  std::optional<Cell> best;
  double best_distance = 0;
  for (std::int64_t r = std::max<std::int64_t>(row - window, 0); r <= last_row; ++r) {
    for (std::int64_t c = std::max<std::int64_t>(column - window, 0); c <= last_column; ++c) {
      Cell cell = static_cast<Cell>(r * columns_ + c);
      if (clearance_[cell] == 0 || (component && components_[cell] != *component)) continue;
      double away = distance(point, center(cell));
      if (away > reach || (best && !(away < best_distance))) continue;
      best = cell;
      best_distance = away;
    }
  }
  return best;
}

std::optional<RouteGrid::Join> RouteGrid::join(std::uint32_t from, std::uint32_t to, double slack) {
  for (const KnownJoin& known : joins_) {
    if (known.from == from && known.to == to && known.slack == slack) return known.join;
  }
  joins_.push_back({from, to, slack, find_join(from, to, slack)});
  return joins_.back().join;
}

std::optional<RouteGrid::Join> RouteGrid::find_join(std::uint32_t from, std::uint32_t to,
                                                    double slack) const {
  double reach = slack + cell_size_;
  std::int64_t window = to_count<std::int32_t>(std::ceil(reach / cell_size_));
  std::optional<Join> best;
  double best_distance = 0;
  for (std::size_t cell = 0; cell < size(); ++cell) {
    if (components_[cell] != from || clearance_[cell] != 1) continue;
    std::int64_t row = static_cast<std::int64_t>(cell / columns_);
    std::int64_t column = static_cast<std::int64_t>(cell % columns_);
    std::int64_t last_row = std::min<std::int64_t>(row + window, std::int64_t{rows_} - 1);
    std::int64_t last_column = std::min<std::int64_t>(column + window, std::int64_t{columns_} - 1);
    for (std::int64_t r = std::max<std::int64_t>(row - window, 0); r <= last_row; ++r) {
      for (std::int64_t c = std::max<std::int64_t>(column - window, 0); c <= last_column; ++c) {
        Cell other = static_cast<Cell>(r * columns_ + c);
        if (components_[other] != to) continue;
        double gap = distance(center(static_cast<Cell>(cell)), center(other));
        if (gap > reach || (best && !(gap < best_distance))) continue;
        best = Join{static_cast<Cell>(cell), other};
        best_distance = gap;
      }
    }
  }
  return best;
}

}  // namespace purnel

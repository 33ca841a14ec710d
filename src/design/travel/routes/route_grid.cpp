/*
 * Rasterises shapes into square cells and answers questions about the result. build_route_grid
 * runs the steps in a fixed order: mark fills clearance_ with 0 and 1, find_stretches collects the
 * runs of ones in each row, number_components joins the runs into parts, and measure_clearance
 * raises the marks to at most 3. The queries read these tables afterwards, and join also keeps its
 * answers in known_, even though the grid is const.
 */
#include "design/travel/routes/route_grid.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/budget.h"
#include "base/disjoint_sets.h"
#include "base/numbers.h"
#include "geom/box.h"
#include "geom/winding.h"

namespace purnel {

namespace {

using Crossing = std::pair<double, int>;

constexpr double usual_cells = 400'000;
constexpr double most_cells = 4'000'000;
constexpr double smallest_cell = 2.5;
constexpr double steps_per_cell = 0.25;

std::int64_t whole(double value) {
  return to_count<std::int64_t>(value);
}

/// With one on each side for the frame.
double cells_along(double side, double cell_size) {
  return std::ceil(side / cell_size) + 2;
}

/// Lists are short as a rule, and equal places must keep their order.
void sort_crossings(std::vector<Crossing>& crossings) {
  auto less = [](const Crossing& a, const Crossing& b) { return total_less(a.first, b.first); };
  // The insertion sort below swaps only when the later crossing is strictly less, so it is as
  // stable as std::stable_sort. Its time is quadratic, hence the limit of 32.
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

/// `out[i] = a[i] & b[i] & c[i]`, eight cells at a time.
void mark_common(const std::uint8_t* a, const std::uint8_t* b, const std::uint8_t* c, std::uint8_t* out,
                 std::size_t count) {
  // memcpy reads a word from any address, aligned or not, which matters because callers pass
  // pointers shifted by one cell.
  auto load = [](const std::uint8_t* from) {
    std::uint64_t word;
    std::memcpy(&word, from, sizeof word);
    return word;
  };
  std::size_t i = 0;
  for (; i + 8 <= count; i += 8) {
    std::uint64_t common = load(a + i) & load(b + i) & load(c + i);
    std::memcpy(out + i, &common, sizeof common);
  }
  // The cells that don't fill a word: with a count of 20, the words cover 0 to 15 and this covers
  // 16 to 19.
  for (; i < count; ++i) out[i] = a[i] & b[i] & c[i];
}

/// Marks in `inner` the cells whose eight neighbours are all marked. Marks are 0 or 1. What lies beyond the
/// grid isn't marked.
void shrink(const std::vector<std::uint8_t>& marks, std::size_t columns, std::size_t rows,
            std::vector<std::uint8_t>& inner) {
  // The 3 by 3 test is done in two passes: first each column of three, then three such columns
  // side by side. The outermost rows and columns of inner aren't written, so it must come in
  // zeroed.
  std::vector<std::uint8_t> upright(columns);
  for (std::size_t row = 1; row + 1 < rows; ++row) {
    const std::uint8_t* here = marks.data() + row * columns;
    mark_common(here - columns, here, here + columns, upright.data(), columns);
    mark_common(upright.data(), upright.data() + 1, upright.data() + 2, inner.data() + row * columns + 1,
                columns - 2);
  }
}

}  // namespace

double RouteGrid::cell_size_for(const Box& box) {
  Point size = box_size(box);
  // The area alone doesn't bound the count, since a flat box has none and the frame adds two cells
  // to each side. For 10,000,000 by 0, a size of 2.5 gives 4,000,002 times 2 cells and 5 still
  // gives 4,000,004, so the doubling ends at 10.
  double cell_size = std::fmax(std::sqrt(size.x * size.y / usual_cells), smallest_cell);
  while (cells_along(size.x, cell_size) * cells_along(size.y, cell_size) > most_cells) cell_size *= 2;
  return cell_size;
}

std::optional<RouteGrid> build_route_grid(std::span<const ShapeView> shapes, const Box& box) {
  if (!(box.min.x <= box.max.x) || !is_finite(box.min) || !is_finite(box.max)) return std::nullopt;
  Point size = box_size(box);
  double cell_size = RouteGrid::cell_size_for(box);
  spend(cells_along(size.x, cell_size) * cells_along(size.y, cell_size) * steps_per_cell);
  RouteGrid grid(box, cell_size, to_count<std::uint32_t>(cells_along(size.x, cell_size)),
                 to_count<std::uint32_t>(cells_along(size.y, cell_size)));
  // One set of lists serves all shapes: mark leaves each list empty but keeps its memory.
  std::vector<std::vector<Crossing>> crossings(grid.rows_);
  for (const ShapeView& shape : shapes) grid.mark(shape, crossings);
  // The stretches must be found while the marks are still 0 and 1, because the search looks for
  // exactly 1. Measuring the clearance first would break them up at each 2 and 3.
  grid.find_stretches();
  grid.number_components();
  grid.measure_clearance();
  return grid;
}

// The origin lies one cell before the corner of the box, so the box begins at row 1 and column 1
// and the frame takes row and column 0. All cells start as 0, outside.
RouteGrid::RouteGrid(const Box& box, double cell_size, std::uint32_t columns, std::uint32_t rows)
    : origin_(box.min - Point{cell_size, cell_size}),
      cell_size_(cell_size),
      columns_(columns),
      rows_(rows),
      clearance_(std::size_t{columns} * rows) {}

// Each edge leaves a crossing in the rows whose centre line it passes, and the spans between
// crossings are marked where the winding counts as inside. Marks are only ever set, so several
// shapes add up to their union.
void RouteGrid::mark(const ShapeView& shape, std::vector<std::vector<Crossing>>& crossings) {
  std::int64_t first = rows_;
  std::int64_t last = 0;
  std::size_t steps = 0;
  for (const Ring& ring : shape.rings) {
    if (ring.size() < 3) continue;
    steps += ring.size();
    // Starting from the last point adds the edge that closes the ring.
    Point from = ring.back();
    for (Point to : ring) {
      double low = std::fmin(from.y, to.y);
      double high = std::fmax(from.y, to.y);
      // A level edge crosses no centre line, and skipping it keeps the division below from being
      // by zero.
      if (high > low) {
        // Rows follow from the height of a corner alone, so that both of its edges agree on them.
        auto row_at = [&](double y) { return whole(std::ceil((y - origin_.y) / cell_size_ - 0.5)); };
        // The range is half open, so a corner exactly on a centre line isn't counted twice by
        // edges that go on in the same direction. With cells of 10 and the origin at 0, an edge
        // from 12 to 35 takes rows 1 and 2, with centres at 15 and 25; one that goes on from 35
        // begins at row 3.
        std::int64_t begin = std::max<std::int64_t>(row_at(low), 0);
        std::int64_t end = std::min<std::int64_t>(row_at(high), rows_);
        for (std::int64_t row = begin; row < end; ++row) {
          double y = origin_.y + (static_cast<double>(row) + 0.5) * cell_size_;
          double part = std::clamp((y - from.y) / (to.y - from.y), 0.0, 1.0);
          double x = part * (to.x - from.x) + from.x;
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
    steps += 2 * found.size();
    sort_crossings(found);
    int winding = 0;
    // The sum after crossing i holds up to the next one. Crossings of +1, +1, -1, -1 give 1, 2, 1,
    // so all three spans are filled under NonZero. Nothing follows the last crossing, where closed
    // rings are back at 0.
    for (std::size_t i = 0; i + 1 < found.size(); ++i) {
      winding += found[i].second;
      if (purnel::is_inside(winding, shape.rule))
        mark_span(static_cast<std::uint32_t>(row), found[i].first, found[i + 1].first);
    }
    found.clear();
  }
  spend(static_cast<double>(steps));
}

// Marks the cells whose centres lie between the two places. With cells of 10 and the origin at 0,
// 12 to 38 gives columns 1 to 3, while 16 to 24 holds no centre: first is 2, last is 1, and
// nothing is marked.
void RouteGrid::mark_span(std::uint32_t row, double from, double to) {
  std::int64_t last = whole(std::floor((to - origin_.x) / cell_size_ - 0.5));
  if (last < 0) return;
  std::int64_t first = std::max<std::int64_t>(whole(std::ceil((from - origin_.x) / cell_size_ - 0.5)), 0);
  last = std::min<std::int64_t>(last, columns_ - 1);
  if (first > last) return;
  auto start = clearance_.begin() + static_cast<std::ptrdiff_t>(row) * columns_;
  std::fill(start + first, start + last + 1, std::uint8_t{1});
}

// Adds up the marks, the marks shrunk once and the marks shrunk twice. In a block of 5 by 5 cells
// the outer ring gets 1, the next ring 2 and the middle cell 3.
void RouteGrid::measure_clearance() {
  std::vector<std::uint8_t> second(size());
  std::vector<std::uint8_t> third(size());
  shrink(clearance_, columns_, rows_, second);
  shrink(second, columns_, rows_, third);
  for (std::size_t i = 0; i < size(); ++i) {
    clearance_[i] = static_cast<std::uint8_t>(clearance_[i] + second[i] + third[i]);
  }
}

// The stretches of row r run from row_stretches_[r] up to row_stretches_[r + 1], which are equal
// for an empty row; the extra entry at the end serves the last row. Cells 0 1 1 0 1 give the
// stretches 1 to 2 and 4 to 4. Their component stays 0 until number_components sets it.
void RouteGrid::find_stretches() {
  row_stretches_.reserve(std::size_t{rows_} + 1);
  for (std::size_t row = 0; row < rows_; ++row) {
    row_stretches_.push_back(static_cast<std::uint32_t>(stretches_.size()));
    const std::uint8_t* cells = clearance_.data() + row * columns_;
    const std::uint8_t* end = cells + columns_;
    for (const std::uint8_t* cell = std::find(cells, end, 1); cell != end;) {
      const std::uint8_t* after = std::find(cell, end, 0);
      stretches_.push_back(
          {static_cast<std::uint32_t>(cell - cells), static_cast<std::uint32_t>(after - cells) - 1, 0});
      cell = std::find(after, end, 1);
    }
  }
  row_stretches_.push_back(static_cast<std::uint32_t>(stretches_.size()));
}

/// Stretches of neighbouring rows that have a column in common belong together.
void RouteGrid::number_components() {
  DisjointSets parts(stretches_.size());
  for (std::size_t row = 1; row < rows_; ++row) {
    // This only moves forward: a stretch that ends left of the current one also ends left of those
    // after it.
    std::uint32_t above = row_stretches_[row - 1];
    for (std::uint32_t here = row_stretches_[row]; here < row_stretches_[row + 1]; ++here) {
      while (above < row_stretches_[row] && stretches_[above].last < stretches_[here].first) ++above;
      // A separate index leaves above in place, because a long stretch in the row above may also
      // touch the next one here.
      for (std::uint32_t other = above;
           other < row_stretches_[row] && stretches_[other].first <= stretches_[here].last; ++other) {
        parts.unite(other, here);
      }
    }
  }
  // The first stretch of a part leads it, so parts are numbered in the order in which they begin.
  for (std::uint32_t row = 0; row < rows_; ++row) {
    for (std::uint32_t i = row_stretches_[row]; i < row_stretches_[row + 1]; ++i) {
      Stretch& stretch = stretches_[i];
      std::size_t first = parts.first_of(i);
      if (first == i) extents_.push_back({row, row, stretch.first, stretch.last});
      stretch.component =
          first == i ? static_cast<std::uint32_t>(extents_.size()) : stretches_[first].component;
      // Parts count from 1 but extents from 0. Rows come in ascending order, so the last one seen
      // is the last row of the part.
      Extent& extent = extents_[stretch.component - 1];
      extent.last_row = row;
      extent.first_column = std::min<std::int64_t>(extent.first_column, stretch.first);
      extent.last_column = std::max<std::int64_t>(extent.last_column, stretch.last);
    }
  }
}

// Finds the first stretch of the row that ends at or after the column. It doesn't check that the
// stretch begins by then, so the cell must be inside; in a row without stretches there would be
// nothing to read.
std::uint32_t RouteGrid::component(Cell cell) const {
  std::size_t row = cell / columns_;
  std::uint32_t column = cell % columns_;
  auto begin = stretches_.begin() + row_stretches_[row];
  auto end = stretches_.begin() + row_stretches_[row + 1];
  return std::partition_point(begin, end, [column](const Stretch& s) { return s.last < column; })->component;
}

bool RouteGrid::is_inside(Point point) const {
  std::optional<Cell> cell = cell_at(point);
  return cell && clearance_[*cell] != 0;
}

std::optional<RouteGrid::Cell> RouteGrid::free_cell(Point point, double radius,
                                                    std::optional<std::uint32_t> component) const {
  double reach = std::fmax(3 * cell_size_, radius + cell_size_);
  // With cells of 2.5, a radius of 30 gives a reach of 32.5 and a window of 13 cells; a radius of
  // 100 would need 41 and is held to 16.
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
      // The clearance comes first because component may only be asked about inside cells.
      if (clearance_[cell] == 0 || (component && this->component(cell) != *component)) continue;
      double away = distance(point, center(cell));
      // On a tie the earlier cell stays, so the lowest row wins and then the lowest column.
      if (away > reach || (best && !(away < best_distance))) continue;
      best = cell;
      best_distance = away;
    }
  }
  return best;
}

std::optional<GridJoin> RouteGrid::join(std::uint32_t from, std::uint32_t to, double slack) const {
  // An area can have thousands of parts, and most of them lie far apart.
  const Extent& a = extents_[from - 1];
  const Extent& b = extents_[to - 1];
  std::int64_t window = cells_within(slack);
  if (a.first_row > b.last_row + window || b.first_row > a.last_row + window ||
      a.first_column > b.last_column + window || b.first_column > a.last_column + window) {
    return std::nullopt;
  }
  // The answer is kept under both parts in this order and the slack, and a failed search is kept
  // too.
  return known_->joins.get({from, to, slack}, [&] { return find_join(from, to, slack); });
}

/// How many rows or columns two cells can lie apart and still be joined.
std::int64_t RouteGrid::cells_within(double slack) const {
  return to_count<std::int32_t>(std::ceil((slack + cell_size_) / cell_size_));
}

std::optional<GridJoin> RouteGrid::find_join(std::uint32_t from, std::uint32_t to, double slack) const {
  double reach = slack + cell_size_;
  std::int64_t window = cells_within(slack);
  std::optional<GridJoin> best;
  double best_distance = 0;
  auto try_pair = [&](std::uint32_t row, std::uint32_t column, std::uint32_t other_row, std::uint32_t other) {
    double gap = distance(center(column, row), center(other, other_row));
    if (gap > reach || (best && !(gap < best_distance))) return;
    best = GridJoin{row * columns_ + column, other_row * columns_ + other};
    best_distance = gap;
  };
  const Extent& a = extents_[from - 1];
  const Extent& b = extents_[to - 1];
  auto end = static_cast<std::uint32_t>(std::min(a.last_row, b.last_row + window) + 1);
  // The window is a signed 64-bit number, so subtracting it may go below 0 before the larger value
  // is taken.
  for (auto row = static_cast<std::uint32_t>(std::max(a.first_row, b.first_row - window)); row < end; ++row) {
    auto first_row = static_cast<std::uint32_t>(std::max<std::int64_t>(row - window, b.first_row));
    auto last_row = static_cast<std::uint32_t>(std::min<std::int64_t>(row + window, b.last_row));
    for (const Stretch& stretch : stretches_of(row)) {
      if (stretch.component != from) continue;
      for (std::uint32_t column = stretch.first; column <= stretch.last; ++column) {
        // The nearest cell is at the edge: one with all eight neighbours inside has a neighbour in
        // its own part that lies nearer to the other.
        if (clearance_[std::size_t{row} * columns_ + column] != 1) continue;
        // Of a stretch of the other part only the cell nearest to this column can be the nearest.
        for (std::uint32_t other_row = first_row; other_row <= last_row; ++other_row) {
          for (const Stretch& other : stretches_of(other_row)) {
            if (other.component == to) {
              // For column 12 and a stretch from 3 to 8 this tries 8; a stretch that spans column
              // 12 is tried at 12 itself.
              try_pair(row, column, other_row, std::clamp(column, other.first, other.last));
            }
          }
        }
      }
    }
  }
  return best;
}

std::span<const RouteGrid::Stretch> RouteGrid::stretches_of(std::uint32_t row) const {
  return {stretches_.begin() + row_stretches_[row], stretches_.begin() + row_stretches_[row + 1]};
}

}  // namespace purnel

#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <tuple>
#include <vector>

#include "base/memo.h"
#include "base/recent_cache.h"
#include "geom/point.h"

namespace purnel {

/// Somebody else's rings with the rule that they are read under.
struct ShapeView {
  std::span<const Ring> rings;
  FillRule rule = FillRule::NonZero;
};

/// The two cells between which thread hops from one part of a grid's area to another.
struct GridJoin {
  std::uint32_t from;
  std::uint32_t to;
};

/// Where travel may run unseen, as a raster of square cells.
///
/// A cell is inside when its centre lies in one of the shapes. Inside cells know how far they are from
/// the edge (`clearance`, 1 to 3) and which connected part of the area they belong to. A frame of one
/// cell lies around the box. The cells grow with the box: there are never more than 4 million.
class RouteGrid {
 public:
  using Cell = std::uint32_t;

  /// The size of the cells that a grid over this box has.
  static double cell_size_for(const Box& box);

  std::uint32_t columns() const { return columns_; }
  std::uint32_t rows() const { return rows_; }
  double cell_size() const { return cell_size_; }
  std::size_t size() const { return clearance_.size(); }

  /// 0 outside, then 1 at the edge, 2, and 3 for all that lies deeper.
  int clearance(Cell cell) const { return clearance_[cell]; }

  /// Of an inside cell. Parts count from 1; cells that only touch at a corner aren't connected.
  std::uint32_t component(Cell cell) const;

  Point center(Cell cell) const { return center(cell % columns_, cell / columns_); }
  Point center(std::uint32_t column, std::uint32_t row) const {
    return {origin_.x + (column + 0.5) * cell_size_, origin_.y + (row + 0.5) * cell_size_};
  }

  /// The cell that holds a point; none beyond the grid.
  std::optional<Cell> cell_at(Point point) const {
    double column = (point.x - origin_.x) / cell_size_;
    double row = (point.y - origin_.y) / cell_size_;
    if (!(column >= 0 && row >= 0 && column < columns_ && row < rows_)) return std::nullopt;
    return static_cast<Cell>(row) * columns_ + static_cast<Cell>(column);
  }
  bool is_inside(Point point) const;

  /// The inside cell whose centre lies nearest to a point: at most 3 cells away, or `radius` and one
  /// cell, but never more than 16. With a component, only of that one.
  std::optional<Cell> free_cell(Point point, double radius,
                                std::optional<std::uint32_t> component = std::nullopt) const;

  /// The nearest pair of cells of two parts, if they lie within `slack` and a cell of each other.
  std::optional<GridJoin> join(std::uint32_t from, std::uint32_t to, double slack) const;

  /// The routes that were searched, by their two ends, the slack and the allowed length. An object that is
  /// joined again from elsewhere asks for most of its routes again.
  using KnownRoutes = Memo<std::array<double, 6>, std::optional<Polyline>>;
  KnownRoutes& known_routes() const { return known_->routes; }

  /// The cells within reach of the latest few starts, by their x, y and cell and the allowed length.
  using KnownReach =
      RecentCache<std::tuple<double, double, Cell, double>, std::shared_ptr<const std::vector<bool>>>;
  KnownReach& known_reach() const { return known_->reach; }

 private:
  friend std::optional<RouteGrid> build_route_grid(std::span<const ShapeView> shapes, const Box& box);

  RouteGrid(const Box& box, double cell_size, std::uint32_t columns, std::uint32_t rows);
  void mark(const ShapeView& shape, std::vector<std::vector<std::pair<double, int>>>& crossings);
  void mark_span(std::uint32_t row, double from, double to);
  void measure_clearance();
  void find_stretches();
  void number_components();
  std::int64_t cells_within(double slack) const;
  std::optional<GridJoin> find_join(std::uint32_t from, std::uint32_t to, double slack) const;

  /// Inside cells side by side in one row, and the part of the area that they belong to.
  struct Stretch {
    std::uint32_t first;
    std::uint32_t last;
    std::uint32_t component;
  };
  std::span<const Stretch> stretches_of(std::uint32_t row) const;

  /// The rows and columns that a part of the area lies in.
  struct Extent {
    std::int64_t first_row;
    std::int64_t last_row;
    std::int64_t first_column;
    std::int64_t last_column;
  };

  struct Known {
    Memo<std::tuple<std::uint32_t, std::uint32_t, double>, std::optional<GridJoin>> joins;
    KnownRoutes routes;
    KnownReach reach{4};
  };

  Point origin_;
  double cell_size_;
  std::uint32_t columns_;
  std::uint32_t rows_;
  std::vector<std::uint8_t> clearance_;
  std::vector<Stretch> stretches_;            // row by row
  std::vector<std::uint32_t> row_stretches_;  // where each row's begin, and the end of the last
  std::vector<Extent> extents_;               // of the parts, the first one at 0
  std::unique_ptr<Known> known_ = std::make_unique<Known>();
};

/// None for an empty box.
std::optional<RouteGrid> build_route_grid(std::span<const ShapeView> shapes, const Box& box);

}  // namespace purnel

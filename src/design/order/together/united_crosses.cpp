#include "design/order/together/united_crosses.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <ranges>

#include "base/budget.h"
#include "base/numbers.h"
#include "design/objects/object_bounds.h"
#include "design/order/together/alike_objects.h"
#include "design/stitch_lengths.h"
#include "document/attributes/id_words.h"
#include "document/reading/inheritance.h"
#include "geom/box.h"
#include "stitch/pattern_limits.h"

namespace purnel {

namespace {

bool is_cross_stitch(const DesignObject& object) {
  return object.params.kind == StitchKind::Cross && object.outline.is_area() && !object.edited;
}

/// Drawing programs give every square an id. A name is given by somebody who wants to find the object again.
bool has_name(const DesignObject& object) {
  return object.source.around && !id_name_words(object.source.around->typed_name).empty();
}

bool may_be_united(const DesignObject& object) {
  return is_cross_stitch(object) && !object.is_text && !object.params.start && !object.params.end &&
         !has_name(object);
}

/// Whether a pattern in this box is surely small enough to be sewn.
bool is_within_limits(const Box& box, double cell) {
  const Point cells = box_size(box) / cell + Point{2, 2};
  return cells.x * cells.y <= most_cross_cells.number;
}

/// Whose each cell in a box is: the first object's that has it.
class CellOwners {
 public:
  CellOwners(const Box& box, double size)
      : left_(to_count<int>(std::floor(box.min.x / size))),
        top_(to_count<int>(std::floor(box.min.y / size))) {
    columns_ = to_count<std::size_t>(std::ceil(box.max.x / size) - left_);
    const std::size_t cells = columns_ * to_count<std::size_t>(std::ceil(box.max.y / size) - top_);
    spend(static_cast<double>(cells) / 4);
    owners_.resize(cells, nobody);
  }

  void add(const CellRun& run, std::size_t object) {
    std::size_t place = static_cast<std::size_t>(run.row - top_) * columns_;
    place += static_cast<std::size_t>(run.left - left_);
    for (int column = run.left; column < run.right; ++column, ++place) {
      std::uint32_t& owner = owners_.at(place);
      if (owner == nobody) owner = static_cast<std::uint32_t>(object);
    }
  }

  std::vector<OwnCells> cells() const {
    std::vector<OwnCells> cells;
    int row = top_;
    for (std::size_t first = 0; first < owners_.size(); first += columns_, ++row) {
      std::uint32_t before = nobody;
      for (std::size_t x = 0; x < columns_; ++x) {
        const std::uint32_t owner = owners_[first + x];
        const int column = left_ + static_cast<int>(x);
        if (owner != nobody && owner != before) cells.push_back({{row, column, column}, owner});
        if (owner != nobody) ++cells.back().cells.right;
        before = owner;
      }
    }
    return cells;
  }

 private:
  static constexpr std::uint32_t nobody = 0xffffffff;
  int left_, top_;
  std::size_t columns_ = 0;
  std::vector<std::uint32_t> owners_;  // row by row
};

}  // namespace

std::optional<CrossCells> cross_cells(const DesignObject& object) {
  if (!is_cross_stitch(object)) return std::nullopt;
  const double size = cross_cell(object.params);
  std::optional<std::vector<CellRun>> runs =
      cells_with_crosses(object.outline.rings, object.outline.fill_rule, size);
  if (!runs) return std::nullopt;
  return CrossCells{size, *std::move(runs)};
}

bool lie_on_each_other(const CrossCells& a, const CrossCells& b) {
  if (a.runs.size() > b.runs.size()) return lie_on_each_other(b, a);
  const double scale = a.size / b.size;
  constexpr double hair = 1e-6;  // their sides may lie on one line
  return std::ranges::any_of(a.runs, [&b, scale](const CellRun& run) {
    const double left = run.left * scale + hair, right = run.right * scale - hair;
    for (double row = std::floor(run.row * scale + hair); row < (run.row + 1) * scale - hair; ++row) {
      auto next = std::ranges::partition_point(b.runs, [row, left](const CellRun& other) {
        return other.row < row || (other.row == row && other.right < left);
      });
      if (next != b.runs.end() && next->row == row && next->left < right) return true;
    }
    return false;
  });
}

std::vector<std::size_t> united_crosses_scan(const std::vector<DesignObject>& objects,
                                             std::span<const std::size_t> order, std::size_t start) {
  if (start >= order.size() || !may_be_united(objects.at(order[start]))) return {};
  Box box = empty_box;
  return alike_objects(objects, order, start, [&box](const DesignObject& object) {
    box = box_around(box, object_bounds(object));
    return may_be_united(object) && is_within_limits(box, cross_cell(object.params));
  });
}

UnitedCrosses united_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run) {
  UnitedCrosses united;
  Box box = empty_box;
  for (std::size_t index : run) box = box_around(box, box_around(objects.at(index).outline.rings));
  CellOwners owners(box, cross_cell(objects.at(run.front()).params));
  for (std::size_t index : run) {
    std::size_t& count = united.counts.emplace_back();
    const std::optional<CrossCells> cells = cross_cells(objects.at(index));
    if (!cells) continue;
    for (const CellRun& cell_run : cells->runs) {
      owners.add(cell_run, index);
      count += static_cast<std::size_t>(cell_run.right - cell_run.left);
    }
  }
  united.cells = owners.cells();
  return united;
}

DesignObject object_with_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run,
                                 const UnitedCrosses& united) {
  DesignObject object = merged_settings(objects, run);
  object.outline.fill_rule = FillRule::NonZero;
  object.outline.rings.clear();
  const double size = cross_cell(object.params);
  for (const auto& [row, left, right] : united.cells | std::views::transform(&OwnCells::cells)) {
    const double top = row * size, bottom = top + size;
    object.outline.rings.push_back(
        {{left * size, top}, {right * size, top}, {right * size, bottom}, {left * size, bottom}});
  }
  return object;
}

}  // namespace purnel

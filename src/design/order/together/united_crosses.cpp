#include "design/order/together/united_crosses.h"

#include <algorithm>
#include <cmath>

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

DesignObject united_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run) {
  DesignObject united = merged_settings(objects, run);
  united.outline.fill_rule = FillRule::NonZero;
  united.outline.rings.clear();
  for (std::size_t index : run) {
    const std::optional<CrossCells> cells = cross_cells(objects.at(index));
    if (!cells) continue;
    for (const auto& [row, left, right] : cells->runs) {
      const double size = cells->size, top = row * size, bottom = top + size;
      united.outline.rings.push_back(
          {{left * size, top}, {right * size, top}, {right * size, bottom}, {left * size, bottom}});
    }
  }
  return united;
}

}  // namespace purnel

#include "design/satin/column_cache.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <variant>

#include "base/budget.h"
#include "base/parallel.h"
#include "base/recent_cache.h"
#include "design/satin/column_ends.h"
#include "design/satin/cut_at_joins.h"
#include "design/satin/moved_shape.h"
#include "design/satin/pinched_rings.h"
#include "geom/winding.h"
#include "stitch/satin/rails/ring_groups.h"
#include "stitch/satin/turning/turning_column.h"

namespace purnel {

namespace {

/// Stands in keys for `turning_columns`, where others have a `ColumnMethod`. None has this number.
constexpr std::uint8_t turning_key = 255;

/// In the coordinates of the moved shape.
using ShapeAnswer = std::variant<std::vector<SatinColumn>, NoSatin>;

/// The columns of the shapes that only meet in pinches. None unless there are several, all of them satin.
std::optional<std::vector<Column>> columns_of_loops(const UnpinchedRings& loops, ColumnMethod method) {
  constexpr std::size_t most_pinches = 100;  // each loop costs as much as a shape
  if (loops.pinches.empty() || loops.pinches.size() > most_pinches) return std::nullopt;
  std::vector<Shape> shapes = group_rings_into_shapes(loops.rings);
  if (shapes.size() < 2) return std::nullopt;
  std::vector<Column> all;
  for (const Shape& shape : shapes) {
    ShapeColumns answer = shape_columns(shape, method);
    auto* columns = std::get_if<std::vector<Column>>(&answer);
    if (!columns) return std::nullopt;
    std::ranges::move(*columns, std::back_inserter(all));
  }
  return all;
}

std::vector<SatinColumn> with_ends(std::vector<Column> columns, const Shape& rings) {
  WindingIndex shape(rings, FillRule::EvenOdd);
  std::vector<ColumnEnds> ends =
      clip_column_part(columns, [&shape](Point point) { return shape.contains(point); });
  std::vector<SatinColumn> joined;
  for (std::size_t i = 0; i < columns.size(); ++i) joined.push_back({std::move(columns[i]), ends[i]});
  return joined;
}

ShapeAnswer work_out(const Shape& rings, ColumnMethod method) {
  UnpinchedRings loops = split_at_pinches(rings);
  if (std::optional<std::vector<Column>> columns = columns_of_loops(loops, method))
    return with_ends(cut_columns_at_joins(*std::move(columns), loops.pinches), rings);
  ShapeColumns whole = shape_columns(rings, method);
  if (const NoSatin* refusal = std::get_if<NoSatin>(&whole)) return *refusal;
  return with_ends(cut_columns_at_joins(std::get<std::vector<Column>>(std::move(whole)), {}), rings);
}

/// An answer with what it cost: the budget must not depend on who finds it in the cache. That a shape takes
/// too much work is kept as an answer too, or it would be found out anew for each copy.
template <class Answer>
struct Priced {
  std::variant<Answer, OverBudget> outcome;
  double steps = 0;

  const Answer& answer() const {
    if (const OverBudget* too_much = std::get_if<OverBudget>(&outcome)) throw *too_much;
    return std::get<Answer>(outcome);
  }
};

template <class Answer>
using PricedCache = RecentCache<std::uint64_t, std::shared_ptr<const Priced<Answer>>>;

template <class Answer, class WorkOut>
Priced<Answer> tried(const WorkOut& work_out) {
  Budget trial = Budget::trial();
  try {
    return {work_out(), trial.spent()};
  } catch (const OverBudget& too_much) {
    return {too_much, trial.spent()};
  }
}

template <class Answer, class WorkOut>
std::shared_ptr<const Priced<Answer>> paid_for(PricedCache<Answer>& cache, std::uint64_t key,
                                               const WorkOut& work_out) {
  auto priced =
      cache.get(key, [&] { return std::make_shared<const Priced<Answer>>(tried<Answer>(work_out)); });
  Budget::spend_once(key, priced->steps);
  return priced;
}

std::shared_ptr<const Priced<ShapeAnswer>> columns_cached(std::uint64_t key, const MovedShape& shape,
                                                          ColumnMethod method) {
  static PricedCache<ShapeAnswer> cache(2048);
  return paid_for<ShapeAnswer>(cache, key, [&] { return work_out(shape.rings, method); });
}

void add_moved_back(const ShapeAnswer& answer, const Shape& original, const MovedShape& moved,
                    std::vector<SatinPart>& parts) {
  if (const NoSatin* refusal = std::get_if<NoSatin>(&answer)) {
    parts.push_back(SatinFill{original, refusal->note, refusal->is_too_wide});
    return;
  }
  WayBack back(original, moved);
  for (SatinColumn part : std::get<std::vector<SatinColumn>>(answer)) {
    for (Polyline* rail : {&part.column.rail_a, &part.column.rail_b})
      for (Point& point : *rail) point = back(point);
    for (std::optional<Rung>* end : {&part.ends.start, &part.ends.end})
      if (*end) *end = Rung{(*end)->a + moved.origin, (*end)->b + moved.origin};
    parts.push_back(std::move(part));
  }
}

std::shared_ptr<const Priced<std::optional<Column>>> turning_column_cached(const MovedShape& shape) {
  static PricedCache<std::optional<Column>> cache(256);
  return paid_for<std::optional<Column>>(cache, point_set_key(shape, turning_key),
                                         [&] { return turning_column(shape.rings); });
}

}  // namespace

std::vector<std::vector<SatinPart>> parallel_columns(std::span<const std::vector<Shape>> lists,
                                                     ColumnMethod method) {
  struct AskedShape {
    std::size_t list;
    const Shape* original;
    MovedShape moved;
    std::size_t job;
  };
  struct ColumnJob {
    std::uint64_t key;
    std::size_t shape;
  };
  std::vector<AskedShape> shapes;
  std::vector<ColumnJob> jobs;
  std::unordered_map<std::uint64_t, std::size_t> job_of_key;
  for (std::size_t list = 0; list < lists.size(); ++list) {
    for (const Shape& shape : lists[list]) {
      std::optional<MovedShape> moved = move_to_origin(shape);
      if (!moved) continue;
      std::uint64_t key = point_set_key(*moved, static_cast<std::uint8_t>(method));
      auto [entry, is_new] = job_of_key.try_emplace(key, jobs.size());
      if (is_new) jobs.push_back({key, shapes.size()});
      shapes.push_back({list, &shape, *std::move(moved), entry->second});
    }
  }

  auto answers = parallel_map(jobs.size(), [&](std::size_t i) {
    return columns_cached(jobs[i].key, shapes[jobs[i].shape].moved, method);
  });
  std::vector<std::vector<SatinPart>> parts(lists.size());
  for (const AskedShape& shape : shapes)
    add_moved_back(answers[shape.job]->answer(), *shape.original, shape.moved, parts[shape.list]);
  return parts;
}

std::optional<std::vector<Column>> turning_columns(std::span<const Shape> regions) {
  std::vector<MovedShape> shapes;
  for (const Shape& rings : regions) {
    std::optional<MovedShape> moved = move_to_origin(rings);
    if (!moved) return std::nullopt;
    shapes.push_back(*std::move(moved));
  }
  // One region, then two, four and so on, and each round is paid for whole: little is done in vain when one
  // has no column, and the bill is the same with any number of threads.
  std::vector<Column> columns;
  while (columns.size() < shapes.size()) {
    std::size_t first = columns.size();
    auto turned = [&](std::size_t i) { return turning_column_cached(shapes[first + i]); };
    for (const auto& priced : parallel_map(std::min(first + 1, shapes.size() - first), turned)) {
      std::optional<Column> column = priced->answer();
      if (!column) return std::nullopt;
      for (Polyline* rail : {&column->rail_a, &column->rail_b})
        for (Point& point : *rail) point += shapes[columns.size()].origin;
      columns.push_back(*std::move(column));
    }
  }
  return columns;
}

}  // namespace purnel

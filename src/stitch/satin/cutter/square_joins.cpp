/*
 * Squares the ends of columns that meet another column's side. An end rung must lie on the other's
 * rail; the last rung that is still square is then pushed forward over the join, and the column is
 * rebuilt to finish there. Each change is tried in place among all the columns, because what
 * counts is how well the whole set covers the shape, and it is swapped back if too much is left
 * bare. Lengths are in tenths of a millimetre.
 */
#include "stitch/satin/cutter/square_joins.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "geom/angles.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/interior_grid.h"

namespace purnel {

namespace {

/// Whether the rail comes to a segment in nearly the segment's own direction, seen over 2 mm.
bool runs_straight_into(const Polyline& rail, std::size_t segment) {
  constexpr double run_up = 20, most_turn = 0.45;
  // Goes back to the first point at least 20 away in a straight line. A rail that starts nearer
  // than that gives false, as its direction can't be judged.
  for (std::size_t i = segment + 1; i-- > 0;) {
    Point before = rail[segment] - rail[i];
    if (length(before) >= run_up)
      return std::abs(turn_angle(unit(before), unit(rail[segment + 1] - rail[segment]))) < most_turn;
  }
  return false;
}

bool lies_on_straight_stretch(const Rung& end, const Polyline& rail) {
  auto is_near = [](Point a, Point b) { return distance(a, b) <= 0.5; };
  for (std::size_t i = 0; i + 1 < rail.size(); ++i) {
    bool is_same = (is_near(rail[i], end.a) && is_near(rail[i + 1], end.b)) ||
                   (is_near(rail[i], end.b) && is_near(rail[i + 1], end.a));
    if (is_same && runs_straight_into(rail, i)) return true;
  }
  return false;
}

bool is_join(const Rung& end, const Column& own, std::span<const Column> columns) {
  // The column itself is recognised by its address, so `own` has to be the element in the list and
  // not a copy of it.
  return distance(end.a, end.b) >= 1 && std::ranges::any_of(columns, [&](const Column& other) {
           return &other != &own && !other.closed &&
                  (lies_on_straight_stretch(end, other.rail_a) ||
                   lies_on_straight_stretch(end, other.rail_b));
         });
}

struct SquareRung {
  Rung rung;
  Point ahead;  // the column's direction there
};

/// None when the column is square up to its end, or its last square rung is over 4 mm from there.
std::optional<SquareRung> last_square_rung(const Column& column) {
  constexpr double most_lean = 0.3;  // a sine: 17°
  constexpr double farthest = 40;
  std::vector<Rung> rungs = sample_rungs(column, 3);
  if (rungs.size() < 6) return std::nullopt;
  // Starts one short of the end, as the direction needs a rung on both sides. With 10 rungs i
  // starts at 8, and if that one is square there is nothing to mend.
  for (std::size_t i = rungs.size() - 2; i > 0; --i) {
    Point ahead = unit(middle(rungs[i + 1]) - middle(rungs[i - 1]));
    if (!(std::abs(dot(unit(rungs[i].b - rungs[i].a), ahead)) < most_lean)) continue;
    if (i == rungs.size() - 2 || distance(middle(rungs[i]), middle(rungs.back())) > farthest)
      return std::nullopt;
    return SquareRung{rungs[i], ahead};
  }
  return std::nullopt;
}

bool is_inside(const ShapeProbe& shape, const Rung& rung) {
  return shape.contains(rung.a) && shape.contains(rung.b) &&
         std::ranges::all_of(quarter_points(rung), [&](Point point) { return shape.contains(point); });
}

/// The square rung moved on to the line of the column's end, and as far beyond as the shape allows.
std::optional<Rung> carried_past(const Rung& end, const SquareRung& square, const ShapeProbe& shape) {
  constexpr int most_overlap = 10;
  constexpr double most_end_lean = 0.7;  // a sine: 44°
  Point along_end = unit(end.b - end.a);
  double sine = cross(along_end, square.ahead);
  if (std::abs(dot(along_end, square.ahead)) > most_end_lean || std::abs(sine) < 1e-9) return std::nullopt;
  // How far ahead the middle of the square rung meets the line of the end. With along_end (0.8,
  // 0.6), ahead (0, 1), end.a (0, 10) and the middle at (4, 0), it is 10.4 / 0.8 = 13.
  double to_end = cross(along_end, end.a - middle(square.rung)) / sine;
  if (!(to_end > 0)) return std::nullopt;
  // The deepest overlap that fits wins, from 1 mm down to none.
  for (int overlap = most_overlap; overlap >= 0; --overlap) {
    Point way = (to_end + overlap) * square.ahead;
    Rung moved{square.rung.a + way, square.rung.b + way};
    if (is_inside(shape, moved)) return moved;
  }
  return std::nullopt;
}

/// The rail up to `last`, which lies `along` from its start, and then straight on to `end`.
Polyline truncate_rail(const Polyline& rail, double along, Point last, Point end) {
  constexpr double same_place = 1e-9;
  RailTable table = rail_table(rail);
  Polyline kept;
  for (std::size_t i = 0; i < rail.size() && table.lengths[i] < along - same_place; ++i)
    kept.push_back(rail[i]);
  // A rail point that already lies at `last` is not doubled, which would make an edge of no
  // length.
  if (kept.empty() || distance(kept.back(), last) > same_place) kept.push_back(last);
  kept.push_back(end);
  return kept;
}

Column ending_in(const Column& column, const Rung& square, const Rung& end) {
  SyncPair last{nearest_place(column.rail_a, square.a).along, nearest_place(column.rail_b, square.b).along};
  // Both rails go on by the same vector, so rungs across the added stretch stay parallel to the
  // square one.
  Column squared{truncate_rail(column.rail_a, last.along_a, square.a, end.a),
                 truncate_rail(column.rail_b, last.along_b, square.b, end.b)};
  // Syncs past the square rung go, and so do those less than 1 before it, so that places keep
  // rising along both rails up to the new last sync.
  for (SyncPair pair : column.syncs)
    if (pair.along_a < last.along_a - 1 && pair.along_b < last.along_b - 1) squared.syncs.push_back(pair);
  squared.syncs.push_back(last);
  return squared;
}

/// `own` is one of the columns.
std::optional<Column> with_square_end(const Column& own, bool at_start, std::span<const Column> columns,
                                      const ShapeProbe& shape) {
  if (own.closed || own.rail_a.size() < 2 || own.rail_b.size() < 2) return std::nullopt;
  // A start is handled as the end of the reversed column and turned back afterwards.
  Column column = at_start ? reverse_column(own) : own;
  Rung end{column.rail_a.back(), column.rail_b.back()};
  if (!is_join(end, own, columns)) return std::nullopt;
  std::optional<SquareRung> square = last_square_rung(column);
  if (!square) return std::nullopt;
  std::optional<Rung> new_end = carried_past(end, *square, shape);
  if (!new_end) return std::nullopt;
  column = ending_in(column, square->rung, *new_end);
  return at_start ? reverse_column(column) : column;
}

}  // namespace

std::optional<std::vector<Column>> square_join_ends(const Shape& rings, const ShapeProbe& shape,
                                                    std::vector<Column> columns) {
  std::optional<InteriorGrid> grid;
  std::size_t uncovered = 0;
  bool has_squared = false;
  for (Column& column : columns) {
    for (bool at_start : {false, true}) {
      std::optional<Column> other = with_square_end(column, at_start, columns, shape);
      if (!other || count_rungs_outside(shape, *other) > count_rungs_outside(shape, column)) continue;
      // The grid is built only once an end is ready to be tried, and the first count has to come
      // before the swap.
      if (!grid) uncovered = grid.emplace(rings).count_uncovered_cells_sewn(columns);

      std::swap(column, *other);
      std::size_t uncovered_now = grid->count_uncovered_cells_sewn(columns);
      // One more bare cell is let pass, and the count then becomes the new measure: after going
      // from 12 to 13, the next end may reach 14.
      if (uncovered_now <= uncovered + 1) {
        uncovered = uncovered_now;
        has_squared = true;
      } else {
        std::swap(column, *other);
      }
    }
  }
  if (!has_squared) return std::nullopt;
  return columns;
}

}  // namespace purnel

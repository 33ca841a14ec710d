#include "design/searches/piece_neighbours.h"

#include <array>

#include "geom/box.h"

namespace purnel {

namespace {

constexpr double beside = 8;
constexpr double most_cells_along = 500;

Box box_of(std::span<const std::vector<Segment>> pieces) {
  Box box = empty_box;
  for (const std::vector<Segment>& rows : pieces)
    for (const Segment& row : rows) box = box_around(box, box_around(std::array{row.from, row.to}));
  return box;
}

}  // namespace

PieceNeighbours::PieceNeighbours(std::span<const std::vector<Segment>> pieces)
    : cells_(box_of(pieces), beside, most_cells_along),
      in_cell_(cells_.count()),
      side_by_side_(pieces.size()) {
  for (std::size_t piece = 0; piece < pieces.size(); ++piece)
    for (const Segment& row : pieces[piece])
      cells_.along(row.from, row.to, [&](std::size_t cell) { in_cell_[cell] |= only_piece(piece); });

  // Where two pieces meet, rows of one of them end beside the other.
  for (std::size_t piece = 0; piece < pieces.size(); ++piece)
    for (const Segment& row : pieces[piece]) side_by_side_[piece] |= near(row.from) | near(row.to);
  for (std::size_t piece = 0; piece < pieces.size(); ++piece)
    for (PieceSet others = side_by_side_[piece]; others != 0; others &= others - 1)
      side_by_side_[lowest_piece(others)] |= only_piece(piece);
}

PieceSet PieceNeighbours::near(Point point) const {
  PieceSet found = 0;
  cells_.around(point, beside, [&](std::size_t cell) { found |= in_cell_[cell]; });
  return found;
}

PieceSet PieceNeighbours::reachable(Point from, PieceSet pieces) const {
  PieceSet reached = 0;
  for (PieceSet starts = near(from) & pieces; starts != 0; starts &= ~reached)
    reached |= bitset_closure(lowest_piece(starts), ~pieces, side_by_side_);
  return reached;
}

std::size_t PieceNeighbours::count_groups(PieceSet pieces) const {
  std::size_t groups = 0;
  for (; pieces != 0; ++groups) pieces &= ~bitset_closure(lowest_piece(pieces), ~pieces, side_by_side_);
  return groups;
}

}  // namespace purnel

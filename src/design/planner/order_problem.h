#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "design/planner/bit_rows.h"
#include "geom/point.h"

// What the planner is asked, and what it answers.

namespace purnel {

/// One way to sew a piece.
struct PieceEntry {
  std::size_t piece = 0;
  Point entry;
  Point exit;
};

/// Pieces that wait to be put in order. Borrows both lists.
struct OrderProblem {
  std::span<const Shape> outlines;  // of each piece, even-odd
  std::span<const PieceEntry> entries;
  std::optional<Point> needle = {};  // before the first piece
  double hop = 0;                    // over a gap this small the thread just goes across
  bool keep_order = false;           // only the entries are chosen
  bool keep_groups = false;          // pieces that hang together change places only with each other
  double hop_within = hop;           // likewise, between pieces of one letter
};

/// A step from one entry to the next, with what has been sewn by then.
struct Transition {
  PieceSet sewn = 0;
  std::optional<std::size_t> from;  // none before the first piece
  std::size_t to = 0;
  friend auto operator<=>(const Transition&, const Transition&) = default;
};

/// Whether a step took a trim when it was tried out. This overrules the planner's own guess.
using KnownTransitions = std::map<Transition, bool>;

/// Lettering whose letters are joined where they come near each other.
struct LetterChain {
  std::vector<std::optional<std::size_t>> stage_of_piece;  // its letter
  std::vector<std::optional<double>> join_distance;        // from each letter to the next

  std::optional<std::size_t> stage_of(std::size_t piece) const {
    return piece < stage_of_piece.size() ? stage_of_piece[piece] : std::nullopt;
  }
  std::optional<double> join_distance_after(std::size_t piece) const {
    std::optional<std::size_t> stage = stage_of(piece);
    return stage && *stage < join_distance.size() ? join_distance[*stage] : std::nullopt;
  }
};

inline constexpr std::size_t no_cut_bound = std::numeric_limits<std::size_t>::max();

/// What else is known or wanted. All of it may be left out.
struct OrderHints {
  KnownTransitions known = {};

  /// Whether sewing can go on from this last exit without a trim. Equal points get equal answers.
  std::function<bool(Point)> end_test = {};

  /// Only orders with fewer cuts are looked for. It bounds each group of pieces that hang together, not the
  /// sum.
  std::size_t cut_bound = no_cut_bound;

  LetterChain chain = {};
};

/// One entry for each piece, as indices into `OrderProblem::entries`.
struct PieceOrder {
  std::vector<std::size_t> best;
  std::vector<std::size_t> first;  // what taking the nearest entry each time comes to
  std::size_t cuts = 0;            // that `best` is expected to need
  std::size_t search_steps = 0;
};

}  // namespace purnel

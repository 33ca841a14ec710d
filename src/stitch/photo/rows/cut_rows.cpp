#include <algorithm>
#include <functional>
#include <optional>

#include "stitch/photo/rows/laid_rows.h"
#include "stitch/photo/rows/zigzag.h"

namespace purnel {

namespace {

// In mm.
constexpr double shortest_gap = 1.5;  // a shorter one is sewn over
constexpr double shortest_piece = 1.5;
constexpr double least_overlap = 0.5;  // of two pieces that are sewn one after the other
constexpr double shortest_chain = 8;   // less isn't worth a trim

/// Pieces of consecutive rows, one of each.
using Chain = std::vector<PhotoRow>;

std::vector<PhotoRow> pieces_of(const RowContext& context, const PhotoRow& row, const InsideTest& inside) {
  std::vector<PhotoRow> pieces;
  for (double position = row.start; position < row.end; position += row_step) {
    const Point point = row_point(context, row.offset, std::min(position + row_step / 2, row.end));
    if (!is_kept(context.map, point) || (inside && !inside(point))) continue;
    if (pieces.empty() || position - pieces.back().end >= shortest_gap)
      pieces.push_back({row.offset, position});
    pieces.back().end = std::min(position + row_step, row.end);
  }
  std::erase_if(pieces, [](const PhotoRow& piece) { return piece.end - piece.start < shortest_piece; });
  return pieces;
}

/// Takes the pieces row by row. Each continues the chain of a piece of the row before, those that overlap
/// most choosing first, or starts a chain.
class ChainBuilder {
 public:
  void add_row(const std::vector<PhotoRow>& pieces) {
    std::vector<std::optional<std::size_t>> continues(pieces.size());
    std::vector<bool> taken(open_.size());
    for (const Link& link : possible_links(pieces)) {
      if (continues[link.piece] || taken[link.previous]) continue;
      continues[link.piece] = open_[link.previous];
      taken[link.previous] = true;
    }
    open_.clear();
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      open_.push_back(continues[i].value_or(chains_.size()));
      if (!continues[i]) chains_.emplace_back();
      chains_[open_.back()].push_back(pieces[i]);
    }
  }

  const std::vector<Chain>& chains() const { return chains_; }

 private:
  struct Link {
    std::size_t piece, previous;
    double overlap;
  };

  std::vector<Link> possible_links(const std::vector<PhotoRow>& pieces) const {
    std::vector<Link> links;
    for (std::size_t piece = 0; piece < pieces.size(); ++piece) {
      for (std::size_t previous = 0; previous < open_.size(); ++previous) {
        const PhotoRow& before = chains_[open_[previous]].back();
        const double overlap =
            std::min(pieces[piece].end, before.end) - std::max(pieces[piece].start, before.start);
        if (overlap > least_overlap) links.push_back({piece, previous, overlap});
      }
    }
    std::ranges::stable_sort(links, std::greater(), &Link::overlap);
    return links;
  }

  std::vector<Chain> chains_;
  std::vector<std::size_t> open_;  // the chains of the last row's pieces
};

double length_of(const Chain& chain) {
  double sum = 0;
  for (const PhotoRow& piece : chain) sum += piece.end - piece.start;
  return sum;
}

/// Where the thread turns between two pieces. It runs along the one that reaches further, where it is
/// covered, and crosses straight over at the tip of the other.
Point bridge(const RowContext& context, const PhotoRow& from, const PhotoRow& to, bool at_their_starts) {
  if (at_their_starts) {
    return to.start < from.start ? row_point(context, to.offset, from.start)
                                 : row_point(context, from.offset, to.start);
  }
  return to.end <= from.end ? row_point(context, from.offset, to.end)
                            : row_point(context, to.offset, from.end);
}

Polyline sew_chain(const RowContext& context, const Chain& chain, std::size_t points_before) {
  Polyline run;
  for (std::size_t i = 0; i < chain.size(); ++i) {
    const bool forwards = i % 2 == 0;
    Polyline points = sew_row_piece(context, chain[i]);
    if (!forwards) std::ranges::reverse(points);
    if (i == 0) {
      run.push_back(points.front());
    } else {
      run_straight_to(context, run, bridge(context, chain[i - 1], chain[i], forwards));
      run_straight_to(context, run, points.front());
    }
    run.insert(run.end(), points.begin() + 1, points.end());
    check_stitch_limit(points_before + run.size());
  }
  return run;
}

}  // namespace

LaidRows sew_cut_rows(const RowContext& context, std::span<const PhotoRow> rows, const InsideTest& inside) {
  LaidRows laid;
  ChainBuilder builder;
  for (const PhotoRow& row : rows) {
    const std::vector<PhotoRow> pieces = pieces_of(context, row, inside);
    if (!pieces.empty()) ++laid.row_count;
    builder.add_row(pieces);
  }
  std::size_t points = 0;
  for (const Chain& chain : builder.chains()) {
    if (length_of(chain) < shortest_chain) continue;
    laid.runs.push_back(sew_chain(context, chain, points));
    points += laid.runs.back().size();
  }
  return laid;
}

}  // namespace purnel

#include "design/joining/piece_choice.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "base/numbers.h"
#include "design/travel/reach.h"

namespace purnel {

namespace {

constexpr std::size_t most_tries = 12;
constexpr double about_as_near = 10;

struct Candidate {
  double distance;
  PieceChoice choice;
  Point entry;
};

/// Every way into every piece, in list order, forwards before backwards.
std::vector<Candidate> ways_in(std::span<const StitchPiece> group, Point from,
                               std::optional<std::size_t> reserved) {
  std::vector<Candidate> ways;
  for (std::size_t i = 0; i < group.size(); ++i) {
    if (i == reserved) continue;
    EntryVertex vertex = nearest_vertex(group[i], from);
    ways.push_back({vertex.distance, {i, false, vertex.index}, group[i].points[vertex.index]});
    if (!group[i].reversed) continue;
    Point entry = group[i].reversed->front();
    ways.push_back({distance(from, entry), {i, true, 0}, entry});
  }
  return ways;
}

bool is_nearer(const Candidate& a, const Candidate& b) {
  return total_less(a.distance, b.distance);
}

/// Of equally near ways the one that came first stays first.
bool is_before(const Candidate& a, const Candidate& b) {
  if (is_nearer(a, b) || is_nearer(b, a)) return is_nearer(a, b);
  return std::tie(a.choice.piece, a.choice.backwards) < std::tie(b.choice.piece, b.choice.backwards);
}

}  // namespace

PieceChoice nearest_piece(std::span<const StitchPiece> group, Point from,
                          std::optional<std::size_t> reserved) {
  std::vector<Candidate> ways = ways_in(group, from, reserved);
  return std::min_element(ways.begin(), ways.end(), is_nearer)->choice;
}

PieceChoice nearest_reachable_piece(std::span<const StitchPiece> group, Point from,
                                    std::optional<std::size_t> reserved, TravelContext& context,
                                    bool allow_own) {
  std::vector<Candidate> ways = ways_in(group, from, reserved);
  std::size_t tries = std::min(ways.size(), most_tries);
  std::partial_sort(ways.begin(), ways.begin() + static_cast<std::ptrdiff_t>(tries), ways.end(), is_before);
  for (std::size_t i = 0; i < tries; ++i) {
    TravelResult travel = context.find_travel(from, ways[i].entry, false, allow_own);
    if (travel.points && !travel.shown) return ways[i].choice;
  }
  return ways.front().choice;
}

PieceChoice piece_to_end_with(std::span<const StitchPiece> group, Point end, std::optional<Point> start) {
  struct Ending {
    PieceChoice choice;
    double from_end;
    double from_start;
  };
  std::vector<Ending> endings;
  for (std::size_t i = 0; i < group.size(); ++i) {
    const StitchPiece& piece = group[i];
    Ending ending{{i, false, 0}, distance(end, piece.points.back()), 0};
    Point first = piece.points.front();
    if (piece.closed_loop) {
      EntryVertex vertex = nearest_vertex(piece, end);
      ending = {{i, false, vertex.index}, vertex.distance, 0};
      first = piece.points[vertex.index];
    } else if (piece.reversed && distance(end, piece.reversed->back()) < ending.from_end) {
      ending = {{i, true, 0}, distance(end, piece.reversed->back()), 0};
      first = piece.reversed->front();
    }
    if (start) ending.from_start = distance(*start, first);
    endings.push_back(ending);
  }

  double nearest = endings.front().from_end;
  for (const Ending& ending : endings) nearest = std::fmin(nearest, ending.from_end);
  const Ending* best = nullptr;
  for (const Ending& ending : endings) {
    if (!(ending.from_end <= nearest + about_as_near)) continue;
    if (!best || ending.from_start > best->from_start ||
        (ending.from_start == best->from_start && ending.from_end <= best->from_end)) {
      best = &ending;
    }
  }
  return best ? best->choice : PieceChoice{};
}

}  // namespace purnel

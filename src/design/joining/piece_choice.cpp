/*
 * Chooses which piece of a group to sew next, or to keep for the end, and in which direction or
 * from which vertex. The nearest ways in are ranked by distance alone; the search for travel,
 * which costs more, then runs over that short list until one is hidden.
 */
#include "design/joining/piece_choice.h"

#include <cmath>
#include <vector>

#include "base/budget.h"
#include "design/travel/nearby/nearest_few.h"
#include "design/travel/reach.h"

namespace purnel {

namespace {

// Limits the searches for travel that a single choice can cause.
constexpr std::size_t most_tries = 12;
// One millimetre.
constexpr double about_as_near = 10;

struct WayIn {
  PieceChoice choice;
  Point entry;
};

/// The nearest ways into the pieces; of equally near ones the first piece, and forwards before backwards.
std::vector<WayIn> nearest_ways_in(std::span<const StitchPiece> group, Point from,
                                   std::optional<std::size_t> reserved, std::size_t most) {
  spend(static_cast<double>(group.size()) * 2);
  NearestFew<WayIn> nearest(most);
  nearest_vertices(group, from, [&](const PieceCandidate& way) {
    if (way.piece != reserved)
      nearest.add(way.vertex.distance, {{way.piece, way.backwards, way.vertex.index}, way.entry});
  });
  return nearest.candidates();
}

}  // namespace

// The group must hold a piece other than the reserved one, or there is no front to take.
PieceChoice nearest_piece(std::span<const StitchPiece> group, Point from,
                          std::optional<std::size_t> reserved) {
  return nearest_ways_in(group, from, reserved, 1).front().choice;
}

PieceChoice nearest_reachable_piece(std::span<const StitchPiece> group, Point from,
                                    std::optional<std::size_t> reserved, TravelContext& context,
                                    bool allow_own) {
  std::vector<WayIn> ways = nearest_ways_in(group, from, reserved, most_tries);
  // Nearest first, so the first way with travel that doesn't show wins. If there is none, the
  // nearest is taken all the same.
  for (const WayIn& way : ways) {
    TravelResult travel = context.find_travel(from, way.entry, false, allow_own);
    if (travel.points && !travel.shown) return way.choice;
  }
  return ways.front().choice;
}

// The group mustn't be empty.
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
    // A loop ends where it is entered, so the vertex nearest to the end serves as its beginning as
    // well.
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

  // The smallest distance must be known before any ending can be judged.
  double nearest = endings.front().from_end;
  for (const Ending& ending : endings) nearest = std::fmin(nearest, ending.from_end);
  const Ending* best = nullptr;
  for (const Ending& ending : endings) {
    // If the nearest ending is 4 away, those up to 14 compete, and the one that begins farthest
    // from the start wins. Without a start all tie there, so the nearest ending wins, and the
    // later piece among equals.
    if (!(ending.from_end <= nearest + about_as_near)) continue;
    if (!best || ending.from_start > best->from_start ||
        (ending.from_start == best->from_start && ending.from_end <= best->from_end)) {
      best = &ending;
    }
  }
  // Nothing is found only if the distances aren't numbers.
  return best ? best->choice : PieceChoice{};
}

}  // namespace purnel

#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/searches/piece_ref.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// The top rows of one area of a fill, and how things stand when their turn comes.
struct FillOrderTask {
  std::span<const StitchPiece> pieces;
  std::optional<Point> from;  // where the needle is, or where the object has to start
  bool can_travel = false;    // from there; otherwise no way to the first piece takes a cut
  bool allow_own = false;     // for that way
  std::optional<Point> end;   // where the object has to end
  std::size_t most_steps = 0;
};

/// The order and directions that take the fewest cuts, as far as so many steps find out. They are those of
/// going on with the nearest piece each time where nothing is better. None for more than 64 pieces, and for
/// loops.
///
/// Thread hides under what is sewn later, so what is left has to hang together: the search goes on with the
/// piece that leaves the fewest others stranded, and tries each way with the real travel. It goes back to
/// other choices while it has steps left. Leaves the context as it was.
std::optional<std::vector<PieceRef>> fill_order_search(const FillOrderTask& task, TravelContext& context);

}  // namespace purnel

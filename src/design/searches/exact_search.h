#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "design/searches/piece_ref.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// The last group of an area, and how things stand when its turn comes.
struct ExactTask {
  std::span<const StitchPiece> pieces;
  std::optional<Point> from;
  bool is_start = false;     // `from` is where the object has to start, so the thread is led from there
  std::optional<Point> end;  // where it has to end
};

/// The answers for one object, which may be sewn several times.
using ExactMemory = std::unordered_map<std::uint64_t, std::optional<std::vector<PieceRef>>>;

/// Of all orders and directions of 2 to 8 open pieces, the one with the fewest trims, then crossings, then
/// the least travel. None when taking the nearest piece each time takes no more trims and crossings.
std::optional<std::vector<PieceRef>> exact_search(const ExactTask& task, const TravelContext& context,
                                                  ExactMemory& memory);

}  // namespace purnel

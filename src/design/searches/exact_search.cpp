#include "design/searches/exact_search.h"

#include <algorithm>

#include "base/hash.h"
#include "base/numbers.h"
#include "design/searches/route_costs.h"

namespace purnel {

namespace {

constexpr std::size_t most_pieces = 8;
constexpr double about_as_near = 10;

bool can_be_searched(const ExactTask& task) {
  auto is_fit = [&task](const StitchPiece& piece) {
    return !piece.closed_loop && piece.points.size() >= 2 && (task.end || piece.reversed);
  };
  return task.pieces.size() >= 2 && task.pieces.size() <= most_pieces &&
         std::ranges::all_of(task.pieces, is_fit);
}

/// A shorter way alone is no reason to give up choosing step by step, which looks at the real travel.
bool is_clearly_cheaper(const RouteCost& cost, const RouteCost& than) {
  return cost < RouteCost{than.trims, than.crossings, 0};
}

class ExactSearch {
 public:
  ExactSearch(const ExactTask& task, const TravelContext& context)
      : task_(task), routes_(task.pieces, context, task.from), all_(only_piece(task.pieces.size()) - 1) {
    for (EndCode end = 0; end < 2 * task.pieces.size(); ++end)
      if (routes_.points_of(end)) ends_.push_back(end);
  }

  std::optional<std::vector<PieceRef>> run() && {
    RouteCost greedy = greedy_cost();
    if (greedy.trims == 0 && greedy.crossings == 0) return std::nullopt;
    find_cheapest_ways(greedy);
    std::optional<EndCode> best;
    for (EndCode last : allowed_last_ends())
      if (way(all_, last) && (!best || way(all_, last)->cost < way(all_, *best)->cost)) best = last;
    return best ? std::optional(order_ending_with(*best)) : std::nullopt;
  }

 private:
  /// The cheapest way to have sewn some pieces, one of them last.
  struct Way {
    RouteCost cost;
    EndCode before = 0;
  };

  static PieceSet piece_of(EndCode end) { return only_piece(end / 2); }
  std::optional<Way>& way(PieceSet sewn, EndCode last) {
    return ways_[sewn * 2 * task_.pieces.size() + last];
  }

  RouteCost greedy_cost() {
    RouteCost cost;
    std::optional<Point> needle = task_.from;
    EndCode last = 0;
    for (PieceSet sewn = 0; sewn != all_; sewn |= piece_of(last)) {
      EndCode next = nearest_end(sewn, needle);
      cost = cost + (sewn == 0 ? routes_.route_length_between(next, task_.is_start)
                               : routes_.cached_route(sewn, last, next));
      needle = routes_.points_of(next)->back();
      last = next;
    }
    return cost;
  }

  EndCode nearest_end(PieceSet sewn, std::optional<Point> needle) const {
    auto away = [&](EndCode end) { return needle ? distance(*needle, routes_.points_of(end)->front()) : 0; };
    std::optional<EndCode> nearest;
    for (EndCode end : ends_)
      if ((sewn & piece_of(end)) == 0 && (!nearest || total_less(away(end), away(*nearest)))) nearest = end;
    return nearest.value();
  }

  /// Costs only grow, so what isn't clearly cheaper than the bound is dropped at once.
  void find_cheapest_ways(const RouteCost& bound) {
    ways_.resize((all_ + 1) * 2 * task_.pieces.size());
    auto offer = [&](PieceSet sewn, EndCode last, const Way& offered) {
      std::optional<Way>& known = way(sewn, last);
      if (is_clearly_cheaper(offered.cost, bound) && (!known || offered.cost < known->cost)) known = offered;
    };
    for (EndCode end : ends_) offer(piece_of(end), end, {routes_.route_length_between(end, task_.is_start)});
    for (PieceSet sewn = 1; sewn < all_; ++sewn) {
      for (EndCode last : ends_) {
        if (!way(sewn, last)) continue;
        for (EndCode next : ends_) {
          if ((sewn & piece_of(next)) != 0) continue;
          offer(sewn | piece_of(next), next,
                {way(sewn, last)->cost + routes_.cached_route(sewn, last, next), last});
        }
      }
    }
  }

  std::vector<EndCode> allowed_last_ends() const {
    if (!task_.end) return ends_;
    auto away = [this](EndCode end) { return distance(*task_.end, routes_.points_of(end)->back()); };
    double nearest = away(std::ranges::min(ends_, total_less, away));
    std::vector<EndCode> allowed = ends_;
    std::erase_if(allowed, [&](EndCode end) { return !(away(end) <= nearest + about_as_near); });
    return allowed;
  }

  std::vector<PieceRef> order_ending_with(EndCode last) {
    std::vector<PieceRef> order;
    for (PieceSet sewn = all_; sewn != 0;) {
      order.push_back({last / 2, last % 2 != 0});
      EndCode before = way(sewn, last)->before;
      sewn &= ~piece_of(last);
      last = before;
    }
    std::ranges::reverse(order);
    return order;
  }

  const ExactTask& task_;
  RouteCosts routes_;
  PieceSet all_;
  std::vector<EndCode> ends_;
  std::vector<std::optional<Way>> ways_;
};

/// The areas of one object lie apart, so the first points tell their groups from each other.
std::uint64_t key_of(const ExactTask& task) {
  Fingerprint key;
  auto write = [&key](Point point) { key.write_f64(point.x), key.write_f64(point.y); };
  key.write_u8(task.is_start);
  key.write_u64(task.pieces.size());
  for (const StitchPiece& piece : task.pieces) write(piece.points.front());
  if (task.from) write(*task.from);
  return key.finish();
}

}  // namespace

std::optional<std::vector<PieceRef>> exact_search(const ExactTask& task, const TravelContext& context,
                                                  ExactMemory& memory) {
  if (!context.has_area() || !can_be_searched(task)) return std::nullopt;
  std::uint64_t key = key_of(task);
  if (!memory.contains(key)) memory.emplace(key, ExactSearch(task, context).run());
  return memory.at(key);
}

}  // namespace purnel

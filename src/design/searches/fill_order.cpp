#include "design/searches/fill_order.h"

#include <algorithm>
#include <limits>

#include "base/numbers.h"
#include "design/searches/piece_neighbours.h"
#include "design/travel/segments.h"

namespace purnel {

namespace {

constexpr std::size_t most_ways_tried = 12;  // on from one place
constexpr double about_as_near = 10;

bool can_be_searched(const FillOrderTask& task) {
  auto is_fit = [&task](const StitchPiece& piece) {
    return !piece.closed_loop && piece.points.size() >= 2 && (task.end || piece.reversed);
  };
  return task.most_steps > 0 && task.pieces.size() >= 2 && task.pieces.size() <= most_pieces_in_set &&
         std::ranges::all_of(task.pieces, is_fit);
}

std::vector<std::vector<Segment>> rows_of(std::span<const StitchPiece> pieces) {
  std::vector<std::vector<Segment>> rows;
  for (const StitchPiece& piece : pieces) rows.push_back(straight_segments(piece.points));
  return rows;
}

class FillOrderSearch {
 public:
  FillOrderSearch(const FillOrderTask& task, TravelContext& context)
      : task_(task), context_(context), rows_(rows_of(task.pieces)), neighbours_(rows_) {
    for (std::size_t piece = 0; piece < task.pieces.size(); ++piece) {
      all_ |= only_piece(piece);
      for (bool reversed : {false, true})
        if (!reversed || task.pieces[piece].reversed) ways_.push_back({piece, reversed});
    }
    find_last_ways();
  }

  std::vector<PieceRef> run() && {
    steps_left_ = task_.pieces.size();  // just enough for the nearest piece each time
    go_on(all_, task_.from, 0);
    looks_ahead_ = true;
    steps_left_ = task_.most_steps;
    go_on(all_, task_.from, 0);
    return std::move(best_);
  }

 private:
  struct Step {
    PieceRef way;
    std::size_t foreseen_cuts = 0;  // after it
    double distance = 0;
  };

  const Polyline& points_of(const PieceRef& way) const {
    const StitchPiece& piece = task_.pieces[way.piece];
    return way.reversed ? *piece.reversed : piece.points;
  }

  /// Those that end as near as possible to where the object has to end.
  void find_last_ways() {
    last_pieces_ = all_;
    if (!task_.end) return;
    auto away = [this](const PieceRef& way) { return distance(*task_.end, points_of(way).back()); };
    farthest_end_ = away(std::ranges::min(ways_, total_less, away)) + about_as_near;
    last_pieces_ = 0;
    for (const PieceRef& way : ways_)
      if (away(way) <= farthest_end_) last_pieces_ |= only_piece(way.piece);
  }

  bool is_allowed(const PieceRef& way, PieceSet left) const {
    PieceSet rest = left & ~only_piece(way.piece);
    if (rest != 0) return (rest & last_pieces_) != 0;
    return !task_.end || distance(*task_.end, points_of(way).back()) <= farthest_end_;
  }

  /// Each group of pieces that has come loose will take a cut, and so does an end with nothing left beside
  /// it.
  std::size_t foreseen_cuts(const PieceRef& way, PieceSet left) const {
    PieceSet rest = left & ~only_piece(way.piece);
    if (!looks_ahead_ || rest == 0) return 0;
    bool is_stranded = (neighbours_.near(points_of(way).back()) & rest) == 0;
    return neighbours_.count_groups(rest) - 1 + is_stranded;
  }

  std::vector<Step> steps_from(std::optional<Point> needle, PieceSet left) const {
    std::vector<Step> steps;
    for (const PieceRef& way : ways_) {
      if (!has_piece(left, way.piece) || !is_allowed(way, left)) continue;
      steps.push_back(
          {way, foreseen_cuts(way, left), needle ? distance(*needle, points_of(way).front()) : 0});
    }
    std::ranges::stable_sort(steps, [](const Step& a, const Step& b) {
      return a.foreseen_cuts != b.foreseen_cuts ? a.foreseen_cuts < b.foreseen_cuts
                                                : total_less(a.distance, b.distance);
    });
    return steps;
  }

  bool travels_to(const Step& step, Point needle, PieceSet left) {
    bool is_first = placed_.empty();
    if (is_first && !task_.can_travel) return true;
    // A way that isn't there takes longest to look for.
    bool is_far = step.distance > context_.settings().direct_travel;
    if (is_far && !has_piece(neighbours_.reachable(needle, left), step.way.piece)) return false;
    TravelResult travel =
        context_.find_travel(needle, points_of(step.way).front(), false, !is_first || task_.allow_own);
    return travel.points && !travel.shown;
  }

  void go_on(PieceSet left, std::optional<Point> needle, std::size_t cuts) {
    if (left == 0) {
      least_cuts_ = cuts;
      best_ = placed_;
      return;
    }
    std::vector<Step> steps = steps_from(needle, left);
    auto can_be_best = [&](const Step& step, std::size_t more_cuts) {
      return steps_left_ > 0 && cuts + more_cuts + step.foreseen_cuts < least_cuts_;
    };
    for (std::size_t i = 0; i < std::min(steps.size(), most_ways_tried) && can_be_best(steps[i], 0); ++i)
      if (!needle || travels_to(steps[i], *needle, left)) take(steps[i].way, left, cuts);
    if (needle && can_be_best(steps.front(), 1)) take(steps.front().way, left, cuts + 1);
  }

  void take(const PieceRef& way, PieceSet left, std::size_t cuts) {
    --steps_left_;
    TravelContext::Trial trial(context_);
    context_.add_sewn(rows_[way.piece]);
    placed_.push_back(way);
    go_on(left & ~only_piece(way.piece), points_of(way).back(), cuts);
    placed_.pop_back();
  }

  const FillOrderTask& task_;
  TravelContext& context_;
  std::vector<std::vector<Segment>> rows_;  // of each piece
  PieceNeighbours neighbours_;
  std::vector<PieceRef> ways_;
  PieceSet all_ = 0;
  PieceSet last_pieces_ = 0;
  double farthest_end_ = 0;
  bool looks_ahead_ = false;  // or takes the nearest piece each time
  std::size_t steps_left_ = 0;
  std::vector<PieceRef> placed_;
  std::vector<PieceRef> best_;
  std::size_t least_cuts_ = std::numeric_limits<std::size_t>::max();
};

}  // namespace

std::optional<std::vector<PieceRef>> fill_order_search(const FillOrderTask& task, TravelContext& context) {
  if (!context.has_area() || !can_be_searched(task)) return std::nullopt;
  return FillOrderSearch(task, context).run();
}

}  // namespace purnel

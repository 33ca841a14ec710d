#include "design/searches/near_letters.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "geom/box.h"

namespace purnel {

namespace {

std::size_t covered_head(const StitchPiece& piece, bool reversed) {
  return reversed && piece.reversed ? piece.covered_head_reversed : piece.covered_head;
}

/// Without the first `head` and the last `tail` points.
Polyline inner_points(std::span<const Point> points, std::size_t head, std::size_t tail) {
  if (head + tail >= points.size()) return {};
  std::span<const Point> inner = points.subspan(head, points.size() - head - tail);
  return {inner.begin(), inner.end()};
}

void keep_within(const Box& box, Polyline& points) {
  std::erase_if(points, [&box](Point point) { return !holds(box, point); });
}

/// The second points are filed in square cells, so that each of the first looks at nine cells only.
bool come_within(double reach, std::span<const Point> first, std::span<const Point> second) {
  using Cell = std::pair<std::int64_t, std::int64_t>;
  double side = std::fmax(reach, 1);
  auto cell_of = [side](Point point, double right, double down) {
    return Cell{to_count<std::int64_t>(std::floor(point.x / side) + right),
                to_count<std::int64_t>(std::floor(point.y / side) + down)};
  };
  std::multimap<Cell, Point> filed;
  for (Point point : second) filed.emplace(cell_of(point, 0, 0), point);
  for (Point point : first) {
    auto is_near = [&](const auto& other) {
      return dot(other.second - point, other.second - point) <= reach * reach;
    };
    for (double right : {-1, 0, 1}) {
      if (std::any_of(filed.lower_bound(cell_of(point, right, -1)),
                      filed.upper_bound(cell_of(point, right, 1)), is_near))
        return true;
    }
  }
  return false;
}

}  // namespace

bool NearLetters::can_bridge(const PieceRef& previous, const PieceRef& next) {
  std::optional<double> within = letters_.join_distance_after(previous.piece);
  if (!within || letters_.stage_of(previous.piece) == letters_.stage_of(next.piece)) return false;
  auto [answer, is_new] = known_.try_emplace({previous.piece, previous.reversed, next.piece, next.reversed});
  if (is_new) {
    double gap = box_gap(box_around(sewn_points(pieces_[previous.piece], false)),
                         box_around(sewn_points(pieces_[next.piece], false)));
    answer->second = gap <= *within && pieces_touch(previous, next, *within);
  }
  return answer->second;
}

bool NearLetters::pieces_touch(const PieceRef& previous, const PieceRef& next, double within) const {
  const StitchPiece &left = pieces_[previous.piece], &entered = pieces_[next.piece];
  const Polyline &from = sewn_points(left, previous.reversed), &to = sewn_points(entered, next.reversed);
  if (from.size() < 2 || to.size() < 2) return false;

  // A bridge leaves and enters on top stitches, and needs a few of them beyond it.
  Polyline ways_out, ways_in;
  if (is_plain_style_ && left.direction)
    ways_out = inner_points(from, std::max<std::size_t>(covered_head(left, previous.reversed), 2) + 1, 3);
  if (is_plain_style_ && entered.direction)
    ways_in = inner_points(to, std::max<std::size_t>(covered_head(entered, next.reversed), 1), 1);
  ways_out.push_back(from.back());
  ways_in.push_back(to.front());
  keep_within(grown(box_around(to), within), ways_out);
  keep_within(grown(box_around(from), within), ways_in);
  return come_within(within, ways_out, ways_in);
}

}  // namespace purnel

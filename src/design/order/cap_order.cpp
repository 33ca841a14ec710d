#include "design/order/cap_order.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/numbers.h"
#include "design/objects/object_bounds.h"
#include "design/order/precedence.h"
#include "design/order/ready_set.h"
#include "geom/box.h"

namespace purnel {

namespace {

Precedence cap_precedence(const std::vector<DesignObject>& objects, std::span<const Box> boxes) {
  Precedence precedence(objects.size());
  std::optional<std::size_t> barrier;
  std::size_t last_kept = 0;
  for (std::size_t i = 0; i < objects.size(); ++i) {
    const Params& params = objects[i].params;
    if (barrier) precedence.add(*barrier, i);
    if (params.keep == true) {
      for (; last_kept < i; ++last_kept) precedence.add(last_kept, i);
    }
    if (params.keep == true || params.stop == true) barrier = i;
  }
  precedence.add_touching(boxes, 0, [](std::size_t, std::size_t) { return true; });
  return precedence;
}

/// All objects, those near the middle and the bottom first.
std::vector<std::size_t> from_the_middle(std::span<const Box> boxes) {
  Box whole = empty_box;
  for (const Box& box : boxes) whole = box_around(whole, box);
  double middle = is_empty(whole) ? 0 : (whole.max.x - whole.min.x) / 2 + whole.min.x;
  std::vector<double> scores;
  for (const Box& box : boxes) {
    Point centre = is_empty(box) ? Point{} : (box.min + box.max) / 2;
    scores.push_back(std::abs(centre.x - middle) + (whole.max.y - centre.y) / 2);
  }
  std::vector<std::size_t> ranked(boxes.size());
  std::iota(ranked.begin(), ranked.end(), std::size_t{0});
  std::ranges::stable_sort(ranked, total_less, [&](std::size_t i) { return scores[i]; });
  return ranked;
}

}  // namespace

std::vector<std::size_t> cap_order(const std::vector<DesignObject>& objects) {
  std::vector<Box> boxes;
  for (const DesignObject& object : objects) boxes.push_back(object_bounds(object));
  Precedence precedence = cap_precedence(objects, boxes);
  std::vector<std::size_t> waiting = precedence.waiting_counts();
  std::vector<std::size_t> ranked = from_the_middle(boxes);

  ReadySet ready;
  std::vector<std::size_t> rank_of(objects.size());
  for (std::size_t rank = 0; rank < ranked.size(); ++rank) {
    rank_of[ranked[rank]] = rank;
    if (waiting[ranked[rank]] == 0) ready.add(rank, objects[ranked[rank]].thread_rgb);
  }
  std::vector<std::size_t> order;
  std::optional<Rgb> in_needle;
  while (!ready.empty()) {
    std::size_t next = ranked[ready.take(in_needle)];
    order.push_back(next);
    in_needle = objects[next].thread_rgb;
    for (std::size_t later : precedence.successors(next)) {
      if (--waiting[later] == 0) ready.add(rank_of[later], objects[later].thread_rgb);
    }
  }
  return order;
}

}  // namespace purnel

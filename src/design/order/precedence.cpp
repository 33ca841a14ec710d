#include "design/order/precedence.h"

#include "base/budget.h"
#include "design/order/covering/later_objects.h"
#include "geom/box.h"

namespace purnel {

namespace {

constexpr double steps_per_kept_edge = 8;

}  // namespace

void Precedence::add_touching(std::span<const Box> boxes, double gap,
                              const std::function<bool(std::size_t, std::size_t)>& touch) {
  LaterObjects later_objects({boxes.begin(), boxes.end()});
  // From the end backwards, so that it is known already who waits for the later ones.
  std::vector<std::size_t> known_to_wait_for(boxes.size(), boxes.size());
  for (std::size_t earlier = boxes.size(); earlier-- > 0;) {
    if (is_empty(boxes[earlier])) continue;
    std::size_t passed_on = 0;
    auto pass_on = [&](std::size_t from) {
      for (std::size_t next : successors_[from]) known_to_wait_for[next] = earlier;
      passed_on += successors_[from].size();
    };
    pass_on(earlier);
    std::vector<std::size_t> near = later_objects.find(earlier, grown(boxes[earlier], gap));
    for (std::size_t later : near) {
      if (known_to_wait_for[later] != earlier) {
        if (!(box_gap(boxes[earlier], boxes[later]) <= gap && touch(earlier, later))) continue;
        add(earlier, later);
      }
      pass_on(later);
    }
    spend(static_cast<double>(near.size() + passed_on) / 2 +
          static_cast<double>(successors_[earlier].size()) * steps_per_kept_edge);
  }
}

std::vector<std::size_t> Precedence::waiting_counts() const {
  std::vector<std::size_t> counts(successors_.size());
  for (const std::vector<std::size_t>& waiting : successors_) {
    for (std::size_t position : waiting) ++counts[position];
  }
  return counts;
}

}  // namespace purnel

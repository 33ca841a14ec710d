#include "design/order/thread_changes.h"

#include <map>

#include "design/order/ready_set.h"

namespace purnel {

namespace {

/// When the thread has to be changed, one of which everything that is left can be sewn now is taken: it is
/// never needed again. If there is none, something goes first that another thread waits for. All others may
/// as well wait until more of their thread can be sewn.
enum Turn { last_of_thread, waited_for };

/// Whether a group holds up another thread, if only through later groups of its own.
std::vector<bool> hold_up_others(std::span<const SewnGroup> groups) {
  std::vector<bool> result(groups.size());
  for (std::size_t i = groups.size(); i-- > 0;) {
    for (std::size_t later : groups[i].holds_up)
      if (result[later] || groups[later].thread != groups[i].thread) result[i] = true;
  }
  return result;
}

}  // namespace

std::vector<std::size_t> order_with_few_changes(std::span<const SewnGroup> groups) {
  std::vector<std::size_t> waits(groups.size());
  std::map<Rgb, std::size_t> waits_for_others;  // of all groups of a thread
  for (const SewnGroup& group : groups) {
    waits_for_others.try_emplace(group.thread);
    for (std::size_t later : group.holds_up) {
      ++waits[later];
      if (groups[later].thread != group.thread) ++waits_for_others[groups[later].thread];
    }
  }

  ReadySet ready;
  std::vector<bool> holds_up_others = hold_up_others(groups);
  auto set_free = [&](std::size_t i) {
    ready.add(i, groups[i].thread);
    if (holds_up_others[i]) ready.prefer(i, waited_for);
  };
  // The first group that is left of such a thread is free: it can only wait for earlier ones of the same
  // thread.
  auto can_finish = [&](Rgb thread) { ready.prefer(ready.first_of(thread).value(), last_of_thread); };
  for (std::size_t i = 0; i < groups.size(); ++i)
    if (waits[i] == 0) set_free(i);
  for (const auto& [thread, count] : waits_for_others)
    if (count == 0) can_finish(thread);

  std::vector<std::size_t> order;
  std::optional<Rgb> in_needle;
  while (!ready.empty()) {
    const SewnGroup& next = groups[order.emplace_back(ready.take(in_needle))];
    if (next.has_stitches) in_needle = next.in_needle;
    for (std::size_t later : next.holds_up)
      if (--waits[later] == 0) set_free(later);
    for (std::size_t later : next.holds_up) {
      Rgb thread = groups[later].thread;
      if (thread != next.thread && --waits_for_others[thread] == 0) can_finish(thread);
    }
  }
  return order;
}

}  // namespace purnel

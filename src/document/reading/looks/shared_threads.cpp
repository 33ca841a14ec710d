#include "document/reading/looks/shared_threads.h"

#include <algorithm>

#include "base/budget.h"
#include "document/reading/inheritance.h"
#include "params/threads/colour_difference.h"

namespace purnel {

namespace {

struct Thread {
  Rgb colour;
  Lab lab;
};

}  // namespace

void share_threads(std::vector<DesignObject>& objects) {
  auto may_change = [](const DesignObject& object) { return object.seen_rgb && !object.params.thread; };
  if (std::ranges::none_of(objects, may_change)) return;
  std::vector<Thread> threads;
  auto add = [&](Rgb colour) {
    spend(static_cast<double>(threads.size()) / 10);
    if (std::ranges::find(threads, colour, &Thread::colour) == threads.end())
      threads.push_back({colour, srgb_to_lab(colour)});
  };
  for (const DesignObject& object : objects) {
    if (!may_change(object) && !is_switched_off(object.params)) add(object.thread_rgb);
  }
  for (DesignObject& object : objects) {
    if (!may_change(object)) continue;
    Lab seen = srgb_to_lab(*object.seen_rgb);
    constexpr double steps_per_thread = 10;
    spend(steps_per_thread * static_cast<double>(threads.size()));
    auto nearest = std::ranges::min_element(
        threads, {}, [&](const Thread& thread) { return ciede2000(seen, thread.lab); });
    if (nearest != threads.end() && ciede2000(seen, nearest->lab) < same_thread)
      object.seen_rgb = nearest->colour;
    object.thread_rgb = *object.seen_rgb;
    add(object.thread_rgb);
  }
}

}  // namespace purnel

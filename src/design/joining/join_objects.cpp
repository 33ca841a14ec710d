#include "design/joining/join_objects.h"

#include <algorithm>
#include <cstdio>

#include "base/parallel.h"
#include "design/joining/guess_exit.h"
#include "design/joining/place_pieces.h"
#include "design/joining/sewn_section.h"
#include "design/objects/fault_note.h"

namespace purnel {

namespace {

/// So many objects are sewn side by side. More would only keep more grids in memory.
constexpr std::size_t most_at_once = 64;

/// What an object probably leaves to the next one.
ThreadState guess_after(const ThreadState& before, const StitchedItem& stitched, const DesignObject& object) {
  ThreadState after = before;
  after.needle = guess_exit(stitched.stitches, before.needle);
  if (!has_pieces(stitched.stitches)) return after;
  after.colour = object.thread_rgb;
  after.trim_wanted = object.params.trim == true;
  after.stop_wanted = after.stop_pending = object.params.stop == true;
  after.next_join = ThreadState::Join::Trim;
  if (object.params.join && !after.trim_wanted && !after.stop_wanted) {
    bool jump = *object.params.join == JoinMode::Jump;
    after.next_join = jump ? ThreadState::Join::Jump : ThreadState::Join::Run;
  }
  return after;
}

/// An object that can't be joined is left out, like one that can't be sewn.
SewnSection join_object(const TravelPlan& plan, const StitchedItem& item, const ThreadState& before,
                        SearchMemory& memory) {
  try {
    return place_object(plan, item.item, item.stitches, item.own_area.get(), before, memory);
  } catch (...) {
    SewnSection nothing = begin_section(before);
    nothing.design.notes.push_back({.object = item.item.members.front(), .text = fault_note()});
    nothing.after = before;
    return nothing;
  }
}

/// The sections of some objects that follow each other, the first of which starts from `state`.
std::vector<SewnSection> sew(const TravelPlan& plan, std::span<const StitchedItem> items, ThreadState state) {
  std::vector<ThreadState> before;
  for (const StitchedItem& item : items) {
    before.push_back(state);
    state = guess_after(state, item, item.item.object(plan.outlines.objects()));
  }
  std::vector<SewnSection> sections(items.size());
  std::vector<SearchMemory> memories(items.size());
  std::vector<std::size_t> open(items.size());
  for (std::size_t i = 0; i < open.size(); ++i) open[i] = i;
  for (std::size_t right = 1; !open.empty(); ++right) {
    parallel_for(open.size(), [&](std::size_t k) {
      sections[open[k]] = join_object(plan, items[open[k]], before[open[k]], memories[open[k]]);
    });
    // Every round one more of the first objects is surely right, so this ends.
    open.clear();
    for (std::size_t i = right; i < items.size(); ++i) {
      if (before[i] == sections[i - 1].after) continue;
      before[i] = sections[i - 1].after;
      open.push_back(i);
    }
  }
  return sections;
}

}  // namespace

void join_objects(const TravelPlan& plan, std::span<const StitchedItem> items, StitchedDesign& design) {
  std::size_t at_once = thread_count() > 1 ? most_at_once : 1;
  ThreadState state;
  while (!items.empty()) {
    std::span<const StitchedItem> next = items.first(std::min(at_once, items.size()));
    items = items.subspan(next.size());
    for (SewnSection& section : sew(plan, next, state)) {
      state = section.after;
      std::fputs(section.report.c_str(), stderr);
      append_section(design, std::move(section));
    }
    if (!items.empty()) plan.grids.forget_before(items.front().item.position);
  }
}

}  // namespace purnel

#include "design/joining/join_objects.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

#include "base/budget.h"
#include "base/parallel.h"
#include "design/joining/guess_exit.h"
#include "design/joining/place_pieces.h"
#include "design/joining/sewn_section.h"
#include "design/objects/fault_note.h"
#include "design/searches/search_effort.h"

namespace purnel {

namespace {

/// So many objects are sewn side by side. More would only keep more grids in memory.
constexpr std::size_t most_at_once = 64;

/// An object that has guessed wrong so often waits until the one before it is done.
constexpr std::size_t most_guesses = 3;

/// The budget of a try with many threads, as a part of that of a try with one.
constexpr double part_for_many_threads = 0.75;

constexpr const char* too_intricate =
    "Hiding the thread takes too much work in this design, so from this object on it's cut between most "
    "pieces. Simplify the design, or sew it in parts.";

/// What an object probably leaves to the next one.
ThreadState guess_after(const ThreadState& before, const StitchedItem& stitched, const DesignObject& object) {
  ThreadState after = before;
  after.needle = guess_exit(stitched.stitches, before.needle);
  if (!has_pieces(stitched.stitches)) return after;
  after.is_on_dot = object.is_drawn_sign;
  after.colour = object.thread_rgb;
  after.asked_for = object.params.trim == true;
  after.stop_wanted = after.stop_pending = object.params.stop == true;
  after.join_mode = ThreadState::Join::Trim;
  if (object.params.join && !after.asked_for && !after.stop_wanted) {
    bool jump = *object.params.join == JoinMode::Jump;
    after.join_mode = jump ? ThreadState::Join::Jump : ThreadState::Join::Run;
  }
  return after;
}

/// An object that can't be joined is left out, like one that can't be sewn. So is one that takes more than
/// its share even in haste.
SewnSection join_object(const TravelPlan& plan, const StitchedItem& item, const ThreadState& before,
                        ObjectSearches& searches) {
  auto place = [&] {
    return place_object(plan, item.item, item.stitches, item.own_area.get(), before, searches);
  };
  try {
    if (!plan.is_hasty) return place();
    Budget share = Budget::share();
    return place();
  } catch (...) {
    SewnSection nothing = begin_section(before);
    nothing.design.notes.push_back(
        {.object = item.item.members.front(), .text = fault_note(), .outcome = Outcome::LeftOut});
    nothing.after = before;
    return nothing;
  }
}

/// One object while it isn't sure yet where the thread comes from.
struct Candidate {
  const StitchedItem& item;
  ObjectSearches searches;
  std::vector<std::pair<ThreadState, SewnSection>> sewn_from = {};

  SewnSection* section_from(const ThreadState& before) {
    for (auto& [state, section] : sewn_from)
      if (state == before) return &section;
    return nullptr;
  }
};

struct Job {
  Candidate* candidate;
  ThreadState before;
};

/// Follows the thread through the objects, by what is known of them and else by a guess. The first object
/// surely starts from `state`, and always gets a job.
std::vector<Job> jobs_to_do(const TravelPlan& plan, std::span<Candidate> candidates, ThreadState state) {
  std::vector<Job> jobs;
  for (Candidate& candidate : candidates) {
    if (const SewnSection* known = candidate.section_from(state)) {
      state = known->after;
      continue;
    }
    if (jobs.empty() || candidate.sewn_from.size() < most_guesses) jobs.push_back({&candidate, state});
    // Where an object ends seldom depends on where it begins.
    state = candidate.sewn_from.empty()
                ? guess_after(state, candidate.item, candidate.item.item.object(plan.outlines.objects()))
                : candidate.sewn_from.back().second.after;
  }
  return jobs;
}

/// The sections of some objects that follow each other, the first of which starts from `state`.
std::vector<SewnSection> sew(const TravelPlan& plan, std::span<Candidate> candidates, ThreadState state) {
  std::vector<SewnSection> sections;
  while (!candidates.empty()) {
    std::vector<Job> jobs = jobs_to_do(plan, candidates, state);
    parallel_for(jobs.size(), [&](std::size_t i) {
      auto& [candidate, before] = jobs[i];
      candidate->sewn_from.emplace_back(before,
                                        join_object(plan, candidate->item, before, candidate->searches));
    });
    for (SewnSection* right = &candidates.front().sewn_from.back().second; right;) {
      state = right->after;
      sections.push_back(std::move(*right));
      candidates = candidates.subspan(1);
      right = candidates.empty() ? nullptr : candidates.front().section_from(state);
    }
  }
  return sections;
}

ThreadState state_after(std::span<const SewnSection> sections) {
  return sections.empty() ? ThreadState{} : sections.back().after;
}

/// Sews so many objects at a time until this part of the run's budget is used up. Gives the sections of those
/// that it got to.
std::vector<SewnSection> sew_while_affordable(const TravelPlan& plan, std::span<const StitchedItem> items,
                                              std::size_t at_once, double part_of_budget) {
  std::vector<double> efforts;
  std::size_t pieces = 0;
  for (const StitchedItem& item : items) {
    efforts.push_back(effort_of_one_trial(item.stitches));
    if (!item.stitches.groups.empty()) pieces += item.stitches.groups.back().size();
  }
  std::vector<std::size_t> attempts = attempts_allowed(efforts);
  std::vector<SewnSection> sections;
  Budget effort = Budget::trial(part_of_budget);
  try {
    for (std::size_t next = 0; next < items.size();) {
      plan.grids.forget_before(items[next].item.position);
      std::vector<Candidate> candidates;
      for (; next < items.size() && candidates.size() < at_once; ++next)
        candidates.push_back(
            {items[next],
             {.most_attempts = attempts[next], .fill_steps_per_piece = fill_steps_per_piece(pieces)}});
      std::ranges::move(sew(plan, candidates, state_after(sections)), std::back_inserter(sections));
    }
  } catch (const OverBudget&) {
    plan.grids.forget_before(plan.order.size());
  }
  return sections;
}

/// Sews the objects that have no section yet without looking for hidden ways or a good order.
void sew_rest_in_haste(const TravelPlan& plan, std::span<const StitchedItem> items,
                       std::vector<SewnSection>& sections) {
  PlanSettings settings = plan.settings;
  settings.travel_limit = settings.blend = 0;
  TravelPlan hasty{settings, plan.order, plan.outlines, plan.grids, true};
  for (const StitchedItem& item : items.subspan(sections.size())) {
    ObjectSearches none;
    sections.push_back(join_object(hasty, item, state_after(sections), none));
  }
}

}  // namespace

void join_objects(const TravelPlan& plan, std::span<const StitchedItem> items, double part_of_budget,
                  StitchedDesign& design) {
  // Where the budget ends mustn't depend on the number of threads. Many do all that one would do, and some of
  // it in vain: if they stay within their smaller budget, one would stay within its own. If they don't, one
  // thread starts again and finds out.
  double for_one_thread = part_of_budget / (1 + part_for_many_threads);
  std::vector<SewnSection> sections;
  if (thread_count() > 1 && items.size() > 1)
    sections = sew_while_affordable(plan, items, most_at_once, part_for_many_threads * for_one_thread);
  if (sections.size() < items.size()) sections = sew_while_affordable(plan, items, 1, for_one_thread);
  if (sections.size() < items.size()) {
    design.notes.push_back({.object = items[sections.size()].item.members.front(), .text = too_intricate});
    sew_rest_in_haste(plan, items, sections);
  }
  for (SewnSection& section : sections) {
    std::fputs(section.report.c_str(), stderr);
    append_section(design, std::move(section));
  }
}

}  // namespace purnel

#include "design/joining/sewn_section.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace purnel {

namespace {

/// Owner of the needle point that a section begins with: an object that is named nowhere.
constexpr std::size_t somebody_before = std::numeric_limits<std::size_t>::max();

template <class List>
void append(List& list, List& more) {
  std::move(more.begin(), more.end(), std::back_inserter(list));
}

/// Turns places in a section into places in the design.
class Shift {
 public:
  Shift(const StitchedDesign& design, bool continues) {
    blocks_ = design.blocks.size();
    if (!continues) return;
    --blocks_;
    runs_ = design.blocks.back().runs.size() - 1;
    points_ = design.blocks.back().runs.back().points.size() - 1;
  }

  std::size_t point(std::size_t block, std::size_t run, std::size_t point) const {
    return block == 0 && run == 0 ? point + points_ : point;
  }

  template <class Place>
  void move(Place& place) const {
    if (place.block == 0) place.run += runs_;
    place.block += blocks_;
  }

 private:
  std::size_t blocks_ = 0;
  std::size_t runs_ = 0;
  std::size_t points_ = 0;
};

/// The section's first run goes on with the design's last one.
void continue_run(StitchedDesign& design, StitchedDesign& section) {
  Polyline& points = design.blocks.back().runs.back().points;
  std::vector<RunOwner>& owners = design.owners.back().back();
  std::size_t shift = points.size() - 1;
  const Polyline& more = section.blocks.front().runs.front().points;
  points.insert(points.end(), more.begin() + 1, more.end());
  for (RunOwner owner : section.owners.front().front()) {
    if (owner.object != somebody_before) owners.push_back({owner.first_point + shift, owner.object});
  }
}

void continue_block(StitchedDesign& design, StitchedDesign& section) {
  continue_run(design, section);
  std::vector<StitchRun>& runs = section.blocks.front().runs;
  std::vector<std::vector<RunOwner>>& owners = section.owners.front();
  std::move(runs.begin() + 1, runs.end(), std::back_inserter(design.blocks.back().runs));
  std::move(owners.begin() + 1, owners.end(), std::back_inserter(design.owners.back()));
  append(design.block_objects.back(), section.block_objects.front());
  section.blocks.erase(section.blocks.begin());
  section.owners.erase(section.owners.begin());
  section.block_objects.erase(section.block_objects.begin());
}

}  // namespace

SewnSection begin_section(const ThreadState& state) {
  SewnSection section;
  if (state.colour) {
    section.continues = true;
    section.design.blocks.push_back({.runs = {{.points = {*state.needle}}}, .color = *state.colour});
    section.design.owners.push_back({{{.first_point = 0, .object = somebody_before}}});
    section.design.block_objects.emplace_back();
  }
  return section;
}

void append_section(StitchedDesign& design, SewnSection section) {
  StitchedDesign& more = section.design;
  Shift shift(design, section.continues);
  for (Connection& place : more.connections) {
    place.point_before = shift.point(place.block, place.run, place.point_before);
    place.point_after = shift.point(place.block, place.run, place.point_after);
    shift.move(place);
  }
  for (ObjectRange& place : more.object_ranges) {
    place.first = shift.point(place.block, place.run, place.first);
    place.last = shift.point(place.block, place.run, place.last);
    shift.move(place);
  }
  for (MarkedRange& place : more.marked_ranges) {
    place.from = shift.point(place.block, place.run, place.from);
    place.to = shift.point(place.block, place.run, place.to);
    shift.move(place);
  }
  if (section.continues) continue_block(design, more);
  append(design.blocks, more.blocks);
  append(design.owners, more.owners);
  append(design.block_objects, more.block_objects);
  append(design.notes, more.notes);
  append(design.straight_travel, more.straight_travel);
  append(design.routed_travel, more.routed_travel);
  append(design.travel_paths, more.travel_paths);
  append(design.connections, more.connections);
  append(design.object_links, more.object_links);
  append(design.object_ranges, more.object_ranges);
  append(design.marked_ranges, more.marked_ranges);
  for (auto [object, count] : section.stitch_counts) design.object_stitch_counts.at(object) += count;
}

}  // namespace purnel

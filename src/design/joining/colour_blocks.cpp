#include "design/joining/colour_blocks.h"

#include <algorithm>

namespace purnel {

void ColourBlocks::sew_in(Rgb colour, std::span<const std::size_t> objects) {
  StitchedDesign& design = section_.design;
  // An empty block would part two blocks of one colour and cost the user a thread change for nothing.
  drop_empty_block();
  if (design.blocks.empty() || design.blocks.back().color != colour || stop_wanted_) {
    design.blocks.push_back({.runs = {}, .color = colour});
    design.block_objects.emplace_back();
    design.owners.emplace_back();
  }
  // Objects are sewn one after another, so one that is named already stands at the end.
  std::vector<std::size_t>& named = design.block_objects.back();
  if (std::ranges::equal(objects, std::span(named).last(std::min(objects.size(), named.size())))) return;
  named.insert(named.end(), objects.begin(), objects.end());
}

void ColourBlocks::start_run(Polyline points, std::size_t object, bool trim_before) {
  ColorBlock& block = section_.design.blocks.back();
  section_.stitch_counts.emplace_back(object, points.size());
  bool cut = trim_before && !block.runs.empty();
  block.runs.push_back({.points = std::move(points), .trim_before = cut});
  section_.design.owners.back().push_back({{.first_point = 0, .object = object}});
  stop_wanted_ = false;
}

void ColourBlocks::drop_empty_block() {
  StitchedDesign& design = section_.design;
  if (design.blocks.empty() || !design.blocks.back().runs.empty()) return;
  design.blocks.pop_back();
  design.block_objects.pop_back();
  design.owners.pop_back();
}

}  // namespace purnel

#include "design/joining/colour_blocks.h"

#include <algorithm>

namespace purnel {

void ColourBlocks::sew_in(Rgb colour, std::span<const std::size_t> objects) {
  // An empty block would part two blocks of one colour and cost the user a thread change for nothing.
  drop_empty_block();
  if (design_.blocks.empty() || design_.blocks.back().color != colour || stop_wanted_) {
    design_.blocks.push_back({.runs = {}, .color = colour});
    design_.block_objects.emplace_back();
    design_.owners.emplace_back();
  }
  // Objects are sewn one after another, so one that is named already stands at the end.
  std::vector<std::size_t>& named = design_.block_objects.back();
  if (std::ranges::equal(objects, std::span(named).last(std::min(objects.size(), named.size())))) return;
  named.insert(named.end(), objects.begin(), objects.end());
}

void ColourBlocks::start_run(Polyline points, std::size_t object, bool trim_before) {
  ColorBlock& block = design_.blocks.back();
  design_.object_stitch_counts.at(object) += points.size();
  bool cut = trim_before && !block.runs.empty();
  block.runs.push_back({.points = std::move(points), .trim_before = cut});
  design_.owners.back().push_back({{.first_point = 0, .object = object}});
  stop_wanted_ = false;
}

void ColourBlocks::drop_empty_block() {
  if (design_.blocks.empty() || !design_.blocks.back().runs.empty()) return;
  design_.blocks.pop_back();
  design_.block_objects.pop_back();
  design_.owners.pop_back();
}

}  // namespace purnel

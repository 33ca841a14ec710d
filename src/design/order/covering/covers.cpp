#include "design/order/covering/covers.h"

#include <algorithm>
#include <set>

#include "base/parallel.h"
#include "design/objects/fault_note.h"
#include "design/objects/sewn_outline.h"
#include "design/stitch_lengths.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/simplify.h"

namespace purnel {

namespace {

constexpr double tolerance = 0.5;  // a tenth of the margin that stays under a cover
constexpr std::size_t lowest_block_level = 2;
constexpr std::size_t first_united_at_once = 8;

Cover make_cover(Shape rings, Shape simple) {
  Cover cover;
  cover.box = box_around(rings);
  cover.rings = std::move(rings);
  cover.simple = std::move(simple);
  return cover;
}

/// The box around what is left of a box outside a shape.
Box box_outside(const Box& box, const Shape& shape) {
  Ring frame = {box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}};
  return box_around(subtract_shapes({&frame, 1}, FillRule::NonZero, shape));
}

}  // namespace

Cover object_sewn_outline(const DesignObject& object, const PlanSettings& settings) {
  std::shared_ptr<const ObjectAnalysis> analysis;
  if (object.params.kind == StitchKind::Satin)
    analysis = std::make_shared<ObjectAnalysis>(analyse_object(object, settings));
  Shape rings = analysis ? normalize_shape(satin_outline_parts(*analysis), FillRule::NonZero)
                         : normalize_shape(object.outline.rings, object.outline.fill_rule);
  Cover cover = make_cover(rings, simplify_rings(rings, tolerance));
  cover.analysis = std::move(analysis);
  return cover;
}

bool is_too_thin_to_hide(const DesignObject& object, const Cover& cover, const PlanSettings& settings) {
  if (object.params.kind == StitchKind::Satin || object.params.kind == StitchKind::Applique) return false;
  double spacing = row_spacing(object.params, settings);
  return 2 * shape_area(cover.rings) < outline_length(cover.simple) * std::max(spacing, settings.min_stitch);
}

CoverUnions::CoverUnions(std::vector<Cover> covers, std::span<const std::vector<std::size_t>> questions) {
  for (std::size_t place = 0; place < covers.size(); ++place) covers_[{0, place}] = std::move(covers[place]);

  std::map<std::size_t, std::set<Block>> needed;  // by level
  for (const std::vector<std::size_t>& places : questions) {
    for (std::vector<Block> open = questions_.emplace_back(blocks_of(places)); !open.empty();) {
      Block block = open.back();
      open.pop_back();
      if (block.level == 0 || !needed[block.level].insert(block).second) continue;
      for (Block part : parts_of(block)) open.push_back(part);
    }
  }
  for (const auto& [level, blocks] : needed) unite({blocks.begin(), blocks.end()});
}

std::vector<CoverUnions::Block> CoverUnions::blocks_of(std::span<const std::size_t> places) {
  std::vector<Block> blocks;
  while (!places.empty()) {
    auto is_whole = [&](std::size_t size) {
      return places[0] % size == 0 && size <= places.size() && places[size - 1] == places[0] + size - 1;
    };
    std::size_t level = 0;
    while (is_whole(std::size_t{2} << level)) ++level;
    if (level < lowest_block_level) level = 0;
    blocks.push_back({level, places[0]});
    places = places.subspan(std::size_t{1} << level);
  }
  return blocks;
}

std::vector<CoverUnions::Block> CoverUnions::parts_of(Block block) {
  std::size_t below = block.level == lowest_block_level ? 0 : block.level - 1;
  std::vector<Block> parts;
  for (std::size_t i = 0; i < std::size_t{1} << block.level; i += std::size_t{1} << below) {
    parts.push_back({below, block.first + i});
  }
  return parts;
}

void CoverUnions::unite(const std::vector<Block>& blocks) {
  std::vector<Cover> united(blocks.size());
  parallel_for(blocks.size(), [&](std::size_t i) {
    std::vector<Shape> shapes;
    for (Block part : parts_of(blocks[i])) shapes.push_back(covers_.at(part).simple);
    unless_it_fails([&] {
      // Not simplified again: the errors would add up from level to level.
      Shape rings = union_shapes(shapes);
      united[i] = make_cover(rings, rings);
    });
  });
  for (std::size_t i = 0; i < blocks.size(); ++i) covers_[blocks[i]] = std::move(united[i]);
}

/// A union pays for every crossing of two outlines, even deep inside a pile. So the covers are taken a few at
/// a time, and only those that reach what is still open.
Shape CoverUnions::within(std::size_t question, const Box& box) const {
  const std::vector<Block>& blocks = questions_.at(question);
  Shape hidden;
  Box open = box;
  std::size_t at_once = first_united_at_once;
  for (auto next = blocks.begin(); next != blocks.end() && !is_empty(open); at_once += at_once / 2) {
    std::vector<Shape> shapes{std::move(hidden)};
    for (; next != blocks.end() && shapes.size() <= at_once; ++next) {
      const Cover& part = covers_.at(*next);
      if (!overlap(part.box, open)) continue;
      bool is_within = holds(box, part.box.min) && holds(box, part.box.max);
      shapes.push_back(is_within ? part.simple
                                 : simplify_rings(clip_shapes_to_rect(part.rings, box), tolerance));
    }
    hidden = union_shapes(shapes);
    // Simplifying leaves chinks along the sides of the box.
    if (next != blocks.end()) open = box_outside(grown(box, -2 * tolerance), hidden);
  }
  return simplify_rings(hidden, tolerance);
}

}  // namespace purnel

#include "design/order/covers.h"

#include "design/objects/sewn_outline.h"
#include "geom/shapes.h"
#include "geom/simplify.h"

namespace purnel {

namespace {

constexpr double tolerance = 0.5;  // a tenth of the margin that stays under a cover
constexpr std::size_t lowest_block_level = 2;

}  // namespace

bool hides_cloth(const DesignObject& object, const PlanSettings& settings) {
  if (object.params.kind == StitchKind::Satin) return true;
  return covers_own_area(object) &&
         (object.params.kind == StitchKind::Applique || has_dense_rows(object.params, settings));
}

Cover object_sewn_outline(const DesignObject& object) {
  Cover cover;
  if (object.params.kind == StitchKind::Satin) {
    cover.analysis = std::make_shared<ObjectAnalysis>(analyse_object(object));
    cover.rings = normalize_shape(satin_outline_parts(*cover.analysis), FillRule::NonZero);
  } else {
    cover.rings = normalize_shape(object.outline.rings, object.outline.fill_rule);
  }
  cover.simple = simplify_rings(cover.rings, tolerance);
  cover.box = box_around(cover.rings);
  return cover;
}

CoverUnions::CoverUnions(std::span<const Cover> covers) : covers_(covers) {
  for (std::size_t level = lowest_block_level; covers.size() >> level > 0; ++level) {
    levels_.emplace_back(covers.size() >> level);
  }
}

std::vector<CoverUnions::Block> CoverUnions::blocks_of(std::span<const std::size_t> positions) {
  std::vector<Block> blocks;
  while (!positions.empty()) {
    auto is_whole = [&](std::size_t size) {
      return positions[0] % size == 0 && size <= positions.size() &&
             positions[size - 1] == positions[0] + size - 1;
    };
    std::size_t level = 0;
    while (is_whole(std::size_t{2} << level)) ++level;
    if (level < lowest_block_level) level = 0;
    blocks.push_back({level, positions[0]});
    positions = positions.subspan(std::size_t{1} << level);
  }
  return blocks;
}

const Cover& CoverUnions::cover(Block block) const {
  if (block.level == 0) return covers_[block.first];
  United& united = levels_[block.level - lowest_block_level][block.first >> block.level];
  std::call_once(united.once, [&] {
    std::size_t below = block.level == lowest_block_level ? 0 : block.level - 1;
    std::vector<Shape> parts;
    for (std::size_t i = 0; i < std::size_t{1} << block.level; i += std::size_t{1} << below) {
      parts.push_back(cover({below, block.first + i}).simple);
    }
    // Not simplified again: the errors would add up from level to level.
    united.cover.simple = united.cover.rings = union_shapes(parts);
    united.cover.box = box_around(united.cover.rings);
  });
  return united.cover;
}

std::size_t CoverUnions::points_of(std::span<const std::size_t> positions) const {
  std::size_t points = 0;
  for (Block block : blocks_of(positions)) {
    for (const Ring& ring : cover(block).simple) points += ring.size();
  }
  return points;
}

Shape CoverUnions::within(const Box& box, std::span<const std::size_t> positions) const {
  std::vector<Shape> shapes;
  for (Block block : blocks_of(positions)) {
    const Cover& part = cover(block);
    if (!overlap(part.box, box)) continue;
    bool is_within = holds(box, part.box.min) && holds(box, part.box.max);
    shapes.push_back(is_within ? part.simple
                               : simplify_rings(clip_shapes_to_rect(part.rings, box), tolerance));
  }
  return simplify_rings(union_shapes(shapes), tolerance);
}

}  // namespace purnel

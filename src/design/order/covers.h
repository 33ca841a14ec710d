#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "document/design_object.h"
#include "geom/box.h"

namespace purnel {

/// Whether nothing has to be sewn under the object: satin, appliqué, and dense even rows.
bool hides_cloth(const DesignObject& object, const PlanSettings& settings);

/// The cloth that one object hides.
struct Cover {
  Shape rings;   // normalised
  Shape simple;  // the same with fewer points
  Box box = empty_box;
  std::shared_ptr<const ObjectAnalysis> analysis;  // of a satin object, which stitching it needs again
};

/// For an object that `hides_cloth`.
Cover object_sewn_outline(const DesignObject& object);

/// Answers what some of the objects hide together. May be asked from any number of threads.
///
/// Shaded drawings pile up hundreds of shapes, each of which lies under all that follow. So neighbours in the
/// sewing order are united once, in blocks of 4, 8, 16 and so on, and a question takes the blocks it can.
class CoverUnions {
 public:
  /// One for each place in the sewing order. They must outlive this.
  explicit CoverUnions(std::span<const Cover> covers);

  /// How many points the answer about these places is made from, at most.
  std::size_t points_of(std::span<const std::size_t> positions) const;

  /// The union of the covers at the rising `positions`, as far as it lies in the box.
  Shape within(const Box& box, std::span<const std::size_t> positions) const;

 private:
  struct Block {
    std::size_t level;  // it has 2 to this power places
    std::size_t first;
  };
  struct United {
    std::once_flag once;
    Cover cover;
  };

  static std::vector<Block> blocks_of(std::span<const std::size_t> positions);
  const Cover& cover(Block block) const;

  std::span<const Cover> covers_;
  mutable std::vector<std::vector<United>> levels_;
};

}  // namespace purnel

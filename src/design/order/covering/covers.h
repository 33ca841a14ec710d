#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "document/design_object.h"
#include "geom/box.h"

namespace purnel {

/// The cloth that one object hides.
struct Cover {
  Shape rings;   // normalised
  Shape simple;  // the same with fewer points
  Box box = empty_box;
  std::shared_ptr<const ObjectAnalysis> analysis;  // of a satin object, which stitching it needs again
};

/// For an object that `hides_cloth`.
Cover object_sewn_outline(const DesignObject& object, const PlanSettings& settings);

/// Whether a fill or a contour is on average narrower than its rows lie apart, or than a stitch. It may then
/// sew nothing at all, and many of them side by side hide nothing.
bool is_too_thin_to_hide(const DesignObject& object, const Cover& cover, const PlanSettings& settings);

/// Answers what some of the objects hide together. Only read once it is made, from any thread.
///
/// Shaded drawings pile up hundreds of shapes, each of which lies under all that follow. So neighbours in the
/// sewing order are united once, in blocks of 4, 8, 16 and so on, and a question takes the blocks it can.
class CoverUnions {
 public:
  /// `covers` has one for each place in the sewing order, and a question is a rising list of places.
  CoverUnions(std::vector<Cover> covers, std::span<const std::vector<std::size_t>> questions);

  /// The union of a question's covers as far as it lies in the box.
  Shape within(std::size_t question, const Box& box) const;

 private:
  struct Block {
    std::size_t level;  // it has 2 to this power places
    std::size_t first;
    friend auto operator<=>(const Block&, const Block&) = default;
  };

  static std::vector<Block> blocks_of(std::span<const std::size_t> places);
  static std::vector<Block> parts_of(Block block);
  void unite(const std::vector<Block>& blocks);

  std::map<Block, Cover> covers_;
  std::vector<std::vector<Block>> questions_;
};

}  // namespace purnel

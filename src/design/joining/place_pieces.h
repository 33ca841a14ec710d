#pragma once

#include "design/joining/colour_blocks.h"
#include "design/objects/object_stitches.h"
#include "design/order/work_items.h"
#include "design/stitched_design.h"

namespace purnel {

/// Lays the pieces of one object after another into the runs of a design.
class PiecePlacer {
 public:
  PiecePlacer(const std::vector<DesignObject>& objects, StitchedDesign& design)
      : objects_(objects), design_(design), blocks_(design) {}

  /// Items come in sewing order.
  void place(const WorkItem& item, ObjectStitches stitches);

  /// After the last item.
  void finish() { blocks_.drop_empty_block(); }

 private:
  /// Once for each part: its colours are sewn one after another.
  void add_link(const ObjectLink& link);
  void place_piece(const WorkItem& item, StitchPiece piece, std::size_t covered);

  const std::vector<DesignObject>& objects_;
  StitchedDesign& design_;
  ColourBlocks blocks_;
};

}  // namespace purnel

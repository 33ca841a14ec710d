#pragma once

#include <memory>

#include "design/joining/colour_blocks.h"
#include "design/joining/join_pieces.h"
#include "design/objects/object_stitches.h"
#include "design/order/work_items.h"
#include "design/stitched_design.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Decides in which order and from which end the pieces of each object are sewn, and has them joined.
class PiecePlacer {
 public:
  PiecePlacer(const TravelPlan& plan, StitchedDesign& design)
      : plan_(plan), design_(design), blocks_(design), joiner_(plan, design, blocks_) {}

  /// Items come in sewing order. `own_area` is what the stitches cover, none for lines.
  void place(const WorkItem& item, ObjectStitches stitches, const OwnArea* own_area);

  /// After the last item.
  void finish() { blocks_.drop_empty_block(); }

 private:
  TravelPlan plan_;
  StitchedDesign& design_;
  ColourBlocks blocks_;
  PieceJoiner joiner_;
};

}  // namespace purnel

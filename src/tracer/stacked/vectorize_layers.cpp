/*
 * Traces stacked layers level by level, as a tree of regions. For each level `trace_level` finds
 * all contours, outlines the layers that stay visible, clears the owners and looks into the filled
 * holes, whose many-coloured ones make up the next level. Shapes gather in numbered slots that
 * link to their child slots, and a walk over the slots gives the drawing order. Jobs run on
 * several threads, but slots are numbered and the split budget is spent on one thread in a fixed
 * order, so the result doesn't depend on timing.
 */
#include "tracer/stacked/vectorize_layers.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "base/huge_pages.h"
#include "base/parallel.h"
#include "tracer/outlines/trace_layer.h"
#include "tracer/stacked/child_holes.h"
#include "tracer/stacked/region_outlines.h"
#include "tracer/trace_error.h"

namespace purnel {
namespace {

/// A layer is worth three times so many steps of progress: in the first level's first pass, in its second,
/// and in all later levels together.
constexpr std::size_t progress_unit = std::size_t{1} << 20;
/// A thread is started for so many pixels or corners.
constexpr std::size_t pixels_per_thread = 65'536;
constexpr std::size_t corners_per_thread = 64;

std::size_t threads_for(std::size_t work, std::size_t work_per_thread) {
  // Rounds up, with at least one thread: 65,537 pixels make two threads, no pixels make one.
  return std::max<std::size_t>(1, (work + work_per_thread - 1) / work_per_thread);
}

/// The pixels that its layers' masks have together.
std::size_t cost_of(const LayerRegion& region) {
  // Each layer counts with the region's whole box, however little of it the layer fills: 3 layers
  // in a box of 100 by 50 cost 15,000.
  return region.layers.size() * region.box.area();
}

/// The shapes of a region or a hole, and the slots of what lies in its holes.
struct ShapeSlot {
  std::vector<TracedShape> shapes;
  // Indices rather than pointers, because the vector of slots moves its elements as it grows.
  std::vector<std::size_t> children;
};

/// The regions at one depth of the tree, each with the slot for its shapes.
struct Level {
  // Both lists run in step: `slots[i]` belongs to `regions[i]`.
  std::vector<LayerRegion> regions;
  std::vector<std::size_t> slots;
};

struct ChildHole {
  std::size_t parent_slot = 0;
  PixelRing ring;
};

/// For each region, a cell for each of its layers.
using LevelCells = std::vector<std::vector<CellContours>>;

// Good for one trace: `trace` fills the slots, then `shapes_in_drawing_order` moves the shapes
// out, which is why it asks for an rvalue. Between levels the owners have to be all zero, as tags
// start from 1 again in every region.
class RegionTree {
 public:
  // The split budget allows four whole pictures per layer, and small pictures count as 256 by 256.
  // For 100 by 100 pixels and 5 layers that is 4 * 65,536 * 5 = 1,310,720.
  RegionTree(const LayerContext& context, std::size_t layer_count, std::size_t largest_box,
             SharedProgress& progress)
      : context_(context),
        largest_box_(largest_box),
        progress_(progress),
        progress_reserve_(layer_count * progress_unit),
        split_budget_(4 * std::max<std::size_t>(context.labels.size(), 256 * 256) * layer_count),
        owners_(zeroed_pixels<std::uint16_t>(context.labels.size())),
        background_(context) {}

  void trace(LayerRegion root) {
    // Slot 0 is the root's; the drawing order starts from it.
    slots_.emplace_back();
    Level level = trace_level({{std::move(root)}, {0}}, progress_unit);
    // An empty set touches nothing and no longer counts as memory in use.
    background_ = {};  // no filled hole holds any
    while (!level.regions.empty()) level = trace_level(level, later_progress_step(level));
  }

  std::vector<TracedShape> shapes_in_drawing_order() && {
    std::vector<TracedShape> shapes;
    // A stack, with children pushed in reverse so that the first comes off first. If slot 0 has
    // the children 1 and 2, and 1 has the child 3, the order is 0, 1, 3, 2.
    for (std::vector<std::size_t> waiting = {0}; !waiting.empty();) {
      ShapeSlot& slot = slots_[waiting.back()];
      waiting.pop_back();
      std::ranges::move(slot.shapes, std::back_inserter(shapes));
      waiting.insert(waiting.end(), slot.children.rbegin(), slot.children.rend());
    }
    return shapes;
  }

 private:
  /// Gives the next level.
  Level trace_level(const Level& level, std::size_t progress_step) {
    LevelCells cells = find_contours(level, progress_step);
    // Starts after the contours of the whole level are done, since it reads the owners that
    // finding them writes.
    const std::vector<ChildHole> holes = outline_layers(level, std::move(cells), progress_step);
    const PixelGrid grid = {context_.width, context_.height};
    for (const LayerRegion& region : level.regions) {
      // Pixels are claimed inside the regions only, so clearing their boxes is enough and spares
      // the rest of the picture.
      grid.for_each_in(region.box, [&](std::size_t pixel) { owners_[pixel] = 0; });
    }
    return look_into_holes(holes);
  }

  LevelCells find_contours(const Level& level, std::size_t progress_step) {
    FirstPass pass{context_, background_, owners_, progress_, progress_step};
    auto job = [&](std::size_t region) { return layer_cell_regions(pass, level.regions[region]); };
    LevelCells cells = parallel_map(level.regions.size(), job, threads_for_masks(level));
    // Cells may be unfinished after a stop, so they must not go further.
    expect_no_stop();
    return cells;
  }

  /// Puts the layers' shapes into their regions' slots.
  std::vector<ChildHole> outline_layers(const Level& level, LevelCells cells, std::size_t progress_step) {
    // By region, then from the lowest layer up. Results are gathered in this order too, which
    // makes it the drawing order within a slot.
    std::vector<std::pair<std::size_t, std::size_t>> jobs;
    for (std::size_t region = 0; region < cells.size(); ++region) {
      for (std::size_t place = 0; place < cells[region].size(); ++place) jobs.push_back({region, place});
    }
    auto job = [&](std::size_t index) -> std::optional<RegionOutlines> {
      if (progress_.stopped()) return std::nullopt;
      const auto [region, place] = jobs[index];
      // Takes the contours out of its own cell and reads the filled holes of the others, so jobs
      // of one region can run side by side.
      auto outlines = region_outlines(context_, owners_, level.regions[region], cells[region], place);
      progress_.advance(progress_step);
      return outlines;
    };
    std::vector<RegionOutlines> results =
        all_of(parallel_map(jobs.size(), job, threads_for_outlines(level, cells)));

    std::vector<ChildHole> holes;
    for (std::size_t index = 0; index < jobs.size(); ++index) {
      const std::size_t slot = level.slots[jobs[index].first];
      std::ranges::move(results[index].shapes, std::back_inserter(slots_[slot].shapes));
      for (PixelRing& ring : results[index].child_holes) holes.push_back({slot, std::move(ring)});
    }
    return holes;
  }

  /// Gives each hole a slot.
  Level look_into_holes(std::span<const ChildHole> holes) {
    auto job = [&](std::size_t index) { return vectorize_region_rings(context_, holes[index].ring); };
    std::vector<HoleResult> results = all_of(parallel_map(holes.size(), job, threads_for_holes(holes)));

    Level next;
    for (std::size_t index = 0; index < holes.size(); ++index) {
      // The new slot's index is taken before the slot is added. Adding may move the others, so no
      // reference to a slot is held across it.
      const std::size_t slot = slots_.size();
      slots_[holes[index].parent_slot].children.push_back(slot);
      slots_.emplace_back();
      if (LayerRegion* region = std::get_if<LayerRegion>(&results[index])) {
        // A region too dear for what is left is still traced, but its own holes stay open. With
        // 1,310,720 left, costs of 1,000,000, 400,000 and 300,000 let the first and third split,
        // and not the second.
        region->may_split = split_budget_ >= cost_of(*region);
        if (region->may_split) split_budget_ -= cost_of(*region);
        next.regions.push_back(std::move(*region));
        next.slots.push_back(slot);
      } else {
        slots_[slot].shapes = std::get<std::vector<TracedShape>>(std::move(results[index]));
      }
    }
    return next;
  }

  void expect_no_stop() const {
    if (progress_.stopped()) throw TraceError::cancelled();
  }

  /// A job gives nothing when the trace was stopped or the anchors ran out.
  template <class Result>
  std::vector<Result> all_of(std::vector<std::optional<Result>> answers) const {
    // Comes first, because a stopped job gives nothing either and would be taken for one that ran
    // out of anchors.
    expect_no_stop();
    std::vector<Result> results;
    for (std::optional<Result>& answer : answers) {
      if (!answer) throw TraceError::too_many_anchors(context_.anchor_limit);
      results.push_back(std::move(*answer));
    }
    return results;
  }

  /// Nobody knows how many levels will come, so each one takes half of what is left.
  std::size_t later_progress_step(const Level& level) {
    // Never zero at the division: this is called for levels with regions, and a hole becomes a
    // region only if it has several layers.
    std::size_t cells = 0;
    for (const LayerRegion& region : level.regions) cells += region.layers.size();
    // Every cell advances twice, once in each pass, so a quarter per pass makes up the half. A
    // reserve of 2,097,152 and 4 cells give steps of 131,072, and 8 of them are 1,048,576.
    const std::size_t step = progress_reserve_ / 4 / cells;
    progress_reserve_ -= progress_reserve_ / 2;
    return step;
  }

  std::size_t threads_for_masks(const Level& level) const {
    std::size_t largest = 1, pixels = 0;
    for (const LayerRegion& region : level.regions) {
      largest = std::max(largest, region.box.area());
      pixels += cost_of(region);
    }
    const std::size_t in_use = owners_.size() * sizeof(owners_[0]) + background_.bytes();
    // Memory and work both set a limit. A mask is reckoned no larger than the largest layer's box,
    // even if the region's box is.
    return std::min(most_layers_at_once(std::min(largest, largest_box_), in_use),
                    threads_for(pixels, pixels_per_thread));
  }

  std::size_t threads_for_outlines(const Level& level, const LevelCells& cells) const {
    std::size_t corners = 0;
    bool needs_masks = false;
    for (const std::vector<CellContours>& of_region : cells) {
      for (const CellContours& cell : of_region) {
        // Dropped contours are worked out again from masks, so the memory limit for masks then
        // applies to this pass too.
        needs_masks |= !cell.contours;
        if (!cell.contours) continue;
        for (const PixelContour& contour : *cell.contours) {
          corners += contour.outer.points.size();
          for (const PixelRing& hole : contour.holes) corners += hole.points.size();
        }
      }
    }
    const std::size_t threads = threads_for(corners, corners_per_thread);
    return needs_masks ? std::min(threads, threads_for_masks(level)) : threads;
  }

  static std::size_t threads_for_holes(std::span<const ChildHole> holes) {
    std::size_t corners = 0, pixels = 0;
    for (const ChildHole& hole : holes) {
      corners += hole.ring.points.size();
      // The area of a ring is signed by its direction, hence the absolute value.
      pixels += static_cast<std::size_t>(std::abs(hole.ring.doubled_area) / 2);
    }
    // Whichever asks for more: a hole of 200 corners but few pixels still gets 4 threads.
    return std::max(threads_for(corners, corners_per_thread), threads_for(pixels, pixels_per_thread));
  }

  // Held by reference, as is the progress, so both have to outlive the tree.
  const LayerContext& context_;
  const std::size_t largest_box_;
  SharedProgress& progress_;
  std::size_t progress_reserve_;
  /// What regions that may split may still cost: else rings within rings would each cost the whole picture.
  std::size_t split_budget_;
  // Written by the first pass, read by the second, and zeroed before the next level.
  HoleOwners owners_;
  BackgroundRuns background_;
  std::vector<ShapeSlot> slots_;
};

}  // namespace

std::vector<TracedShape> vectorize_layers(const LayerContext& context, std::span<const LayerEntry> layers,
                                          std::size_t largest_box, const TraceProgress& progress) {
  // At least one layer's worth, so the total isn't zero without layers. Five layers make
  // 15,728,640 steps.
  const std::size_t total = 3 * progress_unit * std::max<std::size_t>(layers.size(), 1);
  if (!progress(0, total)) throw TraceError::cancelled();
  SharedProgress shared(progress, total);
  RegionTree tree(context, layers.size(), largest_box, shared);
  tree.trace({{layers.begin(), layers.end()}, std::nullopt, {0, 0, context.width, context.height}});
  // Division leaves some steps of the later levels unspent, so the end is reported outright. A
  // refusal still cancels here.
  if (!progress(total, total)) throw TraceError::cancelled();
  return std::move(tree).shapes_in_drawing_order();
}

}  // namespace purnel

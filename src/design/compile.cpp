#include "design/compile.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/parallel.h"
#include "design/joining/place_pieces.h"
#include "design/objects/object_job.h"
#include "design/order/cut_outlines.h"
#include "design/order/sewing_order.h"
#include "design/order/work_items.h"
#include "design/travel/own_area.h"
#include "design/travel/sewn_outlines.h"
#include "design/travel/travel_grids.h"

namespace purnel {

namespace {

bool is_hidden(const DesignObject& object) {
  return object.params.hide == true;
}

/// Later objects cover it whole.
bool is_covered(const ObjectOutline& own, const std::optional<ObjectOutline>& cut) {
  return own.is_area() && !own.rings.empty() && cut && cut->is_area() && cut->rings.empty();
}

/// Rows reach beyond the edge of a fill by their pull compensation, so thread is hidden there too.
std::optional<OwnArea> own_area(const DesignObject& object, const ObjectStitches& stitches,
                                const PlanSettings& settings) {
  if (!stitches.area || !has_pieces(stitches)) return std::nullopt;
  double pull = 10 * object.params.pull.value_or(settings.fabric.fill_pull);
  return OwnArea(*stitches.area, object.params.kind == StitchKind::Fill ? std::fmax(pull, 0) : 0);
}

/// How the satin objects were cut, as far as their stitches tell.
std::vector<std::shared_ptr<const ObjectAnalysis>> analyses_of(std::span<const WorkItem> items,
                                                               std::span<const ObjectStitches> results,
                                                               std::size_t objects) {
  std::vector<std::shared_ptr<const ObjectAnalysis>> analyses(objects);
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (!items[i].merged) analyses[items[i].members.front()] = results[i].analysis;
  }
  return analyses;
}

StitchedDesign compile_visible(std::string_view name, const std::vector<DesignObject>& objects,
                               const PlanSettings& settings) {
  StitchedDesign design;
  design.name = name;
  design.object_stitch_counts.resize(objects.size());
  design.order = sewing_order(objects, settings);

  std::vector<std::optional<ObjectOutline>> cut = cut_outlines(objects, design.order, settings);
  for (std::size_t i = 0; i < objects.size(); ++i) {
    design.object_flags.push_back(is_covered(objects[i].outline, cut.at(i)));
  }

  std::vector<WorkItem> items = work_items(objects, design.order);
  std::vector<ObjectStitches> results = parallel_map(items.size(), [&](std::size_t i) {
    const DesignObject& object = items[i].object(objects);
    const std::optional<ObjectOutline>& left = cut[items[i].members.front()];
    return stitch_object_job(object, left && !items[i].merged ? *left : object.outline, settings);
  });

  std::vector<std::optional<OwnArea>> own_areas = parallel_map(
      items.size(), [&](std::size_t i) { return own_area(items[i].object(objects), results[i], settings); });

  SewnOutlines outlines(objects, settings, analyses_of(items, results, objects.size()));
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (!has_pieces(results[i])) outlines.leave_out(items[i].members.front());
  }
  TravelGrids grids(outlines, design.order, settings);
  PiecePlacer placer({.settings = settings, .order = design.order, .outlines = outlines, .grids = grids},
                     design);
  for (std::size_t i = 0; i < items.size(); ++i) {
    for (std::string& note : results[i].notes) {
      design.notes.push_back({.object = items[i].members.front(), .text = std::move(note)});
    }
    placer.place(items[i], std::move(results[i]), own_areas[i] ? &*own_areas[i] : nullptr);
  }
  placer.finish();
  return design;
}

}  // namespace

StitchedDesign compile_design(std::string_view name, const std::vector<DesignObject>& objects,
                              const PlanSettings& settings) {
  if (std::none_of(objects.begin(), objects.end(), is_hidden))
    return compile_visible(name, objects, settings);

  // Hidden objects keep their place, so that notes and object maps still count them.
  std::vector<DesignObject> visible = objects;
  for (DesignObject& object : visible) {
    if (is_hidden(object)) object.params.kind = StitchKind::Skip;
  }
  return compile_visible(name, visible, settings);
}

}  // namespace purnel

#include "checks/check_design.h"

#include <algorithm>
#include <iterator>

#include "base/parallel.h"
#include "checks/hoop_fit.h"
#include "checks/shapes/shape_checks.h"
#include "checks/stitches/stitch_checks.h"
#include "checks/travel/drawn_routes.h"
#include "checks/travel/exposed_travel.h"

namespace purnel {

namespace {

/// What the compiler has to say about an object.
Finding compiler_finding(const ObjectNote& note) {
  bool sews_badly = note.text.starts_with("Couldn't") || note.text.starts_with("Sewn as a fill, not satin");
  return {.object = note.object,
          .at = std::nullopt,
          .message = note.text,
          .severity = sews_badly ? Severity::Warning : Severity::Note};
}

void append(std::vector<Finding>& findings, std::vector<Finding> more) {
  std::ranges::move(more, std::back_inserter(findings));
}

bool is_meant_to_be_sewn(const DesignObject& object) {
  return object.params.kind != StitchKind::Skip && object.params.hide != true;
}

std::vector<Finding> check_travel(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                  bool over_sewn, Rgb cloth) {
  auto is_drawn = [](const Connection& connection) { return connection.kind == TravelKind::Via; };
  bool in_objects = wants_exposed_travel(design, over_sewn);
  if (!in_objects && std::ranges::none_of(design.connections, is_drawn)) return {};
  StitchGrid grid(design);
  std::vector<Finding> findings;
  if (in_objects) findings = check_exposed_travel(objects, design, grid, over_sewn);
  append(findings, check_drawn_routes(design, grid, cloth));
  return findings;
}

bool is_fill_without_stitches(const DesignObject& object, std::size_t index, const StitchedDesign& design) {
  return object.params.kind.value_or(StitchKind::Fill) == StitchKind::Fill && object.outline.is_area() &&
         index < design.object_stitch_counts.size() && design.object_stitch_counts[index] == 0;
}

std::vector<Finding> check_objects(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                   const PlanSettings& plan) {
  std::vector<std::vector<Finding>> by_object(objects.size());
  for (const ObjectNote& note : design.notes) {
    if (note.object < objects.size()) by_object[note.object].push_back(compiler_finding(note));
  }
  parallel_for(objects.size(), [&](std::size_t i) {
    std::vector<Finding>& found = by_object[i];
    if (!is_meant_to_be_sewn(objects[i])) return found.clear();
    append(found, check_shape(objects[i], i, design, plan));
    if (found.empty() && is_fill_without_stitches(objects[i], i, design)) {
      found.push_back({.object = i,
                       .at = std::nullopt,
                       .message = "Too thin to fill: nothing is sewn. Make it wider, or use Run.",
                       .severity = Severity::Note});
    }
  });
  std::vector<Finding> findings;
  for (std::vector<Finding>& found : by_object) append(findings, std::move(found));
  return findings;
}

}  // namespace

std::vector<Finding> check_design(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                  const PlanSettings& plan, const std::optional<HoopSize>& hoop, Rgb cloth) {
  std::vector<Finding> findings = check_travel(objects, design, plan.over_sewn, cloth);
  if (hoop) {
    if (std::optional<Finding> misfit = check_hoop_fit(design, *hoop, plan.limits.hoop_room))
      findings.push_back(std::move(*misfit));
  }
  append(findings, check_objects(objects, design, plan));
  append(findings, check_stitches(design, plan));

  // Worst first; what is equally bad stays in the order in which it was found.
  std::stable_sort(findings.begin(), findings.end(),
                   [](const Finding& a, const Finding& b) { return a.severity > b.severity; });
  return findings;
}

std::vector<Finding> left_out_objects(const std::vector<DesignObject>& objects,
                                      const StitchedDesign& design) {
  std::vector<Finding> findings;
  for (const ObjectNote& note : design.notes) {
    if (design.object_stitch_counts.at(note.object) == 0 && is_meant_to_be_sewn(objects.at(note.object))) {
      findings.push_back(compiler_finding(note));
    }
  }
  return findings;
}

}  // namespace purnel

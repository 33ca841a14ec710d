#include "checks/check_design.h"

#include <algorithm>

#include "checks/hoop_fit.h"
#include "checks/stitch_checks.h"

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

void check_objects(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                   std::vector<Finding>& findings) {
  std::vector<std::vector<const ObjectNote*>> notes(objects.size());
  for (const ObjectNote& note : design.notes) {
    if (note.object < notes.size()) notes[note.object].push_back(&note);
  }
  for (std::size_t i = 0; i < objects.size(); ++i) {
    const Params& params = objects[i].params;
    if (params.kind == StitchKind::Skip || params.hide == true) continue;
    for (const ObjectNote* note : notes[i]) findings.push_back(compiler_finding(*note));
  }
}

}  // namespace

std::vector<Finding> check_design(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                  const PlanSettings& plan, const std::optional<HoopSize>& hoop) {
  std::vector<Finding> findings;
  if (hoop) {
    if (auto finding = check_hoop_fit(design, *hoop, plan.limits.hoop_room)) findings.push_back(*finding);
  }
  check_objects(objects, design, findings);
  for (Finding& finding : check_stitches(design, plan)) findings.push_back(std::move(finding));

  // Worst first; what is equally bad stays in the order in which it was found.
  std::stable_sort(findings.begin(), findings.end(),
                   [](const Finding& a, const Finding& b) { return a.severity > b.severity; });
  return findings;
}

}  // namespace purnel

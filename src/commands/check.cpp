#include "commands/check.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/files/paths.h"
#include "checks/hoop_fit.h"
#include "commands/steps/design_checks.h"
#include "commands/steps/load_input.h"
#include "commands/steps/messages.h"
#include "commands/steps/validate_settings.h"
#include "geom/box.h"

namespace purnel {

void Check::declare(CommandSyntax& syntax) {
  syntax.about =
      "Check a design against stitch limits (a stitch-limits file): prints what's outside them and exits 1 "
      "if anything is an error or a warning, 0 if it's within them";
  syntax.positional("input", input, input_help);
  syntax.flag("strict", strict, "Report notes too, and fail on them");
  settings.declare(syntax);
}

namespace {

/// The smallest hoop that holds the design as it lies, else one that holds it turned, else the largest.
HoopSize choose_hoop(std::vector<HoopSize> hoops, const StitchedDesign& design) {
  Point size = box_size(design.extent().value_or(Box()));
  std::stable_sort(hoops.begin(), hoops.end(), [](const HoopSize& a, const HoopSize& b) {
    return a.width * a.height < b.width * b.height;
  });
  for (Point lying : {size, Point{size.y, size.x}}) {
    for (const HoopSize& hoop : hoops) {
      if (fits_area(lying, {10 * hoop.width, 10 * hoop.height})) return hoop;
    }
  }
  return hoops.back();
}

}  // namespace

int Check::run() const {
  Document document = load_input(input, hoop_of_new_design({}, settings));
  validate_settings(settings, document);
  StitchedDesign design = plan_design(document);
  CheckSetup setup = load_check_limits(settings, document);
  if (setup.name) say("checking by {}'s limits", *setup.name);
  HoopSize hoop = setup.hoops.empty() ? document.settings.hoop : choose_hoop(setup.hoops, design);
  FindingCounts found = run_checks(document, design, hoop, setup, Named::All);
  // These were told of before the checks: a design without stitches, and text that is left out or isn't as
  // drawn.
  found.problems += document.notes.size() + design.blocks.empty();

  if (found.problems == 0 && !(strict && found.notes > 0)) {
    say("{}: within the limits", path_text(input));
    return 0;
  }
  std::string notes = strict ? fmt::format(", {} notes", found.notes) : "";
  say("{}: outside the limits ({} errors and warnings{})", path_text(input), found.problems, notes);
  return 1;
}

}  // namespace purnel

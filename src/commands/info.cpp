#include "commands/info.h"

#include <fmt/core.h>

#include "base/numbers.h"
#include "commands/steps/design_checks.h"
#include "commands/steps/design_summary.h"
#include "commands/steps/load_input.h"
#include "commands/steps/messages.h"
#include "commands/steps/validate_settings.h"
#include "design/plan_settings.h"

namespace purnel {

void Info::declare(CommandSyntax& syntax) {
  syntax.about = "Print stitch statistics and design checks for an SVG";
  syntax.positional("input", input, input_help);
  settings.declare(syntax);
}

namespace {

/// The cloth, and whatever else isn't as usual.
std::string settings_line(const Document& document) {
  const DocumentSettings& settings = document.settings;
  std::string line = fmt::format("fabric: {}", plan_settings(document).fabric.label);
  if (settings.hat) line += ", cap order";
  if (!settings.overlaps) line += ", overlaps kept";
  if (settings.machine) line += ", machine " + *settings.machine;
  if (settings.minst != DocumentSettings().minst)
    line += ", min stitch " + short_number_text(settings.minst) + " mm";
  if (settings.lock != LockSpec()) line += ", lock " + lock_spec_text(settings.lock);
  return line;
}

}  // namespace

int Info::run() const {
  Document document = load_input(input, hoop_of_new_design({}, settings));
  validate_settings(settings, document);
  StitchedDesign design = plan_design(document);
  say("{}", settings_line(document));
  print_stitch_summary(design);
  run_checks(document, design, document.settings.hoop, load_check_limits(settings, document));
  return 0;
}

}  // namespace purnel

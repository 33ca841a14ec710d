#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "commands/arguments/settings_args.h"
#include "design/stitched_design.h"
#include "document/document.h"
#include "params/machines/check_limits.h"
#include "params/machines/hoop.h"

namespace purnel {

/// What a design is checked against: the usual limits, or those of a file, and what its machine can do.
struct CheckSetup {
  CheckLimits limits;
  std::optional<double> shortest_stitch;  // mm
  std::vector<HoopSize> hoops;
  std::optional<std::string> name;
};

CheckSetup load_check_limits(const SettingsArgs& args, const Document& document);

struct FindingCounts {
  std::size_t problems = 0;  // errors and warnings
  std::size_t notes = 0;
};

/// Which findings are named; errors always are.
enum class Named : std::uint8_t {
  All,
  FirstOfAKind,      // `purnel check` names the others
  FirstOfAKindOnly,  // it can't, as it doesn't see what was placed
};

/// Checks the design and prints what an operator should know before sewing it.
FindingCounts run_checks(const Document& document, const StitchedDesign& design, HoopSize hoop,
                         const CheckSetup& setup, Named named = Named::FirstOfAKind);

/// The stitches of a design that goes to a machine unchecked. Objects that had to be left out are named all
/// the same, as `run_checks` names them: else only the cloth would tell. Throws an `Error` when there are no
/// stitches, for which a Skitch would even delete the pattern that it holds.
StitchedDesign plan_for_sending(const Document& document);

}  // namespace purnel

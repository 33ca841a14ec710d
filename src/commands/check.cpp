#include "commands/check.h"

#include "base/error.h"

namespace purnel {

void Check::declare(CommandSpec& spec) {
  spec.about =
      "Check a design against stitch limits (a stitch-limits file): prints what's outside them and exits 1 "
      "if "
      "anything is an error or a warning, 0 if it's within them";
  spec.positional("input", input);
  spec.flag("strict", strict, "Report notes too, and fail on them");
  settings.declare(spec);
}

int Check::run() const {
  throw Error("`purnel check` can't check designs yet");
}

}  // namespace purnel

#include "commands/info.h"

#include "base/error.h"

namespace purnel {

void Info::declare(CommandSpec& spec) {
  spec.about = "Print stitch statistics and design checks for an SVG";
  spec.positional("input", input);
  settings.declare(spec);
}

int Info::run() const {
  throw Error("`purnel info` can't read designs yet");
}

}  // namespace purnel

#include "commands/skitch.h"

#include "base/error.h"

namespace purnel {

void SkitchInfo::declare(CommandSpec& spec) {
  spec.about = "Show machine model, firmware, hoop size and status";
}

void SkitchStatus::declare(CommandSpec& spec) {
  spec.about = "Show status and sewing progress";
}

void SkitchSettings::declare(CommandSpec& spec) {
  spec.about =
      "Read the machine's settings bytes; with --log, add them to a file and show which bytes changed since "
      "the last line in it";
  spec.option("label", label, "What you changed in Artspira since the last read");
  spec.option("log", log);
}

void SkitchSend::declare(CommandSpec& spec) {
  spec.about = "Convert an SVG and upload it";
  spec.positional("input", input);
  spec.flag("trace", trace, "Trace the design outline after upload");
  spec.flag("sew", sew, "Start sewing after upload (and trace)");
}

void Skitch::declare(CommandSpec& spec) {
  spec.about = "Talk to a Brother Skitch (PP1) over Bluetooth";
  spec.option("name", machine_name, "Only connect to a machine whose Bluetooth name contains this");
  spec.option("scan", scan, "Seconds to scan for the machine");
  add_commands(spec, command);
}

int Skitch::run() const {
  throw Error("`purnel skitch` can't talk to the machine yet");
}

}  // namespace purnel

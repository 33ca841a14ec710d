#include "commands/skitch.h"

#include "base/error.h"

namespace purnel {

void SkitchInfo::declare(CommandSyntax& syntax) {
  syntax.about = "Show machine model, firmware, hoop size and status";
}

void SkitchStatus::declare(CommandSyntax& syntax) {
  syntax.about = "Show status and sewing progress";
}

void SkitchSettings::declare(CommandSyntax& syntax) {
  syntax.about =
      "Read the machine's settings bytes; with --log, add them to a file and show which bytes changed since "
      "the last line in it";
  syntax.option("label", label, "What you changed in Artspira since the last read");
  syntax.option("log", log);
}

void SkitchSend::declare(CommandSyntax& syntax) {
  syntax.about = "Convert an SVG and upload it";
  syntax.positional("input", input);
  syntax.flag("trace", trace, "Trace the design outline after upload");
  syntax.flag("sew", sew, "Start sewing after upload (and trace)");
}

void Skitch::declare(CommandSyntax& syntax) {
  syntax.about = "Talk to a Brother Skitch (PP1) over Bluetooth";
  syntax.option("name", machine_name, "Only connect to a machine whose Bluetooth name contains this");
  syntax.option("scan", scan, "Seconds to scan for the machine");
  add_commands(syntax, command);
}

int Skitch::run() const {
  throw Error("`purnel skitch` can't talk to the machine yet");
}

}  // namespace purnel

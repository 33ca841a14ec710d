#include "commands/usb.h"

#include "base/error.h"

namespace purnel {

void UsbList::declare(CommandSyntax& syntax) {
  syntax.about = "List the USB drives plugged in";
}

int UsbList::run() const {
  throw Error("`purnel usb` can't look for drives yet");
}

void UsbSend::declare(CommandSyntax& syntax) {
  syntax.about =
      "Write a design to the top of a drive: an SVG, sewn in the format its machine reads (or --format), or "
      "a machine file as it is. An EXP gets BERNINA's .inf thread colors beside it";
  syntax.positional("input", input);
  syntax.option("to", to, "The drive: its name or where it's mounted. Without it, the one drive plugged in");
  syntax.option("format", format,
                "The machine file to write (pes, dst, exp, jef, vp3, pec). For an SVG without it: the format "
                "of the machine it's set up for, else PES");
  syntax.flag("eject", eject, "Eject the drive afterwards");
}

int UsbSend::run() const {
  throw Error("`purnel usb` can't write to drives yet");
}

void Usb::declare(CommandSyntax& syntax) {
  syntax.about = "Send to a USB stick, or a machine plugged in by its USB cable that shows up as a drive";
  add_commands(syntax, command);
}

int Usb::run() const {
  return std::visit([](const auto& chosen) { return chosen.run(); }, command);
}

}  // namespace purnel

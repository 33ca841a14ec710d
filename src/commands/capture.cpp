#include "commands/capture.h"

#include "base/error.h"

namespace purnel {

void Capture::declare(CommandSyntax& syntax) {
  syntax.about =
      "List the Skitch conversation in a Bluetooth recording of Artspira (iPhone PacketLogger .pklg, or "
      "Android btsnoop_hci.log), to work out undocumented commands such as the machine settings";
  syntax.positional("file", file);
  syntax.flag("all", all, "Also the upload's data chunks and the status polling");
  syntax.flag("raw", raw, "Every ATT write, read and notification, not just the Skitch's");
}

int Capture::run() const {
  throw Error("`purnel capture` can't read recordings yet");
}

}  // namespace purnel

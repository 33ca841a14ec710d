#include "commands/capture.h"

#include "base/error.h"

namespace purnel {

void Capture::declare(CommandSpec& spec) {
  spec.about =
      "List the Skitch conversation in a Bluetooth recording of Artspira (iPhone PacketLogger .pklg, or "
      "Android btsnoop_hci.log), to work out undocumented commands such as the machine settings";
  spec.positional("file", file);
  spec.flag("all", all, "Also the upload's data chunks and the status polling");
  spec.flag("raw", raw, "Every ATT write, read and notification, not just the Skitch's");
}

int Capture::run() const {
  throw Error("`purnel capture` can't read recordings yet");
}

}  // namespace purnel

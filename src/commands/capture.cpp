#include "commands/capture.h"

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "commands/steps/messages.h"
#include "delivery/recording/listing.h"

namespace purnel {

void Capture::declare(CommandSyntax& syntax) {
  syntax.about =
      "List the Skitch conversation in a Bluetooth recording of Artspira (iPhone PacketLogger .pklg, or "
      "Android btsnoop_hci.log), to work out undocumented commands such as the machine settings";
  syntax.positional("file", file, "The recording");
  syntax.flag("all", all, "Also the upload's data chunks and the status polling");
  syntax.flag("raw", raw, "Every ATT write, read and notification, not just the Skitch's");
}

int Capture::run() const {
  std::vector<AttOp> ops = read_capture(read_file(file));
  if (raw) {
    for (const AttOp& op : ops) list("{}", raw_line(op));
    return 0;
  }
  std::vector<SkitchMessage> messages = pair_exchanges(ops);
  if (messages.empty()) {
    throw Error(fmt::format("no Skitch traffic found in {} ({} ATT operations); try --raw", path_text(file),
                            ops.size()));
  }
  std::fputs(print_exchanges(messages, all).c_str(), stdout);
  return 0;
}

}  // namespace purnel

#include "commands/wlan.h"

#include "base/error.h"

namespace purnel {

void WlanFind::declare(CommandSyntax& syntax) {
  syntax.about = "Search this computer's network for machines that take designs";
  syntax
      .option("wait", wait,
              "Keep looking for up to this many seconds until one answers: a machine just switched on can "
              "take minutes to join the network")
      .value_name("SECONDS");
}

int WlanFind::run() const {
  throw Error("`purnel wlan` can't search the network yet");
}

void WlanInfo::declare(CommandSyntax& syntax) {
  syntax.about = "What a machine says about itself, and its memory";
  syntax.positional("host", host, "The machine's address (it shows it in Settings, Wireless LAN › Others)");
}

int WlanInfo::run() const {
  throw Error("`purnel wlan` can't ask machines yet");
}

void WlanSend::declare(CommandSyntax& syntax) {
  syntax.about =
      "Send a design: an SVG (sewn as PES with its saved settings) or a .pes, .dst, .phc, .phx or .pen file "
      "as it is";
  syntax.positional("input", input);
  syntax.option("to", to, "The machine's address. Without it, the one machine found on the network");
}

int WlanSend::run() const {
  throw Error("`purnel wlan` can't send designs yet");
}

void Wlan::declare(CommandSyntax& syntax) {
  syntax.about = "Send to a Brother or Baby Lock machine with Wireless LAN, over this computer's network";
  add_commands(syntax, command);
}

int Wlan::run() const {
  return std::visit([](const auto& chosen) { return chosen.run(); }, command);
}

}  // namespace purnel

#include "commands/machines.h"

#include <fmt/core.h>

#include "base/numbers.h"
#include "commands/steps/messages.h"
#include "params/machines/machines.h"

namespace purnel {

namespace {

std::string_view link_words(std::string_view link) {
  if (link == "skitch") return "Bluetooth (Brother Skitch)";
  if (link == "brother-wlan") return "Wi-Fi and USB cable (Brother, Baby Lock Wireless LAN)";
  if (link == "brother-usb") return "USB cable (Brother, Baby Lock)";
  return "";
}

std::string facts(const MachineProfile& machine) {
  std::string text = "hoops ";
  for (const HoopSize& hoop : machine.hoops) {
    if (&hoop != &machine.hoops.front()) text += ", ";
    text += hoop_size_text(hoop);
  }
  text += " mm";
  if (machine.format) text += "; reads ." + *machine.format;
  if (machine.min_stitch_mm) text += "; min stitch " + short_number_text(*machine.min_stitch_mm) + " mm";
  if (machine.lock) text += "; lock " + lock_spec_text(*machine.lock);
  std::string_view link = machine.link ? link_words(*machine.link) : "";
  if (!link.empty()) text += fmt::format("; sends over {}", link);
  if (machine.tested) text += "; sewn from Purnel";
  return text;
}

}  // namespace

void Machines::declare(CommandSyntax& syntax) {
  syntax.about = "List the machines a design can be set up for (`--machine`)";
}

int Machines::run() const {
  for (const MachineProfile& machine : machine_table()) {
    list("{:<15} {}\n{:<15} {}", machine.id, machine.name, "", facts(machine));
  }
  return 0;
}

}  // namespace purnel

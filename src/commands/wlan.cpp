#include "commands/wlan.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "base/error.h"
#include "base/files/paths.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "checks/hoop_fit.h"
#include "commands/steps/design_checks.h"
#include "commands/steps/load_input.h"
#include "commands/steps/messages.h"
#include "delivery/wlan/client.h"
#include "delivery/wlan/search.h"
#include "formats/machine_design.h"
#include "geom/box.h"
#include "output/machine_files.h"

namespace purnel {

namespace {

std::vector<FoundMachine> search(const WlanClient& client) {
  say("searching this network for machines…");
  return find_machines(client);
}

std::string only_machine(const WlanClient& client) {
  std::vector<FoundMachine> found = search(client);
  if (found.empty()) throw Error("no machine found on this network: give its address with --to");
  if (found.size() == 1) return found.front().host;
  std::string message = "more than one machine found; pick one with --to:";
  for (const FoundMachine& machine : found)
    message += '\n' + describe_wlan_machine(machine.host, machine.info);
  throw Error(message);
}

struct Payload {
  std::string file_name;
  Bytes bytes;
  std::optional<Point> size;  // of a design that was stitched here
};

Payload sewn_payload(const std::filesystem::path& input) {
  Document document = load_input(input);
  StitchedDesign design = plan_for_sending(document);
  return {document.name + ".pes", write_machine_file(design, "pes", writer_options(document.settings)),
          box_size(design.extent().value())};
}

Payload unchanged_payload(const std::filesystem::path& input) {
  const std::string ending = format_of(input);
  if (!is_wlan_format(ending)) throw Error(fmt::format("send an .svg, or a {} file", wlan_formats_text()));
  Bytes bytes = read_input(input);
  const std::string format = told_format(bytes, ending);
  std::string name = format == ending ? path_text(input.filename()) : design_name(input) + '.' + format;
  return {std::move(name), std::move(bytes), std::nullopt};
}

void require_fit(Point size, const MachineInfo& machine) {
  if (!machine.sewing_area) return;
  SizeMm area = *machine.sewing_area;
  if (!fits_area(size, {10 * area.width, 10 * area.height})) {
    throw Error(fmt::format("the design is {} and {} sews at most {}",
                            SizeMm{size.x / 10, size.y / 10}.text(), machine_display_name(machine),
                            area.text()));
  }
}

}  // namespace

void WlanFind::declare(CommandSyntax& syntax) {
  syntax.about = "Search this computer's network for machines that take designs";
  syntax
      .option("wait", wait,
              "Keep looking for up to this many seconds until one answers: a machine just switched on can "
              "take minutes to join the network")
      .value_name("SECONDS");
}

int WlanFind::run() const {
  using Clock = std::chrono::steady_clock;
  constexpr std::uint64_t longest_wait = 24 * 60 * 60;
  constexpr Clock::duration longest_pause = std::chrono::seconds(20);

  WlanClient client = new_wlan_client();
  Clock::time_point deadline = Clock::now() + std::chrono::seconds(std::min(wait.value_or(0), longest_wait));
  std::vector<FoundMachine> found = search(client);
  while (found.empty()) {
    Clock::time_point now = Clock::now();
    if (now >= deadline) {
      throw Error(
          "no machine found. Is it on and awake, with Wireless LAN Enable on and joined to the same "
          "(2.4 GHz) network? You can also give its address (Settings, Wireless LAN › Others on the "
          "machine).");
    }
    std::this_thread::sleep_for(std::min(deadline - now, longest_pause));
    found = search(client);
  }
  for (const FoundMachine& machine : found) list("{}", describe_wlan_machine(machine.host, machine.info));
  return 0;
}

void WlanInfo::declare(CommandSyntax& syntax) {
  syntax.about = "What a machine says about itself, and its memory";
  syntax.positional("host", host, "The machine's address (it shows it in Settings, Wireless LAN › Others)");
}

int WlanInfo::run() const {
  WlanClient client = new_wlan_client();
  MachineInfo machine = client.machine_info(host);
  list("{}", describe_wlan_machine(host, machine));
  if (!machine.takes_designs) list("takes designs: no (its transfer is off)");
  if (machine.postsize) list("largest file: {}", human_size(*machine.postsize));
  PocketStatus pocket = client.pocket_status(host);
  list("Wi-Fi pocket: {} free of {}; {} design{} in it", human_size(pocket.upload_freesize),
       human_size(pocket.upload_size), pocket.file_names.size(), pocket.file_names.size() == 1 ? "" : "s");
  return 0;
}

void WlanSend::declare(CommandSyntax& syntax) {
  syntax.about =
      "Send a design: an SVG (sewn as PES with its saved settings) or a .pes, .dst, .phc, .phx or .pen file "
      "as it is";
  syntax.positional("input", input, "An SVG drawing, or a machine file (PES, DST, PHC, PHX or PEN)");
  syntax.option("to", to, "The machine's address. Without it, the one machine found on the network");
}

int WlanSend::run() const {
  WlanClient client = new_wlan_client();
  Payload payload = format_of(input) == "svg" ? sewn_payload(input) : unchanged_payload(input);
  std::string host = to ? *to : only_machine(client);
  MachineInfo machine = client.machine_info(host);
  if (payload.size) require_fit(*payload.size, machine);
  say("sending {} ({}) to {}…", payload.file_name, human_size(payload.bytes.size()),
      machine_display_name(machine));
  std::optional<std::string> pocket_name = client.send_design(host, payload.file_name, payload.bytes);
  list("sent: it's in the machine's Wi-Fi pocket{}", pocket_name ? " as " + printable(*pocket_name) : "");
  return 0;
}

void Wlan::declare(CommandSyntax& syntax) {
  syntax.about = "Send to a Brother or Baby Lock machine with Wireless LAN, over this computer's network";
  add_commands(syntax, command);
}

int Wlan::run() const {
  return std::visit([](const auto& chosen) { return chosen.run(); }, command);
}

}  // namespace purnel

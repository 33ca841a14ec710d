/*
 * Builds the table of embroidery machines from embedded JSON and looks machines up in it.
 * `machine_table` parses the text on first use, and `machines_from_json` keeps the entries that
 * `machine_profile_from_json` accepts. An entry needs a well-formed id, a name and at least one
 * readable hoop; most other facts are simply left unset when they don't fit. `find_machine`
 * returns pointers into the table, so callers don't own what they get.
 */
#include "params/machines/machines.h"

#include <algorithm>

#include "base/embedded.h"
#include "base/encodings/json.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

using nlohmann::json;

std::vector<HoopSize> hoops_from_json(const json& entry) {
  std::vector<HoopSize> hoops;
  const json& list = member(entry, "hoops");
  if (!list.is_array()) return hoops;
  for (const json& item : list) {
    if (!item.is_string()) continue;
    std::optional<HoopSize> hoop = parse_hoop_size(item.get_ref<const std::string&>());
    // Compares with the tolerance of `has_hoop`, so "130x180" and "130X180" give one hoop.
    if (hoop && !has_hoop(hoops, *hoop)) hoops.push_back(*hoop);
  }
  return hoops;
}

std::optional<double> min_stitch_from_json(const json& entry) {
  const json& number = member(entry, "min_stitch_mm");
  if (!number.is_number()) return std::nullopt;
  double value = number.get<double>();
  // A value out of range counts as unknown and isn't moved to a bound.
  return value >= 0.1 && value <= 1.0 ? std::optional(value) : std::nullopt;
}

std::optional<std::string> link_from_json(const json& entry) {
  std::string link = ascii_lower(text_member(entry, "link"));
  bool known = link == "brother-wlan" || link == "brother-usb" || link == "skitch";
  return known ? std::optional(link) : std::nullopt;
}

}  // namespace

std::optional<MachineProfile> machine_profile_from_json(const json& entry) {
  if (!entry.is_object()) return std::nullopt;
  MachineProfile machine;
  machine.id = text_member(entry, "id");
  machine.name = trim(text_member(entry, "name"));
  machine.hoops = hoops_from_json(entry);
  // This has to come before the default hoop is chosen, because `hoops[0]` needs a list that isn't
  // empty.
  if (!is_machine_id(machine.id) || machine.name.empty() || machine.hoops.empty()) return std::nullopt;

  std::optional<HoopSize> usual_hoop = parse_hoop_size(text_member(entry, "default_hoop"));
  // The named default counts only if it is one of the machine's hoops. With 100x100 and 130x180 in
  // the list, "200x200" falls back to 100x100.
  machine.default_hoop = usual_hoop && has_hoop(machine.hoops, *usual_hoop) ? *usual_hoop : machine.hoops[0];
  machine.brand = trim(text_member(entry, "brand"));
  machine.format = format_for_extension(text_member(entry, "format"));
  machine.min_stitch_mm = min_stitch_from_json(entry);
  machine.lock = lock_spec_from_json(member(entry, "lock"));
  machine.link = link_from_json(entry);
  machine.source = text_member(entry, "source");
  // Only a JSON `true` equals `true` here; 1 or "yes" leaves the machine untested.
  machine.tested = member(entry, "tested") == true;
  std::string based_on = text_member(entry, "based_on");
  // Only the form of the id is checked, not whether the table has such a machine.
  if (is_machine_id(based_on)) machine.based_on = based_on;
  return machine;
}

std::vector<MachineProfile> machines_from_json(const json& value) {
  std::vector<MachineProfile> machines;
  const json& entries = member(value, "machines");
  if (!entries.is_array()) return machines;
  for (const json& entry : entries) {
    std::optional<MachineProfile> machine = machine_profile_from_json(entry);
    // The first entry with an id wins, and later ones are skipped.
    if (!machine || std::ranges::find(machines, machine->id, &MachineProfile::id) != machines.end()) continue;
    machines.push_back(std::move(*machine));
  }
  return machines;
}

bool is_machine_id(std::string_view text) {
  auto fits = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-'; };
  return !text.empty() && std::ranges::all_of(text, fits);
}

const std::vector<MachineProfile>& machine_table() {
  // Initialized once, even when several threads ask at the same time, and constant afterwards, so
  // pointers into it stay valid. The `false` makes the parser return a discarded value for
  // malformed text where it would otherwise throw.
  static const std::vector<MachineProfile> machines =
      machines_from_json(json::parse(embedded_text("params/machines/machines.json"), nullptr, false));
  return machines;
}

const MachineProfile* find_machine(std::string_view text) {
  text = trim(text);
  const std::vector<MachineProfile>& machines = machine_table();
  // Ids are tried before names, so a name spelt like another machine's id can't hide that machine.
  auto found = std::ranges::find(machines, text, &MachineProfile::id);
  if (found == machines.end()) {
    found = std::ranges::find(machines, ascii_lower(text),
                              [](const MachineProfile& machine) { return ascii_lower(machine.name); });
  }
  return found == machines.end() ? nullptr : &*found;
}

std::string unknown_machine_text(std::string_view text) {
  return "unknown machine '" + std::string(text) + "' (see `purnel machines`)";
}

std::optional<std::string_view> format_for_extension(std::string_view extension) {
  constexpr std::string_view formats[] = {"pes", "pec", "dst", "exp", "jef", "vp3", "pen"};
  auto format = std::ranges::find(formats, ascii_lower(extension));
  // The result views a literal in `formats`, not the lowered copy of the argument, so it outlives
  // the call.
  return format == std::end(formats) ? std::nullopt : std::optional(*format);
}

}  // namespace purnel

#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "params/machines/hoop.h"
#include "params/machines/lock.h"

namespace purnel {

/// What the program knows of an embroidery machine.
struct MachineProfile {
  std::string id;  // see `is_machine_id`
  std::string brand;
  std::string name;
  std::vector<HoopSize> hoops;  // at least one
  HoopSize default_hoop;
  std::optional<std::string> format;  // "pes", "pec", "dst", "exp", "jef", "vp3" or "pen"
  std::optional<double> min_stitch_mm;
  std::optional<std::string> link;  // how designs reach it: "brother-wlan", "brother-usb" or "skitch"
  std::string source;               // where these facts come from
  bool tested = false;              // whether sending to it was tried on a real machine
  std::optional<LockSpec> lock;
  std::optional<std::string> based_on;  // id of the profile it derives from
};

/// The machines of `machines.json`, in its order.
const std::vector<MachineProfile>& machine_table();

/// Whether a text has the form of an id: a to z, 0 to 9 and "-".
bool is_machine_id(std::string_view text);

/// By id, else by name whatever the case of its ASCII letters; null when there is none.
const MachineProfile* find_machine(std::string_view text);

/// For the user who named one that there isn't.
std::string unknown_machine_text(std::string_view text);

/// The format word of a machine file's extension ("PES" gives "pes").
std::optional<std::string_view> format_for_extension(std::string_view extension);

/// The entries of {"machines": […]} that pass their checks, each id once.
std::vector<MachineProfile> machines_from_json(const nlohmann::json& value);
std::optional<MachineProfile> machine_profile_from_json(const nlohmann::json& entry);

}  // namespace purnel

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

struct SizeMm {
  double width = 0;
  double height = 0;

  /// "130 × 180 mm"
  std::string text() const;
};

/// What a machine says about itself. Its texts are as they came: see `printable`.
struct MachineInfo {
  std::string name;
  std::optional<std::int64_t> model;
  std::string version;  // of its firmware
  std::string serial;
  std::optional<SizeMm> sewing_area;
  std::optional<std::uint64_t> postsize;  // the largest file that it takes, in bytes
  bool takes_designs = false;
};

/// Reads the answer to GET /info. Only what is no JSON throws; a value that is missing, or of another kind,
/// stays unknown.
///
///     {"name": "Attic", "model": 56, "version": "1.73", "serial": "A1", "apis": {"pedxml": {"version": 1}},
///      "features": {"embwidth": 1300, "embheight": 1800, "postsize": 3145728}}
MachineInfo parse_info_json(std::string_view answer);

std::string machine_display_name(const MachineInfo& info);

/// Its line in a list of machines.
std::string describe_wlan_machine(std::string_view host, const MachineInfo& info);

}  // namespace purnel

#pragma once

#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string_view>

namespace purnel {

/// What a machine and a cloth can take, in mm (`thickest_thread`: mm of thread on a square mm).
struct CheckLimits {
  double narrowest_satin = 1.0;
  double widest_satin = 7.0;
  double smallest_fill = 1.5;
  double narrowest_fill = 2.5;
  double smallest_letters = 4.0;
  double narrowest_gap = 1.0;
  double hoop_room = 3.0;
  double longest_jump = 12.1;
  double shortest_piece = 2.0;
  double thickest_thread = 20.0;
  double longest_stitch = 12.1;
  friend bool operator==(const CheckLimits&, const CheckLimits&) = default;
};

/// One limit as it is explained to a person, with the range that a given value is brought into.
struct LimitSpec {
  std::string_view key;
  std::string_view label;
  std::string_view unit = "mm";
  std::string_view help;
  double min = 0;
  double max = 0;
  double CheckLimits::*value = nullptr;
};

struct LimitGroup {
  std::string_view name;
  std::span<const LimitSpec> limits;
};

/// Every limit except `longest_stitch`, which belongs to the machine.
std::span<const LimitGroup> limit_groups();

/// The defaults with the numbers of a JSON object over them; whatever it doesn't know is ignored.
CheckLimits limits_from_json(const nlohmann::json& value);

}  // namespace purnel

#pragma once

#include <optional>
#include <string_view>

namespace purnel {

/// Width and height in mm.
struct HoopSize {
  double width = 100;
  double height = 100;
  friend bool operator==(const HoopSize&, const HoopSize&) = default;
};

/// "130x180", also with "X" or "×"; each side from 10 to 1000.
std::optional<HoopSize> parse_hoop_size(std::string_view text);

}  // namespace purnel

#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace purnel {

/// Width and height in mm.
struct HoopSize {
  double width = 100;
  double height = 100;
  friend bool operator==(const HoopSize&, const HoopSize&) = default;
};

/// "130x180", also with "X" or "×" and blanks around the sides; each side from 10 to 1000.
std::optional<HoopSize> parse_hoop_size(std::string_view text);

/// For the user who wrote one that can't be read.
inline constexpr const char* hoop_size_advice = "use WIDTHxHEIGHT in mm, e.g. 130x180, each side 10 to 1000";

/// Whether `hoop` is one of these; sizes that differ by up to 0.005 mm are the same.
bool has_hoop(std::span<const HoopSize> hoops, const HoopSize& hoop);

/// "130x180", with at most three decimals.
std::string hoop_size_text(const HoopSize& hoop);

}  // namespace purnel

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

enum class LockStyle : std::uint8_t { None, Back, Triangle };

/// The small stitches that hold a thread where it starts and ends.
struct LockSpec {
  LockStyle style = LockStyle::Back;
  double length_mm = 0.4;
  std::uint32_t count = 4;
  friend bool operator==(const LockSpec&, const LockSpec&) = default;
};

/// "none", "back", "triangle" or "STYLE:MM:COUNT"; the values are brought into their ranges.
std::optional<LockSpec> parse_lock_spec(std::string_view text);
std::string lock_spec_text(const LockSpec& lock);

}  // namespace purnel

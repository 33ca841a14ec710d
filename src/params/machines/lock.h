#pragma once

#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

enum class LockStyle : std::uint8_t { None, Back, Triangle };

/// The small stitches that hold a thread where it starts and ends.
///
/// Every reader here gives a length of 0.2 to 2 mm and a count of whole rounds, at most 12: a back lock
/// goes there and back (2), a triangle has three sides.
struct LockSpec {
  LockStyle style = LockStyle::Back;
  double length_mm = 0.4;
  std::uint32_t count = 4;
  friend bool operator==(const LockSpec&, const LockSpec&) = default;
};

std::optional<LockStyle> parse_lock_style(std::string_view word);

/// "none", "back", "triangle", "STYLE:MM" or "STYLE:MM:COUNT"; the values are brought into their ranges.
std::optional<LockSpec> parse_lock_spec(std::string_view text);

/// "none" or "STYLE:MM:COUNT".
std::string lock_spec_text(const LockSpec& lock);

/// A text as above, or an object of "style", "length_mm" and "count", where `defaults` fills the gaps.
std::optional<LockSpec> lock_spec_from_json(const nlohmann::json& value, const LockSpec& defaults = {});

}  // namespace purnel

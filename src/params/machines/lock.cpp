/*
 * Reads lock stitches from text such as "back:0.4:4" or from JSON, and writes them as text. Both
 * readers settle the style first, then length and count, and end in `normalized`, which brings the
 * values into range. A word, number or type that can't be read rejects the whole lock.
 */
#include "params/machines/lock.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr double default_length = LockSpec{}.length_mm;

std::uint32_t default_count(LockStyle style) {
  return style == LockStyle::Triangle ? 6 : 4;
}

LockSpec normalized(LockStyle style, double length_mm, std::uint32_t count) {
  constexpr std::uint32_t most = 12;
  // NaN would pass through the clamp below, and infinity would become the longest length, so both
  // fall back to the default.
  if (!std::isfinite(length_mm)) length_mm = default_length;
  std::uint32_t round = style == LockStyle::Triangle ? 3 : 2;
  count = std::clamp(count, round, most);
  // Rounds up to whole rounds: a triangle of 4 gives (4 + 2) / 3 * 3 = 6, a back lock of 5 gives
  // 6. The clamp before it keeps the sum from overflowing, and 12 is a multiple of both 2 and 3,
  // so the cap is whole rounds too.
  count = std::min((count + round - 1) / round * round, most);
  return {style, std::clamp(length_mm, 0.2, 2.0), count};
}

}  // namespace

std::optional<LockStyle> parse_lock_style(std::string_view word) {
  std::string lower = ascii_lower(trim(word));
  if (lower == "off" || lower == "none") return LockStyle::None;
  if (lower == "back" || lower == "backtack" || lower == "back-and-forth") return LockStyle::Back;
  if (lower == "triangle") return LockStyle::Triangle;
  return std::nullopt;
}

std::optional<LockSpec> parse_lock_spec(std::string_view text) {
  std::vector<std::string_view> parts = split(text, ':');
  std::optional<LockStyle> style = parse_lock_style(parts[0]);
  if (!style) return std::nullopt;
  double length_mm = default_length;
  // The style decides the count that isn't given: "triangle" alone means 6 stitches, "back" alone
  // 4.
  std::uint32_t count = default_count(*style);
  if (parts.size() > 1) {
    std::optional<double> given = parse_number(parts[1]);
    if (!given) return std::nullopt;
    length_mm = *given;
  }
  if (parts.size() > 2) {
    std::optional<std::uint32_t> given = parse_whole<std::uint32_t>(parts[2]);
    if (!given) return std::nullopt;
    count = *given;
  }
  return normalized(*style, length_mm, count);
}

std::string lock_spec_text(const LockSpec& lock) {
  if (lock.style == LockStyle::None) return "none";
  std::string style = lock.style == LockStyle::Triangle ? "triangle" : "back";
  return style + ":" + short_number_text(lock.length_mm) + ":" + std::to_string(lock.count);
}

std::optional<LockSpec> lock_spec_from_json(const nlohmann::json& value, const LockSpec& defaults) {
  if (value.is_string()) return parse_lock_spec(value.get_ref<const std::string&>());
  if (!value.is_object()) return std::nullopt;
  // Gaps are filled from `defaults`, not by style: {"style": "triangle"} over a count of 4 keeps
  // the 4, which `normalized` then raises to 6.
  LockSpec lock = defaults;
  if (auto style = value.find("style"); style != value.end()) {
    if (!style->is_string()) return std::nullopt;
    std::optional<LockStyle> given = parse_lock_style(style->get_ref<const std::string&>());
    if (!given) return std::nullopt;
    lock.style = *given;
  }
  if (auto length_mm = value.find("length_mm"); length_mm != value.end()) {
    if (!length_mm->is_number()) return std::nullopt;
    lock.length_mm = length_mm->get<double>();
  }
  if (auto count = value.find("count"); count != value.end()) {
    // The range is checked before the conversion, which would wrap 4294967297 to 1.
    if (!count->is_number_integer() || *count < 0 || *count > 0xffffffff) return std::nullopt;
    lock.count = count->get<std::uint32_t>();
  }
  return normalized(lock.style, lock.length_mm, lock.count);
}

}  // namespace purnel

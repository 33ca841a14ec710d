/*
 * Turns hoop sizes into text and back, and looks a size up in a list with a small tolerance in
 * place of exact equality.
 */
#include "params/machines/hoop.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

// NaN fails both comparisons, so it is refused like a side out of range.
std::optional<double> parse_side(std::string_view text) {
  std::optional<double> side = parse_number(trim(text));
  return side && *side >= 10 && *side <= 1000 ? side : std::nullopt;
}

}  // namespace

std::optional<HoopSize> parse_hoop_size(std::string_view text) {
  constexpr std::string_view times = "×";
  std::size_t letter = text.find_first_of("xX");
  std::size_t sign = text.find(times);
  if (letter == text.npos && sign == text.npos) return std::nullopt;
  // `npos` is the largest value, so the comparison and `min` find the separator that comes first
  // even when the other is absent. "×" takes more than one byte in UTF-8, and skipping just one
  // would leave a stray byte before the height.
  std::size_t separator_size = letter < sign ? 1 : times.size();
  std::size_t at = std::min(letter, sign);
  std::optional<double> width = parse_side(text.substr(0, at));
  std::optional<double> height = parse_side(text.substr(at + separator_size));
  if (!width || !height) return std::nullopt;
  return HoopSize{*width, *height};
}

bool has_hoop(std::span<const HoopSize> hoops, const HoopSize& hoop) {
  constexpr double close = 0.005;
  return std::ranges::any_of(hoops, [&](const HoopSize& other) {
    return std::abs(other.width - hoop.width) <= close && std::abs(other.height - hoop.height) <= close;
  });
}

std::string hoop_size_text(const HoopSize& hoop) {
  return short_number_text(hoop.width) + "x" + short_number_text(hoop.height);
}

}  // namespace purnel

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

struct Rgb {
  std::uint8_t r = 0;
  std::uint8_t g = 0;
  std::uint8_t b = 0;
  friend auto operator<=>(const Rgb&, const Rgb&) = default;
};

/// "#rrggbb".
std::string hex_text(Rgb colour);

/// Six hexadecimal digits after any number of "#"; no names, no three-digit form.
std::optional<Rgb> parse_hex_color(std::string_view text);

/// Two hexadecimal digits, or "+" and one.
std::optional<std::uint8_t> parse_hex_byte(std::string_view text);

}  // namespace purnel

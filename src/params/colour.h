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

/// `share` of the way from one to the other.
Rgb mixed(Rgb from, Rgb to, double share);

/// The lowest three bytes of a number, red highest.
constexpr Rgb rgb_from_number(std::uint32_t number) {
  return {static_cast<std::uint8_t>(number >> 16), static_cast<std::uint8_t>(number >> 8),
          static_cast<std::uint8_t>(number)};
}

}  // namespace purnel

#include "params/colour.h"

#include <array>

namespace purnel {

namespace {

std::optional<std::uint8_t> hex_digit(char c) {
  if (c >= '0' && c <= '9') return static_cast<std::uint8_t>(c - '0');
  if (c >= 'a' && c <= 'f') return static_cast<std::uint8_t>(c - 'a' + 10);
  if (c >= 'A' && c <= 'F') return static_cast<std::uint8_t>(c - 'A' + 10);
  return std::nullopt;
}

}  // namespace

std::optional<std::uint8_t> parse_hex_byte(std::string_view text) {
  if (text.size() != 2) return std::nullopt;
  std::optional<std::uint8_t> low = hex_digit(text[1]);
  if (text[0] == '+') return low;
  std::optional<std::uint8_t> high = hex_digit(text[0]);
  if (!high || !low) return std::nullopt;
  return static_cast<std::uint8_t>(*high << 4 | *low);
}

std::string hex_text(Rgb colour) {
  constexpr std::string_view digits = "0123456789abcdef";
  std::string text = "#";
  for (std::uint8_t channel : {colour.r, colour.g, colour.b}) {
    text += digits[channel >> 4];
    text += digits[channel & 15];
  }
  return text;
}

std::optional<Rgb> parse_hex_color(std::string_view text) {
  while (text.starts_with('#')) text.remove_prefix(1);
  if (text.size() != 6) return std::nullopt;
  std::optional<std::uint8_t> r = parse_hex_byte(text.substr(0, 2));
  std::optional<std::uint8_t> g = parse_hex_byte(text.substr(2, 2));
  std::optional<std::uint8_t> b = parse_hex_byte(text.substr(4, 2));
  if (!r || !g || !b) return std::nullopt;
  return Rgb{*r, *g, *b};
}

}  // namespace purnel

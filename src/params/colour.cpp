/*
 * Converts colours to and from hexadecimal text and blends them, channel by channel.
 */
#include "params/colour.h"

#include <cmath>

#include "base/numbers.h"
#include "base/text/ascii.h"

namespace purnel {

std::string hex_text(Rgb colour) {
  return "#" + hex_byte(colour.r) + hex_byte(colour.g) + hex_byte(colour.b);
}

// Expects a share from 0 to 1, beyond which a channel could leave its byte. Halfway from 0 to 255
// is 127.5, rounded to 128.
Rgb mixed(Rgb from, Rgb to, double share) {
  auto mix = [share](std::uint8_t a, std::uint8_t b) {
    return static_cast<std::uint8_t>(std::lround(std::lerp(a, b, share)));
  };
  return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)};
}

std::optional<Rgb> parse_hex_color(std::string_view text) {
  while (text.starts_with('#')) text.remove_prefix(1);
  if (text.size() != 6) return std::nullopt;
  std::optional<std::uint32_t> r = parse_hex(text.substr(0, 2));
  std::optional<std::uint32_t> g = parse_hex(text.substr(2, 2));
  std::optional<std::uint32_t> b = parse_hex(text.substr(4, 2));
  // One unreadable pair rejects the whole colour.
  if (!r || !g || !b) return std::nullopt;
  return rgb_from_number(*r << 16 | *g << 8 | *b);
}

}  // namespace purnel

/*
 * Turns bytes into Base64 text and back. Both ways share one alphabet: the table for reading is
 * computed from it at compile time, so the two can't drift apart.
 */
#include "base/encodings/base64.h"

#include <array>

#include "base/error.h"

namespace purnel {

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
// One more than the highest digit value, 63, so it can't be mistaken for a digit.
constexpr std::uint8_t no_digit = 64;

constexpr auto digit_values = [] {
  std::array<std::uint8_t, 256> values{};
  values.fill(no_digit);
  for (std::uint8_t i = 0; i < alphabet.size(); ++i) values[static_cast<std::uint8_t>(alphabet[i])] = i;
  return values;
}();

}  // namespace

std::string base64_text(ByteView bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  ByteReader reader(bytes);
  while (!reader.at_end()) {
    std::size_t size = reader.remaining() < 3 ? reader.remaining() : 3;
    std::uint32_t group = 0;
    for (std::size_t i = 0; i < 3; ++i) group = group << 8 | (i < size ? reader.u8() : 0U);
    for (std::size_t i = 0; i < 4; ++i) text += i <= size ? alphabet[group >> (18 - 6 * i) & 63] : '=';
  }
  return text;
}

Bytes base64_bytes(std::string_view text) {
  if (text.size() % 4 != 0) throw Error("the Base64 text stops inside a group of four");
  // At most two "=" come off; one anywhere else is met in the loop as a foreign character.
  text.remove_suffix(text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0);
  Bytes bytes;
  bytes.reserve(text.size() * 3 / 4);
  std::uint32_t waiting = 0, waiting_bits = 0;
  for (std::uint8_t character : as_bytes(text)) {
    if (digit_values[character] == no_digit) throw Error("the Base64 text holds a foreign character");
    // For "TQ==", T is 19 and Q is 16: twelve bits wait, the upper eight make the byte 77, and
    // four stay behind.
    waiting = waiting << 6 | digit_values[character];
    waiting_bits += 6;
    if (waiting_bits < 8) continue;
    waiting_bits -= 8;
    bytes.push_back(static_cast<std::uint8_t>(waiting >> waiting_bits));
    waiting &= (1U << waiting_bits) - 1;
  }
  // The writer fills up with zero bits, so others can't come from it: "TQ==" passes, while "TR=="
  // leaves a 1 and is refused.
  if (waiting != 0) throw Error("the Base64 text ends in stray bits");
  return bytes;
}

}  // namespace purnel

/*
 * Turns bytes into Base64 text, three bytes to four characters.
 */
#include "base/base64.h"

namespace purnel {

std::string base64_text(ByteView bytes) {
  constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  ByteReader reader(bytes);
  while (!reader.at_end()) {
    std::size_t size = reader.remaining() < 3 ? reader.remaining() : 3;
    std::uint32_t group = 0;
    for (std::size_t i = 0; i < 3; ++i) group = group << 8 | (i < size ? reader.u8() : 0U);
    // `size` bytes fill `size` + 1 digits, and "=" the rest: the single byte 0x4D becomes "TQ==".
    for (std::size_t i = 0; i < 4; ++i) text += i <= size ? alphabet[group >> (18 - 6 * i) & 63] : '=';
  }
  return text;
}

}  // namespace purnel

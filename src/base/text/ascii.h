#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace purnel {

/// For a byte or a character; no locale has a say.
constexpr bool is_ascii_letter_or_digit(std::integral auto c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

/// The white space of XML.
constexpr bool is_xml_blank(std::integral auto c) {
  return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}

/// That of CSS and of data URLs, which has the form feed too.
constexpr bool is_ascii_blank(char c) {
  return is_xml_blank(c) || c == '\f';
}

enum class HexLetters : std::uint8_t { Small, Capital };

/// The two hexadecimal digits of a byte.
inline std::string hex_byte(std::uint8_t byte, HexLetters letters = HexLetters::Small) {
  std::string_view digits = letters == HexLetters::Small ? "0123456789abcdef" : "0123456789ABCDEF";
  return {digits[byte >> 4], digits[byte & 15]};
}

}  // namespace purnel

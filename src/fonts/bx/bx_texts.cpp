/*
 * Reads text out of a font file's header and tidies it for display. A value is found by its key,
 * limited in length, decoded as UTF-8 or else as Windows-1252, and trimmed; names also lose a copy
 * number at the end.
 */
#include "fonts/bx/bx_texts.h"

#include <algorithm>

#include "base/text/printable.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr std::size_t longest_header_text = 4096;

char32_t from_windows_1252(unsigned char byte) {
  constexpr std::u32string_view from_0x80 = U"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ";
  static_assert(from_0x80.size() == 0x20);
  // Outside 0x80 to 0x9F a byte is its own code point; 0x80 becomes the euro sign.
  return byte >= 0x80 && byte < 0xA0 ? from_0x80[byte - 0x80] : byte;
}

}  // namespace

std::string decode_bx_text(std::string_view bytes) {
  bytes = bytes.substr(0, bytes.find('\0'));
  std::string text;
  auto add = [&](char32_t c) {
    if (!is_control(c)) push_character(text, c);
  };
  if (is_utf8(bytes)) {
    while (!bytes.empty()) add(take_character(bytes));
  } else {
    for (char byte : bytes) add(from_windows_1252(static_cast<unsigned char>(byte)));
  }
  return text;
}

std::optional<std::string> bx_header_value(ByteView file, std::string_view key) {
  // Without a marker `find` gives `npos`, and the whole file is searched.
  std::string_view header = as_text(file).substr(0, as_text(file).find(bx_marker));
  std::size_t at = header.find(std::string(key) + '\0');
  if (at == header.npos) return std::nullopt;
  ByteReader reader(as_bytes(header.substr(at + key.size() + 1)));
  std::string_view bytes = reader.text(std::min<std::size_t>(reader.u32_le(), longest_header_text));
  std::string text(trim(decode_bx_text(bytes)));
  if (reader.ran_out() || text.empty()) return std::nullopt;
  return text;
}

std::string clean_font_name(std::string_view text) {
  text = trim(text);
  std::size_t open = text.rfind(" (");
  if (open == text.npos || !text.ends_with(')')) return std::string(text);
  // "Rose (12)" has 9 characters and `open` is 4, which leaves 9 - 4 - 3 = 2 digits, and "Rose" is
  // returned. "Rose (old)" stays whole.
  std::string_view number = text.substr(open + 2, text.size() - open - 3);
  bool is_copy = !number.empty() && number.find_first_not_of("0123456789") == number.npos;
  return std::string(is_copy ? trim(text.substr(0, open)) : text);
}

}  // namespace purnel

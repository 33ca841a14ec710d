/*
 * Turns the bytes of a file into clean-edged UTF-8 in two steps: `utf8_text` settles the encoding
 * and converts, then `file_text` trims both ends. Only bytes that are neither UTF-16 nor valid
 * UTF-8 reach `named_encoding`.
 */
#include "base/text/file_text.h"

#include <algorithm>

#include "base/text/ascii.h"
#include "base/text/icu.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

// Room for three times as much, 805,306,368 bytes, still fits the `int32_t` sizes of ICU. Longer
// text is passed on unconverted.
constexpr std::size_t longest_converted = std::size_t{256} << 20;

/// What the XML declaration says; else, and where it says UTF-8 of what is none, Windows-1252.
std::string named_encoding(std::string_view text) {
  constexpr std::string_view quotes = "\"'";
  std::string_view declaration = text.substr(0, text.find('>'));
  // Searching from "encoding" on skips the quotes around the version. Without that word the search
  // starts at `npos` and finds nothing.
  std::size_t start = declaration.find_first_of(quotes, declaration.find("encoding"));
  if (start != declaration.npos) {
    std::string_view name = declaration.substr(start + 1);
    name = name.substr(0, name.find_first_of(quotes));
    if (!name.empty() && !ascii_lower(name).starts_with("utf")) return std::string(name);
  }
  return "windows-1252";
}

/// Empty when the system doesn't know the encoding.
std::string converted(std::string_view text, const std::string& encoding) {
  std::string result(3 * text.size(), '\0');
  UErrorCode status = U_ZERO_ERROR;
  int32_t size = ucnv_convert("UTF-8", encoding.c_str(), result.data(), static_cast<int32_t>(result.size()),
                              text.data(), static_cast<int32_t>(text.size()), &status);
  result.resize(U_SUCCESS(status) ? static_cast<std::size_t>(size) : 0);
  return result;
}

std::string utf8_text(std::string_view text) {
  using namespace std::string_view_literals;
  if (text.size() > longest_converted) return std::string(text);
  // UTF-16 must be tried before UTF-8, because "<" and a zero byte are valid UTF-8 too. The `sv`
  // keeps the zero in the literal; without it, any text starting with "<" would match.
  if (text.starts_with("\xff\xfe") || text.starts_with("<\0"sv)) return converted(text, "UTF-16LE");
  if (text.starts_with("\xfe\xff") || text.starts_with("\0<"sv)) return converted(text, "UTF-16BE");
  if (is_utf8(text)) return std::string(text);
  std::string result = converted(text, named_encoding(text));
  return result.empty() ? converted(text, "windows-1252") : result;
}

}  // namespace

std::string file_text(ByteView file) {
  std::string text = utf8_text(as_text(file));
  // Done after conversion, since in UTF-16LE the last character may itself end in a zero byte. If
  // all is zeros, `npos + 1` is 0 and everything goes.
  text.erase(text.find_last_not_of('\0') + 1);
  if (text.starts_with("\uFEFF")) text.erase(0, 3);
  text.erase(text.begin(), std::ranges::find_if_not(text, is_xml_blank<char>));
  return text;
}

}  // namespace purnel

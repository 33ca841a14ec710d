/*
 * Reads, checks, splits and changes the case of UTF-8 text. `take_character` is the common step of
 * the loops that go by character: it cuts one off the front of a view, and `push_character` is its
 * counterpart for writing. ASCII is mostly handled without ICU's tables. Functions that return
 * views point into the caller's text, which must outlive them.
 */
#include "base/text/unicode.h"

#include <algorithm>
#include <memory>

#include "base/text/icu.h"

namespace purnel {

namespace {

// `mapping` is one of ICU's two UTF-8 case functions, which share a signature. Text grows at most
// threefold: "ΐ", 2 bytes, has a capital of three characters with 6 bytes. A result that fills the
// buffer exactly yields only a warning, which counts as success.
template <class Mapping>
std::string map_case(std::string_view text, const Mapping& mapping) {
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<UCaseMap, decltype(ucasemap_close)> rules(ucasemap_open("", 0U, &status), ucasemap_close);
  std::string result(3 * text.size(), '\0');  // no character grows by more
  int32_t size = mapping(rules.get(), result.data(), static_cast<int32_t>(result.size()), text.data(),
                         static_cast<int32_t>(text.size()), &status);
  return U_SUCCESS(status) ? result.substr(0, static_cast<std::size_t>(size)) : std::string(text);
}

// Bytes of longer UTF-8 sequences lie outside `from` to `to` whether `char` is signed or not, so
// they stay as they are.
std::string map_ascii(std::string_view text, char from, char to, int shift) {
  std::string result(text);
  for (char& c : result) {
    if (c >= from && c <= to) c = static_cast<char>(c + shift);
  }
  return result;
}

}  // namespace

bool is_white_space(char32_t c) {
  if (c < 0x80) return c == ' ' || (c >= 9 && c <= 13);
  return u_isUWhiteSpace(static_cast<UChar32>(c));
}

bool is_upper_case(char32_t c) {
  return u_isUUppercase(static_cast<UChar32>(c));
}

bool is_lower_case(char32_t c) {
  return u_isULowercase(static_cast<UChar32>(c));
}

bool is_letter_or_digit(char32_t c) {
  // Setting bit 0x20 folds capitals onto small letters: "Z", 0x5A, gives 0x7A. The neighbours "@"
  // and "[" give 0x60 and 0x7B, just outside the range.
  if (c < 0x80) return (c >= '0' && c <= '9') || ((c | 0x20) >= 'a' && (c | 0x20) <= 'z');
  auto character = static_cast<UChar32>(c);
  // The alphabetic property leaves out digits, hence the mask for numbers, which also lets in such
  // as "²".
  return u_isUAlphabetic(character) || (U_GET_GC_MASK(character) & U_GC_N_MASK) != 0;
}

char32_t take_character(std::string_view& text) {
  int32_t position = 0;
  // No character is longer than 4 bytes, and the cap keeps the cast in range for a text of any
  // size.
  auto length = static_cast<int32_t>(std::min<std::size_t>(text.size(), 4));
  UChar32 c = 0;
  U8_NEXT(text.data(), position, length, c);
  // Even bad input moves `position` by at least one byte, which is what lets the loops of the
  // callers end.
  text.remove_prefix(static_cast<std::size_t>(position));
  return c < 0 ? 0xFFFD : static_cast<char32_t>(c);
}

void push_character(std::string& text, char32_t c) {
  char buffer[4];
  int32_t size = 0;
  UBool failed = false;
  U8_APPEND(buffer, size, 4, static_cast<UChar32>(c), failed);
  // Surrogates and values above U+10FFFF have no UTF-8 form.
  if (failed) {
    text += "\uFFFD";
  } else {
    text.append(buffer, static_cast<std::size_t>(size));
  }
}

bool is_ascii(std::string_view text) {
  return std::all_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

std::size_t character_count(std::string_view text) {
  // Counts the bytes that don't have the form 10xxxxxx: of "é", C3 A9, only C3.
  auto begins_character = [](char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; };
  return static_cast<std::size_t>(std::count_if(text.begin(), text.end(), begins_character));
}

bool is_utf8(std::string_view text) {
  while (!text.empty()) {
    // ASCII bytes skip the decoder, which matters for long texts as this is run over whole files.
    if (static_cast<unsigned char>(text[0]) < 0x80) {
      text.remove_prefix(1);
      continue;
    }
    int32_t position = 0;
    auto length = static_cast<int32_t>(std::min<std::size_t>(text.size(), 4));
    UChar32 c = 0;
    U8_NEXT(text.data(), position, length, c);
    if (c < 0) return false;
    text.remove_prefix(static_cast<std::size_t>(position));
  }
  return true;
}

std::string repaired_utf8(std::string_view text) {
  if (is_utf8(text)) return std::string(text);
  std::string result;
  while (!text.empty()) push_character(result, take_character(text));
  return result;
}

std::string_view trim(std::string_view text) {
  while (!text.empty()) {
    std::string_view rest = text;
    if (!is_white_space(take_character(rest))) break;
    text = rest;
  }
  // From the end, a character is found by stepping back over its continuation bytes. With "a" and
  // U+3000, 4 bytes in all, `start` goes from 3 to 1, and cutting there leaves "a".
  while (!text.empty()) {
    std::size_t start = text.size() - 1;
    while (start > 0 && (static_cast<unsigned char>(text[start]) & 0xC0) == 0x80) --start;
    std::string_view last = text.substr(start);
    if (!is_white_space(take_character(last))) break;
    text = text.substr(0, start);
  }
  return text;
}

std::vector<std::string_view> split_white_space(std::string_view text) {
  std::vector<std::string_view> pieces;
  // Where the current piece begins, or null between pieces. It is a pointer because `text` itself
  // shrinks with each character.
  const char* start = nullptr;
  while (!text.empty()) {
    const char* here = text.data();
    bool blank = is_white_space(take_character(text));
    if (blank && start) {
      pieces.emplace_back(start, static_cast<std::size_t>(here - start));
      start = nullptr;
    } else if (!blank && !start) {
      start = here;
    }
  }
  // By now `text` is empty and its `data()` is the end of the original, so this closes a piece
  // that no blank follows.
  if (start) pieces.emplace_back(start, static_cast<std::size_t>(text.data() - start));
  return pieces;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
  return split_at_any(text, {&separator, 1});
}

// "a,,b" gives "a", "" and "b", and an empty text gives one empty piece, so the result is never
// empty.
std::vector<std::string_view> split_at_any(std::string_view text, std::string_view separators) {
  std::vector<std::string_view> pieces;
  while (true) {
    std::size_t end = text.find_first_of(separators);
    pieces.push_back(text.substr(0, end));
    if (end == std::string_view::npos) return pieces;
    text.remove_prefix(end + 1);
  }
}

// Only the first separator counts: "a=b=c" at "=" gives "a" and "b=c".
std::optional<std::pair<std::string_view, std::string_view>> split_once(std::string_view text,
                                                                        char separator) {
  std::size_t at = text.find(separator);
  if (at == text.npos) return std::nullopt;
  return std::pair(text.substr(0, at), text.substr(at + 1));
}

std::string ascii_lower(std::string_view text) {
  return map_ascii(text, 'A', 'Z', 32);
}

bool is_same_word(std::string_view a, std::string_view b) {
  auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
  // With both ends given, texts of different lengths compare as unequal.
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [&](char x, char y) { return lower(x) == lower(y); });
}

// For pure ASCII the full mapping would give the same result, so ICU is spared.
std::string to_lower(std::string_view text) {
  return is_ascii(text) ? ascii_lower(text) : map_case(text, ucasemap_utf8ToLower);
}

std::string to_upper(std::string_view text) {
  return is_ascii(text) ? map_ascii(text, 'a', 'z', -32) : map_case(text, ucasemap_utf8ToUpper);
}

}  // namespace purnel

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace purnel {

// Characters, by their Unicode properties.
bool is_white_space(char32_t c);
bool is_letter_or_digit(char32_t c);
bool is_upper_case(char32_t c);
bool is_lower_case(char32_t c);

bool is_ascii(std::string_view text);
bool is_utf8(std::string_view text);

/// Its length in characters, not in bytes.
std::size_t character_count(std::string_view text);

/// The text with U+FFFD in place of whatever is no UTF-8.
std::string repaired_utf8(std::string_view text);

/// Takes the first character off `text`; a byte that is no UTF-8 gives U+FFFD. `text` must not be empty.
char32_t take_character(std::string_view& text);
void push_character(std::string& text, char32_t c);

std::string_view trim(std::string_view text);

/// The pieces between runs of white space; none of them is empty.
std::vector<std::string_view> split_white_space(std::string_view text);

/// The pieces between single separators, empty ones included: n separators give n + 1 pieces.
std::vector<std::string_view> split(std::string_view text, char separator);

/// As `split`, where each character of `separators` (ASCII) separates.
std::vector<std::string_view> split_at_any(std::string_view text, std::string_view separators);

/// What stands before and after the first separator; nothing when there is none.
std::optional<std::pair<std::string_view, std::string_view>> split_once(std::string_view text,
                                                                        char separator);

/// Full case mapping, independent of language ("ẞ" gives "ß", a final "Σ" gives "ς").
std::string to_lower(std::string_view text);
std::string to_upper(std::string_view text);

/// Only A to Z change.
std::string ascii_lower(std::string_view text);

/// Whether two texts differ in nothing but the case of A to Z.
bool is_same_word(std::string_view a, std::string_view b);

}  // namespace purnel

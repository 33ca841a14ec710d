#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace purnel {

// What Unicode says about setting characters in a line: their scripts, and which way they run.

/// The four letters that name a character's script ("Latn", "Arab"); none for blanks, digits, symbols, marks
/// and the like.
std::string_view script_of(char32_t c);

/// Each character's script. Those without one take that of the letter before them, or of the first letter.
std::vector<std::string_view> scripts_of(std::u32string_view text);

/// Whether a script's letters hang together, so that no room may be put between them.
bool is_joined_script(std::string_view script);

/// Whether a character belongs to the one before it: an accent, a joiner, a variation selector.
bool continues_letter(char32_t c);

/// The text with accents and their letters made one character, where there is one.
std::u32string composed(std::u32string_view text);

/// How deep each character of a line lies in changes of direction. Odd levels run from right to left.
std::vector<std::uint8_t> bidi_levels(std::u32string_view text, bool right_to_left);

/// The places of things with these levels, in the order in which they stand from left to right.
std::vector<std::size_t> visual_order(std::span<const std::uint8_t> levels);

}  // namespace purnel

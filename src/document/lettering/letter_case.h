#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

/// Which letters of a lettering are set as capitals.
enum class LetterCase : std::uint8_t { Typed, Upper, Lower, Title };

std::optional<LetterCase> parse_letter_case(std::string_view word);
std::string_view letter_case_word(LetterCase letter_case);

/// The number of characters may change: "ß" becomes "SS". In a title only blanks part words.
std::string apply_letter_case(LetterCase letter_case, std::string_view text);

}  // namespace purnel

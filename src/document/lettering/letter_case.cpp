/*
 * Converts a letter case to and from its stored word and applies it to text. Title case is put
 * together line by line and word by word, with blanks and line breaks kept.
 */
#include "document/lettering/letter_case.h"

#include <array>

#include "base/text/unicode.h"

namespace purnel {

namespace {

/// By `LetterCase`.
constexpr std::array<std::string_view, 4> case_words = {"typed", "upper", "lower", "title"};

// Works on characters, not bytes, so a first letter of several bytes is raised whole.
std::string next_case_word(std::string_view word) {
  if (word.empty()) return {};
  std::string first;
  push_character(first, take_character(word));
  return to_upper(first) + to_lower(word);
}

// Each word is followed by a blank, and the last blank of a line is turned into its "\n"; the
// final one is dropped. Empty words between two blanks keep runs of blanks intact.
std::string title_case(std::string_view text) {
  std::string title;
  for (std::string_view line : split(text, '\n')) {
    for (std::string_view word : split(line, ' ')) title += next_case_word(word) + ' ';
    title.back() = '\n';
  }
  title.pop_back();
  return title;
}

}  // namespace

std::optional<LetterCase> parse_letter_case(std::string_view word) {
  // Only read: `letter_case_word` writes "typed".
  if (word == "as") return LetterCase::Typed;
  for (std::size_t i = 0; i < case_words.size(); ++i) {
    if (word == case_words[i]) return static_cast<LetterCase>(i);
  }
  return std::nullopt;
}

std::string_view letter_case_word(LetterCase letter_case) {
  return case_words.at(static_cast<std::size_t>(letter_case));
}

std::string apply_letter_case(LetterCase letter_case, std::string_view text) {
  switch (letter_case) {
    case LetterCase::Upper:
      return to_upper(text);
    case LetterCase::Lower:
      return to_lower(text);
    case LetterCase::Title:
      return title_case(text);
    case LetterCase::Typed:
      break;
  }
  return std::string(text);
}

}  // namespace purnel

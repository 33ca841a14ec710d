/*
 * Answers what laying out a line needs to know of its characters: script, composed form, direction
 * and place. `is_joined_script` takes the names that `scripts_of` gives, and `visual_order` the
 * levels from `bidi_levels`. ICU counts in UTF-16 units but callers in characters, so text goes
 * through `to_utf16` first and results are walked a character at a time.
 */
#include "base/scripts.h"

#include <unicode/normalizer2.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <array>

namespace purnel {

namespace {

icu::UnicodeString to_utf16(std::u32string_view text) {
  icu::UnicodeString result;
  for (char32_t c : text) result.append(static_cast<UChar32>(c));
  return result;
}

}  // namespace

std::vector<std::string_view> scripts_of(std::u32string_view text) {
  std::vector<std::string_view> scripts;
  // At the start of each round `scripts` is empty or holds i entries. For "1a" the digit finds it
  // empty and adds nothing; then "a" resizes it to 2 and so names both.
  for (std::size_t i = 0; i < text.size(); ++i) {
    UErrorCode status = U_ZERO_ERROR;
    UScriptCode script = uscript_getScript(static_cast<UChar32>(text[i]), &status);
    if (script > USCRIPT_INHERITED && script != USCRIPT_UNKNOWN) {
      scripts.resize(i + 1, uscript_getShortName(script));
    } else if (!scripts.empty()) {
      scripts.push_back(scripts.back());
    }
  }
  // Adds entries only if no character had a script; otherwise the list is already this long.
  scripts.resize(text.size(), "Latn");
  return scripts;
}

bool is_joined_script(std::string_view script) {
  constexpr std::array<std::string_view, 7> joined = {"Arab", "Mand", "Mong", "Nkoo", "Phag", "Rohg", "Syrc"};
  return std::find(joined.begin(), joined.end(), script) != joined.end();
}

bool continues_letter(char32_t c) {
  return c == 0x200C || c == 0x200D || (U_GET_GC_MASK(static_cast<UChar32>(c)) & U_GC_M_MASK) != 0;
}

std::u32string composed(std::u32string_view text) {
  UErrorCode status = U_ZERO_ERROR;
  const icu::Normalizer2* normalizer = icu::Normalizer2::getNFCInstance(status);
  if (U_FAILURE(status)) return std::u32string(text);
  icu::UnicodeString units = normalizer->normalize(to_utf16(text), status);
  std::u32string result;
  for (int32_t i = 0; i < units.length(); i = units.moveIndex32(i, 1)) {
    result += static_cast<char32_t>(units.char32At(i));
  }
  return result;
}

std::vector<std::uint8_t> bidi_levels(std::u32string_view text, bool right_to_left) {
  UBiDiLevel base = right_to_left ? 1 : 0;
  std::vector<std::uint8_t> levels(text.size(), base);
  const icu::UnicodeString units = to_utf16(text);
  icu::LocalUBiDiPointer line(ubidi_open());
  UErrorCode status = U_ZERO_ERROR;
  ubidi_setPara(line.getAlias(), units.getBuffer(), units.length(), base, nullptr, &status);
  if (U_FAILURE(status)) return levels;
  // A character beyond U+FFFF takes two units: with U+1F600 before "a", `unit` goes from 0 to 2.
  int32_t unit = 0;
  for (std::uint8_t& level : levels) {
    level = ubidi_getLevelAt(line.getAlias(), unit);
    unit = units.moveIndex32(unit, 1);
  }
  return levels;
}

// Levels 0, 1, 1, 0 give 0, 2, 1, 3: each entry is an index into `levels`.
std::vector<std::size_t> visual_order(std::span<const std::uint8_t> levels) {
  std::vector<int32_t> order(levels.size());
  ubidi_reorderVisual(levels.data(), static_cast<int32_t>(levels.size()), order.data());
  return {order.begin(), order.end()};
}

}  // namespace purnel

/*
 * Looks up scripts, composes accents and works out the direction of characters through ICU's C
 * functions. Text comes in as UTF-32 and passes through `to_utf16` where ICU wants a string;
 * results are then stepped through by character, not by unit. If ICU fails, `composed` gives back
 * its input and `bidi_levels` the base level for all.
 */
#include "base/text/scripts.h"

#include <algorithm>
#include <array>
#include <memory>

#include "base/text/icu.h"

namespace purnel {

namespace {

std::u16string to_utf16(std::u32string_view text) {
  std::u16string units;
  for (char32_t c : text) {
    // U+1F600 becomes the pair D83D DE00, lead first; a character up to U+FFFF is its own unit.
    if (U16_LENGTH(c) == 2) units += U16_LEAD(c);
    units += U16_LENGTH(c) == 2 ? U16_TRAIL(c) : static_cast<char16_t>(c);
  }
  return units;
}

int32_t size_of(const std::u16string& units) {
  return static_cast<int32_t>(units.size());
}

}  // namespace

std::string_view script_of(char32_t c) {
  UErrorCode status = U_ZERO_ERROR;
  UScriptCode script = uscript_getScript(static_cast<UChar32>(c), &status);
  // The codes for common and inherited characters are the lowest, so one comparison rules out
  // both, and the negative invalid code with them.
  bool has_one = script > USCRIPT_INHERITED && script != USCRIPT_UNKNOWN;
  return has_one ? uscript_getShortName(script) : std::string_view();
}

std::vector<std::string_view> scripts_of(std::u32string_view text) {
  std::vector<std::string_view> scripts;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (std::string_view script = script_of(text[i]); !script.empty()) {
      // Fills more than one place only at the first script found, when characters without one came
      // before it.
      scripts.resize(i + 1, script);
    } else if (!scripts.empty()) {
      scripts.push_back(scripts.back());
    }
  }
  scripts.resize(text.size(), "Latn");
  return scripts;
}

bool is_joined_script(std::string_view script) {
  constexpr std::array<std::string_view, 7> joined = {"Arab", "Mand", "Mong", "Nkoo", "Phag", "Rohg", "Syrc"};
  return std::find(joined.begin(), joined.end(), script) != joined.end();
}

bool continues_letter(char32_t c) {
  // The two joiners are format characters, not marks, so the mask alone would miss them.
  return c == 0x200C || c == 0x200D || (U_GET_GC_MASK(static_cast<UChar32>(c)) & U_GC_M_MASK) != 0;
}

std::u32string composed(std::u32string_view text) {
  UErrorCode status = U_ZERO_ERROR;
  const std::u16string units = to_utf16(text);
  std::u16string normal(3 * units.size(), 0);  // no character grows by more
  const UNormalizer2* form = unorm2_getNFCInstance(&status);
  int32_t size =
      unorm2_normalize(form, units.data(), size_of(units), normal.data(), size_of(normal), &status);
  if (U_FAILURE(status)) return std::u32string(text);
  std::u32string result;
  // `U16_NEXT` moves `i` itself, by two units for a surrogate pair.
  for (int32_t i = 0; i < size;) {
    char32_t c = 0;
    U16_NEXT(normal.data(), i, size, c);
    result += c;
  }
  return result;
}

std::vector<std::uint8_t> bidi_levels(std::u32string_view text, bool right_to_left) {
  UBiDiLevel base = right_to_left ? 1 : 0;
  std::vector<std::uint8_t> levels(text.size(), base);
  // ICU's object keeps pointing into `units`, so the string must outlive the calls to
  // `ubidi_getLevelAt`.
  const std::u16string units = to_utf16(text);
  std::unique_ptr<UBiDi, decltype(ubidi_close)> line(ubidi_open(), ubidi_close);
  UErrorCode status = U_ZERO_ERROR;
  ubidi_setPara(line.get(), units.data(), size_of(units), base, nullptr, &status);
  if (U_FAILURE(status)) return levels;
  int32_t unit = 0;
  for (std::uint8_t& level : levels) {
    level = ubidi_getLevelAt(line.get(), unit);
    U16_FWD_1(units.data(), unit, size_of(units));
  }
  return levels;
}

// An odd level reverses its run: 1, 1, 1 gives 2, 1, 0.
std::vector<std::size_t> visual_order(std::span<const std::uint8_t> levels) {
  std::vector<int32_t> order(levels.size());
  ubidi_reorderVisual(levels.data(), static_cast<int32_t>(levels.size()), order.data());
  return {order.begin(), order.end()};
}

}  // namespace purnel

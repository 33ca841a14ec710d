#include "fonts/coverage.h"

#include <map>
#include <unordered_set>

#include "base/memo.h"
#include "base/text/printable.h"
#include "base/text/scripts.h"
#include "base/text/unicode.h"
#include "fonts/bx_library.h"
#include "fonts/font.h"
#include "fonts/font_database.h"

namespace purnel {

namespace {

/// Fonts stay open, since their character maps answer at once. There are never more of them than faces in the
/// database.
std::shared_ptr<const Font> regular_font(std::string_view family) {
  static Memo<const FontFace*, std::shared_ptr<const Font>> fonts;
  const FontFace* face = font_database().find(family);
  return face == nullptr ? nullptr : fonts.get(face, [&] { return Font::open(*face); });
}

/// Each once, in the order in which they first appear.
std::u32string visible_characters(std::string_view text) {
  std::u32string visible;
  std::unordered_set<char32_t> seen;
  while (!text.empty()) {
    char32_t c = take_character(text);
    if (is_visible_character(c) && seen.insert(c).second) visible += c;
  }
  return visible;
}

}  // namespace

bool is_visible_character(char32_t c) {
  bool soft_hyphen_or_joiner = c == 0xAD || c == 0x2060 || (c >= 0x200B && c <= 0x200F);
  bool variation_selector = c >= 0xFE00 && c <= 0xFE0F;
  return !is_white_space(c) && !is_control(c) && !soft_hyphen_or_joiner && !variation_selector;
}

std::u32string missing_characters(std::string_view family, std::string_view text) {
  std::u32string characters = visible_characters(text);
  if (characters.empty()) return {};
  if (std::shared_ptr<const BxFont> font = bx_font_for_family(family)) {
    std::erase_if(characters, [&](char32_t c) { return font->glyph(c) != nullptr; });
    return characters;
  }
  std::shared_ptr<const Font> font = regular_font(family);
  std::erase_if(characters, [&](char32_t c) { return !font || font->glyph_of(c); });
  return characters;
}

std::set<std::string_view> lacked_scripts(const FontFace& face, std::u32string_view text) {
  std::map<std::string_view, int> balance;  // letters that the face has, less those that it lacks
  for (char32_t c : std::unordered_set<char32_t>(text.begin(), text.end()))
    balance[script_of(c)] += face.has_character(c) ? 1 : -1;
  std::set<std::string_view> scripts;
  for (const auto& [script, letters] : balance) {
    if (letters < 0 && !script.empty()) scripts.insert(script);
  }
  return scripts;
}

}  // namespace purnel

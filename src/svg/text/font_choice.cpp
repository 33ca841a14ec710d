#include "svg/text/font_choice.h"

#include <algorithm>

#include "base/text/scripts.h"
#include "fonts/coverage.h"
#include "fonts/font_database.h"

namespace purnel {

namespace {

/// Also a font that has an accented letter only as one character draws it from two.
bool draws(const FontFace& face, std::u32string_view letter) {
  auto has = [&](char32_t c) { return !is_visible_character(c) || face.has_character(c); };
  return std::ranges::all_of(letter, has) ||
         (letter.size() > 1 && std::ranges::all_of(composed(letter), has));
}

/// Where a variable font stands for a style. Its own settings have the last word.
std::vector<FontVariation> variations_for(const TextStyle& style) {
  std::vector<FontVariation> variations = {{"opsz", style.font_size}, {"wght", style.face.weight}};
  if (style.face.stretch != FaceStyle{}.stretch) variations.push_back({"wdth", style.face.stretch});
  variations.insert(variations.end(), style.variations().begin(), style.variations().end());
  return variations;
}

}  // namespace

std::shared_ptr<const Font> FontChoice::open(const FontFace& face, const TextStyle& style) {
  auto [place, is_new] = fonts_.try_emplace({&face, variations_for(style)});
  if (is_new) place->second = Font::open(face, place->first.second);
  return place->second;
}

StyleFonts FontChoice::fonts_of(const TextStyle& style) {
  const FontDatabase& database = font_database();
  StyleFonts fonts;
  auto add = [&](const FontFace* face) {
    if (face == nullptr) return;
    if (fonts.first) {
      fonts.later.push_back(face);
    } else {
      fonts.first = open(*face, style);
    }
  };
  for (const auto& [name, generic] : style.families()) {
    add(generic ? database.find_generic(name, style.face) : database.find(name, style.face));
  }
  if (fonts.first) return fonts;
  if (!style.families().empty()) fonts.missing = style.families().front().name;
  add(database.find_generic("serif", style.face));
  if (!fonts.first) add(database.find_fallback('H', style.face));
  return fonts;
}

const FontFace* FontChoice::fallback(char32_t character, const FaceStyle& style) {
  if (!filter_) filter_.emplace(xml_);
  if (!filter_->allows(character)) return nullptr;
  auto [place, is_new] = fallbacks_.try_emplace({character, style});
  if (is_new) place->second = font_database().find_fallback(character, style);
  return place->second;
}

std::shared_ptr<const Font> FontChoice::font_for(std::u32string_view letter, const StyleFonts& fonts,
                                                 const TextStyle& style) {
  if (!fonts.first || draws(fonts.first->face(), letter)) return fonts.first;
  auto try_face = [&](const FontFace* face) {
    return face != nullptr && draws(*face, letter) ? open(*face, style) : nullptr;
  };
  for (const FontFace* face : fonts.later) {
    if (std::shared_ptr<const Font> font = try_face(face)) return font;
  }
  // A font with the accent mostly has the letter too.
  for (char32_t c : {letter.front(), letter.back()}) {
    if (std::shared_ptr<const Font> font = try_face(fallback(c, style.face))) return font;
  }
  return letter.size() > 1 ? font_for(letter.substr(0, 1), fonts, style) : fonts.first;
}

}  // namespace purnel

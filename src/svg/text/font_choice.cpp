/*
 * Resolves a style's family list to faces, opens them as fonts, and picks one for each letter.
 * `fonts_of` comes first: it gives each element its first font, its list and the scripts that
 * other fonts draw, and `font_for` works from that. Lists, fonts, helpers and fallbacks are each
 * looked up once and kept, also when nothing was found. `StyleFonts` and the keys of `helpers_`
 * point to the kept lists, which holds because a `std::map` doesn't move its entries as it grows.
 */
#include "svg/text/font_choice.h"

#include <algorithm>

#include "base/text/scripts.h"
#include "fonts/coverage.h"
#include "fonts/font_database.h"
#include "fonts/postscript_name.h"
#include "fonts/stand_ins.h"

namespace purnel {

namespace {

/// Also a font that has an accented letter only as one character draws it from two.
bool draws(const FontFace& face, std::u32string_view letter) {
  // Characters that show nothing are not asked for, so that a missing one doesn't send the letter
  // to another font.
  auto has = [&](char32_t c) { return !is_visible_character(c) || face.has_character(c); };
  return std::ranges::all_of(letter, has) ||
         (letter.size() > 1 && std::ranges::all_of(composed(letter), has));
}

/// Where a variable font stands for a style. Its own settings have the last word.
std::vector<FontVariation> variations_for(const TextStyle& style, const FaceStyle& wanted) {
  std::vector<FontVariation> variations = {{"opsz", style.font_size}, {"wght", wanted.weight}};
  if (wanted.stretch != FaceStyle{}.stretch) variations.push_back({"wdth", wanted.stretch});
  variations.insert(variations.end(), style.variations().begin(), style.variations().end());
  return variations;
}

ListedFaces read_list(const std::vector<FontFamily>& families, const FaceStyle& style) {
  const FontDatabase& database = font_database();
  ListedFaces list{{}, false, std::nullopt, style};
  std::vector<std::string> names;
  bool is_there = families.empty();
  for (const auto& [name, generic] : families) {
    NamedFace named{name, style};
    const FontFace* face = generic ? database.find_generic(name, style) : database.find(name, style);
    if (face == nullptr && !generic) {
      // A name that is no family may be that of a single face, and can then bring a style of its
      // own.
      named = read_postscript_name(name, style);
      face = database.find(named.family, named.style);
    }
    bool is_first = names.empty();
    if (is_first) list.style = named.style;
    // The user's own fonts come before what stands in for others.
    if (face != nullptr && (face->is_own || (is_first && !generic))) list.faces.push_back(face);
    is_there = is_there || generic || face != nullptr;
    names.push_back(std::move(named.family));
  }
  if (!is_there) list.missing = families.front().name;
  // `faces` then holds just this one face, which `fonts_of` and `helpers` rely on when they take
  // the front.
  list.is_alone = families.size() == 1 && !families.front().generic && is_there;
  if (list.is_alone) return list;

  if (names.empty()) names.emplace_back("Times New Roman");  // as browsers do
  for (const FontFace* face : stand_ins(names, list.style)) list.faces.push_back(face);
  if (!list.faces.empty()) return list;
  const FontFace* any = database.find_generic("serif", list.style);
  if (any == nullptr) any = database.find_fallback('H', list.style);
  if (any != nullptr) list.faces.push_back(any);
  return list;
}

}  // namespace

std::shared_ptr<const Font> FontChoice::open(const FontFace& face, const TextStyle& style,
                                             const FaceStyle& wanted) {
  // The variations include the font size, so one face at sizes 12 and 14 is opened twice.
  auto [place, is_new] = fonts_.try_emplace({&face, variations_for(style, wanted)});
  if (is_new) place->second = Font::open(face, place->first.second);
  return place->second;
}

StyleFonts FontChoice::fonts_of(const TextStyle& style) {
  auto [place, is_new] = lists_.try_emplace({style.families(), style.face});
  ListedFaces& list = place->second;
  if (is_new) list = read_list(style.families(), style.face);
  StyleFonts fonts{nullptr, &list, {}};
  // A face that doesn't open is passed over for the next one in the list.
  for (auto face = list.faces.begin(); !fonts.first && face != list.faces.end(); ++face)
    fonts.first = open(**face, style, list.style);
  return fonts;
}

std::vector<StyleFonts> FontChoice::fonts_of(const SvgText& text) {
  std::map<const FontFace*, std::set<std::string_view>> lacked;
  std::vector<StyleFonts> fonts;
  for (const TextElement& element : text.elements) {
    fonts.push_back(fonts_of(element.style));
    auto& [first, list, scripts] = fonts.back();
    if (!first || !list->is_alone) continue;
    const FontFace* face = list->faces.front();
    auto [place, is_new] = lacked.try_emplace(face);
    // The answer depends on this text's characters, so it is kept for this call only.
    if (is_new) place->second = lacked_scripts(*face, text.characters);
    scripts = place->second;
  }
  return fonts;
}

const std::vector<const FontFace*>& FontChoice::helpers(const ListedFaces& list) {
  if (!list.is_alone) return list.faces;
  auto [place, is_new] = helpers_.try_emplace(&list);
  if (is_new) {
    // Asks by the family of the face, not by the name in the list. The face itself is then taken
    // out, or a letter in a script that it lacks could go back to it.
    place->second = stand_ins({list.faces.front()->families.front()}, list.style);
    std::erase(place->second, list.faces.front());
  }
  return place->second;
}

const FontFace* FontChoice::fallback(char32_t character, const ListedFaces& list) {
  auto [place, is_new] = fallbacks_.try_emplace({character, list.style});
  if (is_new) place->second = font_database().find_fallback(character, list.style);
  return place->second;
}

std::shared_ptr<const Font> FontChoice::font_for(std::u32string_view letter, const StyleFonts& fonts,
                                                 const TextStyle& style) {
  if (!fonts.first) return nullptr;
  std::string_view script = script_of(letter.front());
  bool is_foreign = fonts.lacked_scripts.contains(script);
  // A font named alone keeps a letter that it can't draw, and shows a box, unless the letter
  // belongs to one of the lacked scripts or, like a symbol, to no script. In a lacked script the
  // font is passed over even for letters that it has, so that a word isn't drawn from two fonts.
  if (!is_foreign && (draws(fonts.first->face(), letter) || (fonts.list->is_alone && !script.empty())))
    return fonts.first;
  auto try_face = [&](const FontFace* face) {
    return face != nullptr && draws(*face, letter) ? open(*face, style, fonts.list->style) : nullptr;
  };
  for (const FontFace* face : helpers(*fonts.list)) {
    if (std::shared_ptr<const Font> font = try_face(face)) return font;
  }
  // A font with the accent mostly has the letter too.
  for (char32_t c : {letter.front(), letter.back()}) {
    if (std::shared_ptr<const Font> font = try_face(fallback(c, *fonts.list))) return font;
  }
  // Without its accents the letter gets another try: an e with an accent that no font has is
  // looked up as e alone. A single character ends the recursion.
  return letter.size() > 1 ? font_for(letter.substr(0, 1), fonts, style) : fonts.first;
}

}  // namespace purnel

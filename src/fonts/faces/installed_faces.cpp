#include "fonts/faces/installed_faces.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <tuple>

#include "fonts/faces/fontconfig.h"

namespace purnel {

namespace {

/// The system's fonts and its rules for them; null when they can't be read.
const std::shared_ptr<FcConfig>& system_config() {
  static const std::shared_ptr<FcConfig> config = [] {
    FcConfig* loaded = FcInitLoadConfigAndFonts();
    return loaded ? std::shared_ptr<FcConfig>(loaded, FcConfigDestroy) : nullptr;
  }();
  return config;
}

const char* text_of(FcPattern* font, const char* property, int place = 0) {
  FcChar8* text = nullptr;
  return FcPatternGetString(font, property, place, &text) == FcResultMatch ? reinterpret_cast<char*>(text)
                                                                           : nullptr;
}

double number_of(FcPattern* font, const char* property, double otherwise) {
  FcPatternGetDouble(font, property, 0, &otherwise);
  return otherwise;
}

bool flag_of(FcPattern* font, const char* property) {
  FcBool flag = FcFalse;
  FcPatternGetBool(font, property, 0, &flag);
  return flag != FcFalse;
}

/// Type 1 files and packed web fonts hide under the same family names, and a variable font has an entry for
/// its whole range beside those for its instances.
bool is_usable(FcPattern* font) {
  const char* format = text_of(font, FC_FONTFORMAT);
  const char* file = text_of(font, FC_FILE);
  if (format == nullptr || file == nullptr) return false;
  std::string_view kind = format;
  std::string_view name = file;
  return (kind == "TrueType" || kind == "CFF") && !name.ends_with(".woff") && !name.ends_with(".woff2") &&
         flag_of(font, FC_OUTLINE) && !flag_of(font, FC_VARIABLE);
}

FaceStyle style_of(FcPattern* font) {
  FaceStyle style;
  style.weight = FcWeightToOpenTypeDouble(number_of(font, FC_WEIGHT, FC_WEIGHT_REGULAR));
  style.stretch = number_of(font, FC_WIDTH, FC_WIDTH_NORMAL);
  double slant = number_of(font, FC_SLANT, FC_SLANT_ROMAN);
  if (slant != FC_SLANT_ROMAN)
    style.slant = slant == FC_SLANT_ITALIC ? FontSlant::Italic : FontSlant::Oblique;
  return style;
}

FontFace face_of(FcPattern* font, const std::shared_ptr<FcConfig>& owner) {
  FontFace face;
  for (int i = 0; const char* family = text_of(font, FC_FAMILY, i); ++i) face.families.emplace_back(family);
  if (const char* name = text_of(font, FC_POSTSCRIPT_NAME)) face.postscript_name = name;
  face.style = style_of(font);
  face.is_coloured = flag_of(font, FC_COLOR);
  face.file = text_of(font, FC_FILE);
  int index = 0;
  FcPatternGetInteger(font, FC_INDEX, 0, &index);
  face.index = static_cast<unsigned>(index) & 0xffff;
  face.instance = static_cast<unsigned>(index) >> 16;
  FcCharSet* characters = nullptr;
  FcPatternGetCharSet(font, FC_CHARSET, 0, &characters);
  face.has_character = [characters, owner](char32_t c) { return FcCharSetHasChar(characters, c) != FcFalse; };
  return face;
}

}  // namespace

std::vector<FontFace> installed_faces() {
  const std::shared_ptr<FcConfig>& config = system_config();
  if (!config) return {};
  std::vector<FontFace> faces;
  const FcFontSet* fonts = FcConfigGetFonts(config.get(), FcSetSystem);
  for (int i = 0; fonts != nullptr && i < fonts->nfont; ++i) {
    if (is_usable(fonts->fonts[i])) faces.push_back(face_of(fonts->fonts[i], config));
  }
  std::stable_sort(faces.begin(), faces.end(), [](const FontFace& a, const FontFace& b) {
    return std::tie(a.file, a.index, a.instance) < std::tie(b.file, b.index, b.instance);
  });
  return faces;
}

std::vector<std::string> with_stand_ins(const std::vector<std::string>& families) {
  if (!system_config()) return families;
  std::shared_ptr<FcPattern> list(FcPatternCreate(), FcPatternDestroy);
  auto add = [&](const char* property, const char* text) {
    FcPatternAddString(list.get(), property, reinterpret_cast<const FcChar8*>(text));
  };
  for (const std::string& family : families) add(FC_FAMILY, family.c_str());
  add(FC_LANG, "und");  // else the user's own language would count, and a design must sew alike everywhere
  FcConfigSubstitute(system_config().get(), list.get(), FcMatchPattern);
  std::vector<std::string> names;
  for (int i = 0; const char* name = text_of(list.get(), FC_FAMILY, i); ++i) names.emplace_back(name);
  return names;
}

}  // namespace purnel

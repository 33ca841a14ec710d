#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/encodings/xml.h"
#include "fonts/font.h"
#include "svg/style/text_style.h"
#include "svg/text/fallback_filter.h"

namespace purnel {

/// The faces that a style's families come to on this machine.
struct StyleFonts {
  std::shared_ptr<const Font> first;   // its measures place the line; null on a machine without fonts
  std::vector<const FontFace*> later;  // of the list's other families, for letters that the first lacks
  std::optional<std::string> missing;  // the first name of a list of which nothing is there
};

/// Answers which font draws a letter, for all texts of one drawing. No font is looked for before it is asked.
class FontChoice {
 public:
  explicit FontChoice(const XmlDocument& xml) : xml_(xml) {}

  /// Serif stands in when no family is there.
  StyleFonts fonts_of(const TextStyle& style);

  /// For a character with its accents: the first of the style's fonts that has them, else any font that the
  /// `FallbackFilter` allows, else the first, which will draw a box.
  std::shared_ptr<const Font> font_for(std::u32string_view letter, const StyleFonts& fonts,
                                       const TextStyle& style);

 private:
  std::shared_ptr<const Font> open(const FontFace& face, const TextStyle& style);
  const FontFace* fallback(char32_t character, const FaceStyle& style);

  const XmlDocument& xml_;
  std::optional<FallbackFilter> filter_;
  std::map<std::pair<const FontFace*, std::vector<FontVariation>>, std::shared_ptr<const Font>> fonts_;
  std::map<std::pair<char32_t, FaceStyle>, const FontFace*> fallbacks_;
};

}  // namespace purnel

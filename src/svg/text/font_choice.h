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

/// What a list of families comes to on this machine.
struct ListedFaces {
  std::vector<const FontFace*> faces;  // the most fitting first; none on a machine without fonts
  bool is_alone = false;               // the list names this one font, and it's there
  std::optional<std::string> missing;  // the first name of a list of which nothing is there
  FaceStyle style;                     // the one asked for, by the name of a face too
};

struct StyleFonts {
  std::shared_ptr<const Font> first;  // its measures place the line; null on a machine without fonts
  const ListedFaces* list = nullptr;  // never null; it has those that help out with letters
};

/// Answers which font draws a letter, for all texts of one drawing. No font is looked for before it is asked.
class FontChoice {
 public:
  explicit FontChoice(const XmlDocument& xml) : xml_(xml) {}

  /// The font that the style's list begins with, else what viewers take in its place.
  StyleFonts fonts_of(const TextStyle& style);

  /// For a character with its accents: the first of the style's fonts that has them, else any font, else the
  /// first, which will draw a box. Where the style names one font alone, the `FallbackFilter` has to allow
  /// others.
  std::shared_ptr<const Font> font_for(std::u32string_view letter, const StyleFonts& fonts,
                                       const TextStyle& style);

 private:
  std::shared_ptr<const Font> open(const FontFace& face, const TextStyle& style, const FaceStyle& wanted);
  const FontFace* fallback(char32_t character, const ListedFaces& list);

  const XmlDocument& xml_;
  std::optional<FallbackFilter> filter_;
  std::map<std::pair<std::vector<FontFamily>, FaceStyle>, ListedFaces> lists_;
  std::map<std::pair<const FontFace*, std::vector<FontVariation>>, std::shared_ptr<const Font>> fonts_;
  std::map<std::pair<char32_t, FaceStyle>, const FontFace*> fallbacks_;
};

}  // namespace purnel

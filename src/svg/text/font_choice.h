#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "fonts/font.h"
#include "svg/style/text_style.h"
#include "svg/text.h"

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
  /// Where the list names one font alone: those of the text that another font draws.
  std::set<std::string_view> lacked_scripts;
};

/// Answers which font draws a letter, for all texts of one drawing. No font is looked for before it is asked.
class FontChoice {
 public:
  /// For each element of a text the font that its list begins with, else what viewers take in its place.
  std::vector<StyleFonts> fonts_of(const SvgText& text);

  /// For a character with its accents: the first of the style's fonts that has them, else any font, else the
  /// first, which will draw a box.
  ///
  /// Where the style names one font alone, others draw only symbols, and words in a script that it lacks. One
  /// strange letter in a word looks worse on cloth than a gap that the user is told of.
  std::shared_ptr<const Font> font_for(std::u32string_view letter, const StyleFonts& fonts,
                                       const TextStyle& style);

 private:
  StyleFonts fonts_of(const TextStyle& style);
  std::shared_ptr<const Font> open(const FontFace& face, const TextStyle& style, const FaceStyle& wanted);
  /// Those that viewers ask for what the first font lacks, before any other.
  const std::vector<const FontFace*>& helpers(const ListedFaces& list);
  const FontFace* fallback(char32_t character, const ListedFaces& list);

  std::map<std::pair<std::vector<FontFamily>, FaceStyle>, ListedFaces> lists_;
  std::map<std::pair<const FontFace*, std::vector<FontVariation>>, std::shared_ptr<const Font>> fonts_;
  std::map<const ListedFaces*, std::vector<const FontFace*>> helpers_;  // of fonts that are named alone
  std::map<std::pair<char32_t, FaceStyle>, const FontFace*> fallbacks_;
};

}  // namespace purnel

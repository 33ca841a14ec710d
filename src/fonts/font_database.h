#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "fonts/font_face.h"

namespace purnel {

/// Answers which face is meant by a family's name and a style. Finding one by its name opens no file.
///
/// Among the faces of a family the width counts first, then the slant, then the weight, as in a browser; of
/// equal ones the first is taken. Nothing is made bolder or slanted by force.
class FontDatabase {
 public:
  explicit FontDatabase(std::vector<FontFace> faces);

  const std::vector<FontFace>& faces() const { return faces_; }

  /// Null unless a face has this among its names; blanks and the case of A to Z don't matter. A
  /// PostScript name means one face, whatever the style.
  const FontFace* find(std::string_view family, const FaceStyle& style = {}) const;

  /// For one of CSS's words in small letters: "serif", "sans-serif", "monospace" and so on.
  const FontFace* find_generic(std::string_view word, const FaceStyle& style = {}) const;

  /// The face of any family that has the character and comes nearest to the style; null when none has it, and
  /// for private characters, which are another sign in each font.
  const FontFace* find_fallback(char32_t character, const FaceStyle& style) const;

 private:
  std::vector<FontFace> faces_;
  std::unordered_map<std::string, std::vector<std::size_t>> by_family_;  // in small letters, without blanks
  std::unordered_map<std::string, std::size_t> by_postscript_name_;      // in small letters
};

/// The installed fonts, then those of the fonts folder. Gathered when first asked for, and never again.
const FontDatabase& font_database();

/// Stands for the set of fonts; the same throughout a run. Asking gathers them.
std::uint64_t fonts_generation();

}  // namespace purnel

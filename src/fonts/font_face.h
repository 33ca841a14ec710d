#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace purnel {

enum class FontSlant : std::uint8_t { Upright, Italic, Oblique };

/// Which of a family's faces is meant.
struct FaceStyle {
  double weight = 400;   // 700 is bold
  double stretch = 100;  // percent of the normal width
  FontSlant slant = FontSlant::Upright;
  friend auto operator<=>(const FaceStyle&, const FaceStyle&) = default;
};

/// Where a variable font is to stand on one of its axes.
struct FontVariation {
  std::string axis;  // four letters: "wght"
  double value = 0;
  friend auto operator<=>(const FontVariation&, const FontVariation&) = default;
};

/// What is known of a TrueType or OpenType face before its file is opened. Each named instance of a variable
/// font is a face of its own.
struct FontFace {
  std::vector<std::string> families;  // all its names, the primary one first
  FaceStyle style;
  std::string file;
  unsigned index = 0;     // in a collection
  unsigned instance = 0;  // counted from 1; 0 for a font as it stands
  std::function<bool(char32_t)> has_character;
  std::string postscript_name = {};  // of this face alone: "OpenSans-Bold"
  bool is_own = false;               // from the fonts folder
  bool is_coloured = false;          // its letters may be layers or pictures, without an outline to sew
};

}  // namespace purnel

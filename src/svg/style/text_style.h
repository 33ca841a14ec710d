#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "fonts/font_face.h"
#include "svg/style/css_declarations.h"
#include "svg/style/length.h"

namespace purnel {

struct FontFamily {
  std::string name;
  bool generic = false;  // a kind of font, in small letters: "serif" without quotes
  friend auto operator<=>(const FontFamily&, const FontFamily&) = default;
};

/// The value of `font-family`. Names may be quoted, escaped, or bare and with digits in them.
std::vector<FontFamily> parse_font_family_list(std::string_view text);

enum class TextAnchor : std::uint8_t { Start, Middle, End };

/// The line of a font that is laid on the text's y.
enum class Baseline : std::uint8_t { Alphabetic, Middle, Central, Mathematical, Hanging, Top, Bottom };
std::string_view baseline_word(Baseline baseline);

/// Which letters are shown as capitals, whatever was typed.
enum class TextTransform : std::uint8_t { None, Uppercase, Lowercase, Capitalize };

/// How far letters are raised above those around them.
struct BaselineShift {
  SvgLength length;
  double lines = 0;  // in heights of the font, from its descender to its ascender
};

/// How letters are chosen and set.
struct TextStyle {
  // Every element has a style and few have text: the lists are shared, and null where nothing was said.
  std::shared_ptr<const std::vector<FontFamily>> family_list;
  std::shared_ptr<const std::vector<FontVariation>> variation_list;
  const std::vector<FontFamily>& families() const;
  const std::vector<FontVariation>& variations() const;

  double font_size = 16;
  FaceStyle face;
  SvgLength letter_spacing;  // in pixels, once `settle_text_style` has seen it
  SvgLength word_spacing;
  bool kerning = true;
  bool right_to_left = false;
  bool keeps_blanks = false;
  TextTransform letters = TextTransform::None;
  TextAnchor anchor = TextAnchor::Start;
  Baseline dominant_baseline = Baseline::Alphabetic;

  // What letters are sewn without:
  bool small_capitals = false;
  bool lined = false;  // under, over or through them
  bool downwards = false;

  // Never inherited by themselves:
  std::optional<Baseline> alignment_baseline;
  BaselineShift baseline_shift;
};

// Properties that aren't about text, and values that can't be read, change nothing.
void copy_text_property(Property property, const TextStyle& from, TextStyle& to);
void apply_text_property(const Declaration& declaration, const TextStyle& parent, TextStyle& style);

/// Turns lengths that go by the font's size into pixels. They count where they are written, not where they
/// are inherited.
void settle_text_style(TextStyle& style);

}  // namespace purnel

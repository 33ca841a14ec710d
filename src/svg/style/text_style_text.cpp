#include "svg/style/text_style_text.h"

#include <array>

#include "base/numbers.h"
#include "fonts/families.h"

namespace purnel {

namespace {

constexpr std::array<std::string_view, 3> slants = {"normal", "italic", "oblique"};
constexpr std::array<std::string_view, 3> anchors = {"start", "middle", "end"};

std::string pixels_text(double length) {
  return plain_number_text(length) + "px";
}

std::string families_text(const std::vector<FontFamily>& families) {
  std::string text;
  for (const auto& [name, generic] : families) {
    text += (text.empty() ? "" : ",") + (generic ? name : css_family_text(name, true));
  }
  return text.empty() ? "serif" : text;
}

std::string variations_text(const std::vector<FontVariation>& variations) {
  std::string text;
  for (const auto& [axis, value] : variations) {
    text += (text.empty() ? "" : ",") + css_family_text(axis, true) + " " + plain_number_text(value);
  }
  return text.empty() ? "normal" : text;
}

std::string shift_text(const BaselineShift& shift) {
  if (shift.lines == 0) return pixels_text(shift.length.value);
  return shift.lines > 0 ? "super" : "sub";
}

}  // namespace

void declare_text_style(std::string& declarations, const TextStyle& style, const StyleGuard& guard) {
  auto declare = [&](std::string_view name, std::string_view value) {
    guard.declare(declarations, name, value);
  };
  declare("font-family", families_text(style.families()));
  declare("font-size", pixels_text(style.font_size));
  declare("font-weight", plain_number_text(style.face.weight));
  declare("font-style", slants.at(static_cast<std::size_t>(style.face.slant)));
  declare("font-stretch", plain_number_text(style.face.stretch) + "%");
  declare("font-kerning", style.kerning ? "auto" : "none");
  declare("font-variation-settings", variations_text(style.variations()));
  declare("letter-spacing", pixels_text(style.letter_spacing.value));
  declare("word-spacing", pixels_text(style.word_spacing.value));
  declare("white-space", "pre");
  declare("text-transform", "none");
  declare("direction", style.right_to_left ? "rtl" : "ltr");
  declare("text-anchor", anchors.at(static_cast<std::size_t>(style.anchor)));
  declare("dominant-baseline", baseline_word(style.dominant_baseline));
  declare("alignment-baseline", style.alignment_baseline ? baseline_word(*style.alignment_baseline) : "auto");
  declare("baseline-shift", shift_text(style.baseline_shift));
}

}  // namespace purnel

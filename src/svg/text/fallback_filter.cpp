/*
 * Collects the characters that may come from other fonts. The constructor pairs each text element
 * that names a family itself with the text inside it, then allows that text's visible characters
 * if the family isn't there or draws none of them. The result is one set, which doesn't record the
 * element that a character came from.
 */
#include "svg/text/fallback_filter.h"

#include <string>
#include <vector>

#include "fonts/coverage.h"
#include "fonts/font_database.h"
#include "svg/style/css_selector.h"
#include "svg/style/text_style.h"

namespace purnel {

namespace {

// Elements in elements hold the same characters again. No drawing that can be laid out comes near this.
constexpr std::size_t most_effort = 2'000'000;

struct FontFamilyText {
  std::string family;
  std::string text;
};

/// What the element says itself: neither style rules nor what it inherits count.
std::string_view own_font_family(const XmlNode& element) {
  if (const XmlAttribute* style = plain_attribute(element, "style")) {
    for (const Declaration& declaration : parse_declarations(style->value)) {
      if (declaration.property == Property::FontFamily) return declaration.value;
    }
  }
  const XmlAttribute* attribute = plain_attribute(element, "font-family");
  return attribute == nullptr ? std::string_view() : attribute->value;
}

std::vector<FontFamilyText> font_family_texts(const XmlDocument& xml) {
  std::vector<FontFamilyText> texts;
  const std::vector<XmlNode>& nodes = xml.nodes();
  std::size_t effort = 0;
  // Once the limit is reached, elements further on are not looked at, so they add no characters.
  for (std::size_t i = 0; i < nodes.size() && effort < most_effort; ++i) {
    if (nodes[i].name != "text" && nodes[i].name != "tspan" && nodes[i].name != "textPath") continue;
    std::vector<FontFamily> families = parse_font_family_list(own_font_family(nodes[i]));
    if (families.empty() || families[0].generic) continue;
    std::string text;
    // Relies on nodes in document order: those inside node i follow it directly, and the first
    // whose parent comes before i ends the run.
    for (std::size_t inner = i + 1; inner < nodes.size() && nodes[inner].parent >= i; ++inner) {
      text += nodes[inner].text;
      effort += nodes[inner].text.size() + 1;
    }
    texts.push_back({std::move(families[0].name), std::move(text)});
  }
  return texts;
}

}  // namespace

FallbackFilter::FallbackFilter(const XmlDocument& xml) {
  for (const auto& [family, text] : font_family_texts(xml)) {
    std::u32string characters = visible_characters(text);
    bool installed = font_database().find(family) != nullptr;
    // Of three visible characters, two missing ones still allow nothing; only when all three are
    // missing are they let through.
    if (installed && missing_characters(family, text).size() != characters.size()) continue;
    allowed_.insert(characters.begin(), characters.end());
  }
}

}  // namespace purnel

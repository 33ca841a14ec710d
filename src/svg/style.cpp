/*
 * Works out an element's style from its parent's style and its own declarations. `style_of` copies
 * the parent, resets what is not inherited and lets `apply` carry out the declarations in the
 * order in which the cascade lists them, so that later ones override earlier ones. A value that
 * can't be read mostly leaves in force what stood before. `style_in_place` repeats this from the
 * root down, for an element whose parent's style is not at hand.
 */
#include "svg/style.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/numbers.h"
#include "base/unicode.h"

namespace purnel {

namespace {

// Serves "inherit", "initial", "unset" and the resets in `style_of`, which differ only in what
// they copy from. A new property needs a case here, or these words do nothing for it. Of a `font`
// only the size is kept, so it shares the case of `FontSize`.
void copy_property(Property property, const Style& from, Style& to) {
  switch (property) {
    case Property::Colour:
      to.colour = from.colour;
      break;
    case Property::Display:
      to.displayed = from.displayed;
      break;
    case Property::Fill:
      to.fill = from.fill;
      break;
    case Property::FillOpacity:
      to.fill_opacity = from.fill_opacity;
      break;
    case Property::FillRule:
      to.fill_rule = from.fill_rule;
      break;
    case Property::Font:
    case Property::FontSize:
      to.font_size = from.font_size;
      break;
    case Property::Opacity:
      to.opacity = from.opacity;
      break;
    case Property::StopColour:
      to.stop_colour = from.stop_colour;
      break;
    case Property::StopOpacity:
      to.stop_opacity = from.stop_opacity;
      break;
    case Property::Stroke:
      to.stroke = from.stroke;
      break;
    case Property::StrokeOpacity:
      to.stroke_opacity = from.stroke_opacity;
      break;
    case Property::StrokeWidth:
      to.stroke_width = from.stroke_width;
      break;
    case Property::Visibility:
      to.visible = from.visible;
      break;
  }
}

// The four properties named here are the ones that `style_of` resets. Both lists have to agree, or
// "unset" would give another result than no declaration at all.
bool is_inherited(Property property) {
  return property != Property::Display && property != Property::Opacity && property != Property::StopColour &&
         property != Property::StopOpacity;
}

/// An opacity as a number or in percent.
std::optional<double> parse_opacity(std::string_view text) {
  bool percent = text.ends_with('%');
  if (percent) text.remove_suffix(1);
  std::optional<double> value = parse_finite(text);
  if (!value) return std::nullopt;
  // "50%" gives 0.5, while "150%" is held to 1 and "-1" to 0.
  return std::clamp(percent ? *value / 100 : *value, 0.0, 1.0);
}

// Relative sizes count from the parent's size, not from one declared earlier on the same element:
// with a parent of 20, "larger" gives 24 and "150%" gives 30.
std::optional<double> parse_font_size(std::string_view text, double parent_size) {
  constexpr std::array<std::pair<std::string_view, double>, 8> words = {{{"xx-small", 9},
                                                                         {"x-small", 10},
                                                                         {"small", 13},
                                                                         {"medium", 16},
                                                                         {"large", 18},
                                                                         {"x-large", 24},
                                                                         {"xx-large", 32},
                                                                         {"xxx-large", 48}}};
  std::string lower = ascii_lower(text);
  for (const auto& [word, size] : words) {
    if (lower == word) return size;
  }
  if (lower == "larger") return parent_size * 1.2;
  if (lower == "smaller") return parent_size / 1.2;
  std::optional<SvgLength> length = parse_length(lower);
  if (!length || length->value < 0) return std::nullopt;
  return length->pixels(parent_size, parent_size);
}

/// The size in a `font` shorthand: the first piece that is one, up to a "/" and the line height.
std::optional<double> parse_font_shorthand(std::string_view text, double parent_size) {
  for (std::string_view piece : split_white_space(text)) {
    piece = piece.substr(0, piece.find('/'));
    // A bare number is a weight and must be passed over before sizes are tried. In "700 12px/1.5
    // serif" the 700 is skipped, "12px/1.5" is cut to "12px", and the result is 12.
    bool weight = parse_number(piece).has_value();
    if (weight) continue;
    if (std::optional<double> size = parse_font_size(piece, parent_size)) return size;
  }
  return std::nullopt;
}

template <class Value>
void set_if(const std::optional<Value>& value, Value& place) {
  // Without a value the place keeps what it had, and so an invalid declaration has no effect on
  // the one before it.
  if (value) place = *value;
}

}  // namespace

std::optional<PaintChoice> Styles::parse_paint(std::string_view text) {
  // The keywords compared below all fit into the first 32 characters; the colour itself is read
  // from the full text.
  std::string lower = ascii_lower(text.substr(0, 32));
  PaintChoice choice;
  if (lower.starts_with("url(")) {
    std::size_t end = text.find(')');
    if (end == text.npos) return std::nullopt;
    // The 4 is the length of "url(". From `url("#a") red` come the reference `#a`, without its
    // quotes, and the fallback `red`.
    std::string_view reference = trim(text.substr(4, end - 4));
    if (reference.size() >= 2 && (reference[0] == '"' || reference[0] == '\'')) {
      reference = reference.substr(1, reference.size() - 2);
    }
    std::string_view fallback = trim(text.substr(end + 1));
    // A fallback that is a reference again is ignored, so this function calls itself once at most,
    // however long a row of them the file holds.
    if (!fallback.empty() && !ascii_lower(fallback.substr(0, 4)).starts_with("url(")) {
      choice = parse_paint(fallback).value_or(PaintChoice{});
    }
    // Set last, since taking over the fallback replaces the whole choice. The fallback's kind and
    // colour stay beside the server, and are what is left when the reference names nothing.
    choice.server = ids_.find(reference);
    return choice;
  }
  if (lower == "none" || lower == "context-fill" || lower == "context-stroke") return choice;
  if (lower == "currentcolor") {
    choice.kind = PaintChoice::Kind::CurrentColour;
    return choice;
  }
  // A colour for printers may follow the one for screens.
  std::size_t for_print = text.find("icc-color(");
  // When the mark is missing, `npos` as a length takes the whole text.
  std::optional<CssColour> colour = parse_css_colour(text.substr(0, for_print));
  if (!colour) return std::nullopt;
  return PaintChoice{PaintChoice::Kind::Colour, *colour, XmlNode::none};
}

// The parent is passed apart from the style being built, because earlier declarations may have
// changed the latter: "inherit" after "red" must still bring back the parent's value.
void Styles::apply(const Declaration& declaration, const Style& parent, Style& style) {
  Property property = declaration.property;
  std::string_view value = declaration.value;
  if (value == "inherit") return copy_property(property, parent, style);
  if (value == "initial") return copy_property(property, Style{}, style);
  if (value == "unset") return copy_property(property, is_inherited(property) ? parent : Style{}, style);
  switch (property) {
    case Property::Colour:
      set_if(parse_css_colour(value), style.colour);
      break;
    case Property::Display:
      // Every word but "none" shows the element, so this property, unlike the others, has no
      // invalid value that would be ignored.
      style.displayed = ascii_lower(value) != "none";
      break;
    case Property::Fill:
      set_if(parse_paint(value), style.fill);
      break;
    case Property::FillOpacity:
      set_if(parse_opacity(value), style.fill_opacity);
      break;
    case Property::FillRule:
      if (ascii_lower(value) == "evenodd") style.fill_rule = FillRule::EvenOdd;
      if (ascii_lower(value) == "nonzero") style.fill_rule = FillRule::NonZero;
      break;
    case Property::Font:
      set_if(parse_font_shorthand(value, parent.font_size), style.font_size);
      break;
    case Property::FontSize:
      set_if(parse_font_size(value, parent.font_size), style.font_size);
      break;
    case Property::Opacity:
      set_if(parse_opacity(value), style.opacity);
      break;
    case Property::StopColour:
      set_if(parse_paint(value), style.stop_colour);
      break;
    case Property::StopOpacity:
      set_if(parse_opacity(value), style.stop_opacity);
      break;
    case Property::Stroke:
      set_if(parse_paint(value), style.stroke);
      break;
    case Property::StrokeOpacity:
      set_if(parse_opacity(value), style.stroke_opacity);
      break;
    case Property::StrokeWidth: {
      std::optional<SvgLength> width = parse_length(value);
      if (width && width->value >= 0) style.stroke_width = *width;
      break;
    }
    case Property::Visibility: {
      std::string word = ascii_lower(value);
      if (word == "visible") style.visible = true;
      if (word == "hidden" || word == "collapse") style.visible = false;
      break;
    }
  }
}

Style Styles::style_of(std::uint32_t element, const Style& parent) {
  // Inheritance is this copy; only the properties in the loop below start afresh.
  Style style = parent;
  for (Property own : {Property::Display, Property::Opacity, Property::StopColour, Property::StopOpacity}) {
    copy_property(own, Style{}, style);
  }
  for (const Declaration& declaration : cascade_.declarations(element)) apply(declaration, parent, style);
  // Letter heights count where they are written; what inherits the width gets pixels.
  if (style.stroke_width.unit == SvgLength::Unit::FontSize) {
    // This has to wait for the end of the loop, as the font size may be declared after the width.
    // Half a letter height at size 20 becomes 10 pixels, and stays 10 in a child with a larger
    // font.
    style.stroke_width = {style.stroke_width.pixels(0, style.font_size), SvgLength::Unit::Pixels};
  }
  return style;
}

Style Styles::style_in_place(std::uint32_t element) {
  // Collected from the element upwards, so the root stands last and the line is walked backwards.
  // The root itself gets the default style as its parent.
  std::vector<std::uint32_t> line{element};
  while (xml_.node(line.back()).parent != XmlNode::none) line.push_back(xml_.node(line.back()).parent);
  Style style;
  for (auto each = line.rbegin(); each != line.rend(); ++each) style = style_of(*each, style);
  return style;
}

// The current colour is looked up only here, in the style that is passed in. A fill inherited as
// "currentcolor" thus follows the colour of the element that uses it. A paint server is not
// considered: the answer is the fallback beside it.
std::optional<CssColour> plain_colour(const PaintChoice& choice, const Style& style) {
  if (choice.kind == PaintChoice::Kind::None) return std::nullopt;
  return choice.kind == PaintChoice::Kind::CurrentColour ? style.colour : choice.colour;
}

}  // namespace purnel

#include "svg/building/text_reader.h"

#include <algorithm>
#include <utility>

#include "base/error.h"
#include "base/text/ascii.h"
#include "base/text/scripts.h"
#include "base/text/unicode.h"
#include "svg/building/element_rules.h"
#include "svg/building/shape_paths.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

// Each element counts as a character too. A long poem has a tenth of these.
constexpr std::size_t most_characters = 100'000;
constexpr std::size_t most_bytes = 20'000'000;

// On one letter. Unicode holds this enough for any language, and shaping takes the square of their number.
constexpr std::size_t most_accents = 30;

/// The lengths of a list, up to the first that can't be read.
std::vector<double> length_list(const XmlNode& node, std::string_view name, double whole, double font_size) {
  std::vector<double> lengths;
  const XmlAttribute* attribute = plain_attribute(node, name);
  if (attribute == nullptr) return lengths;
  for (std::string_view piece : split_at_any(attribute->value, ", \t\r\n")) {
    if (piece.empty()) continue;
    std::optional<SvgLength> length = parse_length(piece);
    if (!length) break;
    lengths.push_back(length->pixels(whole, font_size));
  }
  return lengths;
}

/// The text in the letters that a style asks for. `begins_word` tells whether it starts a word.
std::string recased(std::string_view text, TextTransform letters, bool begins_word) {
  if (letters == TextTransform::Uppercase) return to_upper(text);
  if (letters == TextTransform::Lowercase) return to_lower(text);
  std::string capitalized;
  while (!text.empty()) {
    std::string letter;
    push_character(letter, take_character(text));
    capitalized += begins_word ? to_upper(letter) : letter;
    begins_word = is_xml_blank(static_cast<unsigned char>(letter[0]));
  }
  return capitalized;
}

/// Gathers the characters that count. Tabs and line breaks are blanks; unless blanks are kept, several in a
/// row are one, also across elements, and the text neither begins nor ends with one.
class Characters {
 public:
  void add(std::string_view data, const TextStyle& style) {
    std::string recased_data;
    if (style.letters != TextTransform::None) {
      recased_data = recased(data, style.letters, text_.empty() || text_.back() == U' ');
      data = recased_data;
    }
    while (!data.empty()) {
      char32_t c = take_character(data);
      accents_ = continues_letter(c) ? accents_ + 1 : 0;
      if (accents_ > most_accents) continue;
      bool blank = is_xml_blank(c);
      bool loose = blank && !style.keeps_blanks;
      if (loose && (text_.empty() || ends_loosely_)) continue;
      text_ += blank ? U' ' : c;
      ends_loosely_ = loose;
    }
  }

  std::size_t size() const { return text_.size(); }

  std::u32string take() {
    if (ends_loosely_) text_.pop_back();
    return std::move(text_);
  }

 private:
  std::u32string text_;
  bool ends_loosely_ = false;
  std::size_t accents_ = 0;
};

struct OpenElement {
  std::size_t index;
  std::uint32_t next;  // the XML node to read next
  Style style;
};

}  // namespace

SvgText TextReader::read(std::uint32_t element, const Style& style, const Transform& frame, Size viewport) {
  SvgText text;
  text.is_lettering = XmlDocument::attribute(xml_.node(element), "data-qm-lettering") != nullptr;
  text.elements.push_back(read_element(xml_.node(element), style, frame, viewport));
  Characters characters;
  std::vector<OpenElement> open{{0, xml_.node(element).first_child, style}};
  while (!open.empty()) {
    OpenElement& around = open.back();
    if (around.next == XmlNode::none) {
      text.elements[around.index].end = characters.size();
      open.pop_back();
      continue;
    }
    const XmlNode& node = xml_.node(around.next);
    std::uint32_t index = std::exchange(around.next, node.next_sibling);
    std::size_t before = characters.size();
    if (!node.is_element()) characters.add(node.text, around.style.text);
    count(characters.size() - before + (node.is_element() ? 1 : 0),
          node.text.size() + node.start_tag.end - node.start_tag.start);
    bool holds_text = node.name == "tspan" || node.name == "textPath" || node.name == "a";
    if (!holds_text || !is_svg_element(xml_, node) || !conditions_hold(node)) continue;

    Style own = styles_.style_of(index, around.style);
    if (!own.displayed) continue;
    own.opacity *= around.style.opacity;
    TextElement& inner = text.elements.emplace_back(read_element(node, own, frame, viewport));
    inner.parent = around.index;
    inner.start = characters.size();
    open.push_back({text.elements.size() - 1, node.first_child, std::move(own)});
  }
  text.characters = characters.take();
  for (TextElement& each : text.elements) {
    each.start = std::min(each.start, text.characters.size());
    each.end = std::min(each.end, text.characters.size());
  }
  return text;
}

void TextReader::count(std::size_t characters, std::size_t bytes) {
  characters_ += characters;
  bytes_ += bytes;
  if (characters_ > most_characters || bytes_ > most_bytes) throw Error("the drawing has too much text");
}

TextElement TextReader::read_element(const XmlNode& node, const Style& style, const Transform& frame,
                                     Size viewport) {
  if (node.name == "text") count(1, node.start_tag.end - node.start_tag.start);
  LengthFrame lengths{viewport, style.text.font_size};
  TextElement element;
  element.style = style.text;
  element.visible = style.visible && style.opacity > 0;
  element.fill = paints_.fill_of(style, viewport, true);
  element.stroke = paints_.stroke_of(style, frame, viewport, true);
  if (node.name == "a") return element;

  if (std::optional<SvgLength> length = length_attribute(node, "textLength"); length && length->value > 0) {
    const XmlAttribute* adjust = plain_attribute(node, "lengthAdjust");
    element.text_length = lengths.x(*length);
    element.stretches_glyphs = adjust != nullptr && adjust->value == "spacingAndGlyphs";
  }
  if (node.name == "textPath") {
    element.on_path = read_path(node, lengths);
    return element;
  }
  element.x = length_list(node, "x", viewport.width, lengths.font_size);
  element.y = length_list(node, "y", viewport.height, lengths.font_size);
  element.dx = length_list(node, "dx", viewport.width, lengths.font_size);
  element.dy = length_list(node, "dy", viewport.height, lengths.font_size);
  element.rotate = length_list(node, "rotate", 0, 0);
  return element;
}

TextOnPath TextReader::read_path(const XmlNode& node, const LengthFrame& lengths) {
  std::uint32_t target = ids_.find_href(node);
  if (target == XmlNode::none) return {std::make_shared<const TextPath>()};
  const XmlNode& shape = xml_.node(target);
  std::shared_ptr<const TextPath>& path = paths_[target];
  if (!path) {
    Style style = styles_.style_of(target, {});
    Transform transform = own_transform(shape, style, lengths);
    path = std::make_shared<const TextPath>(shape_commands(shape, style, lengths), transform, target);
  }
  SvgLength offset = length_attribute(node, "startOffset").value_or(SvgLength{});
  double start = offset.pixels(path->length(), lengths.font_size);
  // A path may say how long it is to be taken for.
  std::optional<SvgLength> said = length_attribute(shape, "pathLength");
  if (said && said->value > 0 && offset.unit != SvgLength::Unit::Percent)
    start *= path->length() / said->value;
  return {path, start};
}

}  // namespace purnel

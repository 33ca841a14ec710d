#include "svg/style/css_selector.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/text/ascii.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

// A set of compounds is kept in the bits of one number.
constexpr std::size_t most_compounds = 64;

bool is_name_character(char c) {
  return is_ascii_letter_or_digit(c) || c == '-' || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}

/// "\31 " is the character with that number, "\:" the colon itself.
void take_escape(std::string_view& text, std::string& name) {
  text.remove_prefix(1);
  char32_t number = 0;
  std::size_t digits = 0;
  while (digits < 6 && digits < text.size() && hex_digit(text[digits]) >= 0) {
    number = number * 16 + static_cast<char32_t>(hex_digit(text[digits++]));
  }
  if (digits > 0) {
    text.remove_prefix(digits);
    if (text.starts_with(' ')) text.remove_prefix(1);
    push_character(name, number);
  } else if (!text.empty()) {
    push_character(name, take_character(text));
  }
}

bool take_blanks(std::string_view& text) {
  std::size_t size = text.size();
  text = text.substr(std::min(text.find_first_not_of(" \t\r\n\f"), size));
  return text.size() != size;
}

bool has_word(std::string_view words, std::string_view word) {
  if (word.empty()) return false;
  constexpr std::string_view blanks = " \t\r\n\f";
  for (std::size_t at = words.find(word); at != words.npos; at = words.find(word, at + 1)) {
    std::size_t end = at + word.size();
    bool starts = at == 0 || blanks.find(words[at - 1]) != blanks.npos;
    if (starts && (end == words.size() || blanks.find(words[end]) != blanks.npos)) return true;
  }
  return false;
}

}  // namespace

std::string take_css_name(std::string_view& text) {
  std::string name;
  while (!text.empty() && (is_name_character(text[0]) || text[0] == '\\')) {
    if (text[0] == '\\') {
      take_escape(text, name);
    } else {
      name += text[0];
      text.remove_prefix(1);
    }
  }
  return name;
}

const XmlAttribute* plain_attribute(const XmlNode& node, std::string_view name) {
  for (const XmlAttribute& attribute : node.attributes) {
    if (attribute.name == name && attribute.prefix.empty()) return &attribute;
  }
  return nullptr;
}

bool CssSelector::take_attribute_test(std::string_view& text, Compound& compound) {
  text.remove_prefix(1);
  take_blanks(text);
  AttributeTest test{take_css_name(text), 0, {}};
  take_blanks(text);
  if (test.name.empty() || text.empty()) return false;
  if (text[0] != ']') {
    test.relation = text[0];
    if (test.relation != '=') text.remove_prefix(1);
    if (!text.starts_with('=') || std::string_view("=~|^$*").find(test.relation) == std::string_view::npos) {
      return false;
    }
    text.remove_prefix(1);
    take_blanks(text);
    if (text.starts_with('"') || text.starts_with('\'')) {
      std::size_t end = text.find(text[0], 1);
      if (end == text.npos) return false;
      test.value = text.substr(1, end - 1);
      text.remove_prefix(end + 1);
    } else {
      test.value = take_css_name(text);
    }
    take_blanks(text);
  }
  if (!text.starts_with(']')) return false;
  text.remove_prefix(1);
  compound.attributes.push_back(std::move(test));
  return true;
}

bool CssSelector::take_part(std::string_view& text, Compound& compound) {
  constexpr std::string_view first_child = ":first-child";
  if (text[0] == '[') return take_attribute_test(text, compound);
  if (text.starts_with(first_child)) {
    text.remove_prefix(first_child.size());
    compound.first_child = true;
    return true;
  }
  char mark = text[0];
  if (mark != '#' && mark != '.') return false;
  text.remove_prefix(1);
  std::string name = take_css_name(text);
  if (name.empty()) return false;
  (mark == '#' ? compound.ids : compound.classes).push_back(std::move(name));
  return true;
}

std::optional<CssSelector> CssSelector::parse(std::string_view text) {
  CssSelector selector;
  text = trim(text);
  bool child = false;
  while (!text.empty()) {
    Compound compound;
    compound.child_of_previous = child;
    if (text[0] == '*') {
      text.remove_prefix(1);
    } else {
      compound.type = take_css_name(text);
      if (compound.type.empty() && std::string_view("#.[:").find(text[0]) == std::string_view::npos) {
        return std::nullopt;
      }
    }
    while (!text.empty() && std::string_view("#.[:").find(text[0]) != std::string_view::npos) {
      if (!take_part(text, compound)) return std::nullopt;
    }
    bool blank = take_blanks(text);
    child = text.starts_with('>');
    if (child) text.remove_prefix(1);
    take_blanks(text);
    if (!text.empty() && !blank && !child) return std::nullopt;
    std::size_t tests = compound.classes.size() + compound.attributes.size() + (compound.first_child ? 1 : 0);
    selector.weight_ += static_cast<std::uint32_t>((compound.ids.size() << 20) + (tests << 10)) +
                        (compound.type.empty() ? 0 : 1);
    selector.compounds_.push_back(std::move(compound));
  }
  if (selector.compounds_.empty() || selector.compounds_.size() > most_compounds || child)
    return std::nullopt;
  return selector;
}

std::string CssSelector::key() const {
  const Compound& own = compounds_.back();
  if (!own.ids.empty()) return "#" + own.ids.front();
  if (!own.classes.empty()) return "." + own.classes.front();
  return own.type;
}

bool CssSelector::holds(const Compound& compound, const XmlDocument& xml, const XmlNode& node,
                        std::uint64_t& effort) {
  ++effort;
  if (!compound.type.empty() && compound.type != node.name) return false;
  effort += (compound.ids.size() + compound.classes.size() + compound.attributes.size()) *
            (1 + node.attributes.size() / 8);
  if (!compound.ids.empty()) {
    const XmlAttribute* id = plain_attribute(node, "id");
    if (id == nullptr) return false;
    if (!std::all_of(compound.ids.begin(), compound.ids.end(),
                     [&](const std::string& each) { return each == id->value; })) {
      return false;
    }
  }
  for (const std::string& name : compound.classes) {
    const XmlAttribute* classes = plain_attribute(node, "class");
    if (classes == nullptr) return false;
    effort += classes->value.size() / 16;
    if (!has_word(classes->value, name)) return false;
  }
  for (const AttributeTest& test : compound.attributes) {
    const XmlAttribute* attribute = plain_attribute(node, test.name);
    if (attribute == nullptr) return false;
    std::string_view value = attribute->value;
    effort += value.size() / 16;
    std::string_view wanted = test.value;
    bool passed = true;
    if (test.relation == '=') passed = value == wanted;
    if (test.relation == '~') passed = has_word(value, wanted);
    if (test.relation == '|')
      passed = value.starts_with(wanted) && (value.size() == wanted.size() || value[wanted.size()] == '-');
    if (test.relation == '^') passed = !wanted.empty() && value.starts_with(wanted);
    if (test.relation == '$') passed = !wanted.empty() && value.ends_with(wanted);
    if (test.relation == '*') passed = !wanted.empty() && value.find(wanted) != value.npos;
    if (!passed) return false;
  }
  if (compound.first_child && node.parent != XmlNode::none) {
    std::uint32_t first = xml.node(node.parent).first_child;
    for (; !xml.node(first).is_element(); ++effort) first = xml.node(first).next_sibling;
    return &xml.node(first) == &node;
  }
  return true;
}

bool CssSelector::matches(const XmlDocument& xml, std::uint32_t element, std::uint64_t& effort) const {
  if (!holds(compounds_.back(), xml, xml.node(element), effort)) return false;
  // On the way up from the element: the compounds that this ancestor may meet, and those that any ancestor
  // from here on may meet. All ways are followed at once, so no selector takes long.
  std::uint64_t next = 0;
  std::uint64_t anywhere = 0;
  auto expect_before = [&](std::size_t met) {
    std::uint64_t bit = std::uint64_t{1} << (met - 1);
    (compounds_[met].child_of_previous ? next : anywhere) |= bit;
  };
  std::size_t last = compounds_.size() - 1;
  if (last == 0) return true;
  expect_before(last);
  for (std::uint32_t up = xml.node(element).parent; up != XmlNode::none; up = xml.node(up).parent) {
    std::uint64_t wanted = next | anywhere;
    next = 0;
    for (std::size_t i = 0; i < last; ++i) {
      if ((wanted >> i & 1) == 0 || !holds(compounds_[i], xml, xml.node(up), effort)) continue;
      if (i == 0) return true;
      expect_before(i);
    }
    if ((next | anywhere) == 0) return false;
  }
  return false;
}

}  // namespace purnel

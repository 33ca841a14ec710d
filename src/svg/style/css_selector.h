#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/encodings/xml.h"

namespace purnel {

/// Which elements a style rule is for: "g.leaf > path[fill]".
class CssSelector {
 public:
  /// None for selectors with anything but types, classes, ids, attributes, `:first-child`, descendants and
  /// children.
  static std::optional<CssSelector> parse(std::string_view text);

  /// Adds to `effort` what it took, so that the caller can stop before a hostile file takes hours.
  bool matches(const XmlDocument& xml, std::uint32_t element, std::uint64_t& effort) const;

  /// Of two rules for one element the one with the greater weight wins.
  std::uint32_t weight() const { return weight_; }

  /// What an element must have to match: "#id", ".class", a type, or nothing. For finding it quickly.
  std::string key() const;

 private:
  struct AttributeTest {
    std::string name;
    char relation;  // 0 for "is there", "=" for the whole value, else the character before the "="
    std::string value;
  };

  /// All that is asked of one element.
  struct Compound {
    std::string type;  // empty for any
    std::vector<std::string> ids;
    std::vector<std::string> classes;
    std::vector<AttributeTest> attributes;
    bool first_child = false;
    bool child_of_previous = false;  // else any descendant of it
  };

  static bool take_part(std::string_view& text, Compound& compound);
  static bool take_attribute_test(std::string_view& text, Compound& compound);
  static bool holds(const Compound& compound, const XmlDocument& xml, const XmlNode& node,
                    std::uint64_t& effort);

  std::vector<Compound> compounds_;  // as written: the element itself last
  std::uint32_t weight_ = 0;
};

/// Takes a name off the front of a style sheet, with its escapes resolved; empty when there is none.
std::string take_css_name(std::string_view& text);

/// The attribute of this name that has no prefix; null when there is none.
const XmlAttribute* plain_attribute(const XmlNode& node, std::string_view name);

}  // namespace purnel

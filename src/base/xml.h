#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace purnel {

/// A stretch of a text, by byte offsets.
struct TextRange {
  std::size_t start = 0;
  std::size_t end = 0;
  friend bool operator==(const TextRange&, const TextRange&) = default;
};

struct XmlAttribute {
  std::string name;       // without its prefix
  std::string prefix;     // empty when it has none
  std::string value;      // references and entities resolved
  TextRange whole;        // name, "=" and the quoted value
  TextRange value_range;  // between the quotes, as it stands in the text
  char quote = '"';
};

/// An element or a piece of character data. Nodes name each other by their place in `XmlDocument::nodes`.
struct XmlNode {
  static constexpr std::uint32_t none = 0xffffffff;

  bool is_element() const { return !name.empty(); }

  std::string name;  // without its prefix; empty for character data
  std::string prefix;
  std::string namespace_uri;
  std::string text;  // of character data
  std::vector<XmlAttribute> attributes;
  std::uint32_t parent = none;
  std::uint32_t first_child = none;
  std::uint32_t last_child = none;
  std::uint32_t next_sibling = none;
  TextRange range;           // from the start tag to the end of the end tag
  TextRange start_tag;       // "<" to ">", both included
  bool from_entity = false;  // it came out of a declared entity: its ranges are those of the reference
};

/// One XML text as a tree that knows where everything stands in the text, so that an edit can replace
/// just the bytes it means.
///
/// Document type declarations are read and their entities resolved; entity bombs, absurd depth and
/// anything fetched from outside are refused. Namespaces are resolved but nobody has to compare them.
class XmlDocument {
 public:
  /// Throws an `Error` that names the line when the text is not well-formed.
  static XmlDocument parse(std::string_view text);

  /// In document order: the root element comes first and a node's descendants follow it at once.
  const std::vector<XmlNode>& nodes() const { return nodes_; }
  const XmlNode& root() const { return nodes_.front(); }
  const XmlNode& node(std::uint32_t index) const { return nodes_.at(index); }

  /// The attribute with this local name, whatever its prefix; null when there is none.
  static const XmlAttribute* attribute(const XmlNode& node, std::string_view name);

 private:
  std::vector<XmlNode> nodes_;
};

}  // namespace purnel

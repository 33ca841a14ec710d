#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <span>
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

/// Its texts are part of the `XmlDocument` that it belongs to, as are those of an `XmlNode`.
struct XmlAttribute {
  std::string_view name;    // without its prefix
  std::string_view prefix;  // empty when it has none
  std::string_view namespace_uri;
  std::string_view value;  // references and entities resolved
  TextRange whole;         // name, "=" and the quoted value
  TextRange value_range;   // between the quotes, as it stands in the text
  char quote = '"';
};

/// An element or a piece of character data. Nodes name each other by their place in `XmlDocument::nodes`.
struct XmlNode {
  static constexpr std::uint32_t none = 0xffffffff;

  bool is_element() const { return !name.empty(); }

  std::string_view name;  // without its prefix; empty for character data
  std::string_view prefix;
  std::string_view namespace_uri;            // empty also when nobody declared the prefix
  std::string_view text;                     // of character data
  std::span<const XmlAttribute> attributes;  // `xmlns` ones included
  std::uint32_t parent = none;
  std::uint32_t first_child = none;
  std::uint32_t last_child = none;
  std::uint32_t next_sibling = none;
  TextRange range;           // from the start tag to the end of the end tag
  TextRange start_tag;       // "<" to ">", both included
  TextRange end_tag;         // empty, at the end of `range`, for an element closed by "/>"
  bool from_entity = false;  // it came out of a declared entity: its ranges are those of the reference
};

/// One XML text as a tree that knows where everything stands in the text, so that an edit can replace
/// just the bytes it means.
///
/// The text is UTF-8, whatever its own declaration says. Document type declarations are read and their
/// entities resolved; entity bombs, elements nested deeper than `deepest` and anything fetched from
/// outside are refused. Namespaces are resolved but nobody has to compare them, and a prefix that was
/// never declared is no fault.
class XmlDocument {
 public:
  static constexpr std::size_t deepest = 1000;

  /// Throws an `Error` that names the line when the text is not well-formed.
  static XmlDocument parse(std::string_view text);

  XmlDocument(XmlDocument&&) = default;
  XmlDocument& operator=(XmlDocument&&) = default;

  /// In document order: the root element comes first and a node's descendants follow it at once.
  const std::vector<XmlNode>& nodes() const { return nodes_; }
  const XmlNode& root() const { return nodes_.front(); }
  const XmlNode& node(std::uint32_t index) const { return nodes_.at(index); }

  /// The attribute with this local name, whatever its prefix; null when there is none.
  static const XmlAttribute* attribute(const XmlNode& node, std::string_view name);

 private:
  class Reader;
  XmlDocument() = default;

  std::vector<XmlNode> nodes_;
  std::vector<XmlAttribute> attributes_;
  std::deque<std::string> texts_;  // what the nodes' texts are parts of; the whole XML text comes first
};

/// For an attribute value that stands between two of these quotes. Tabs and line breaks go by their numbers,
/// as they would read back as blanks; other control characters, which XML can't hold, are dropped.
std::string xml_escape(std::string_view text, char quote = '"');

}  // namespace purnel

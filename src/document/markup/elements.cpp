/*
 * Looks up ids, attributes and neighbours in parsed XML, and fits new markup to a document whose
 * elements have a prefix. Nodes are named by their index, and the search for a previous sibling
 * relies on a parent having a lower index than its children.
 */
#include "document/markup/elements.h"

#include <algorithm>
#include <array>

#include "svg/style/css_selector.h"

namespace purnel {

const XmlAttribute* id_attribute(const XmlNode& element) {
  return plain_attribute(element, "id");
}

std::string_view id_of(const XmlNode& element) {
  const XmlAttribute* id = id_attribute(element);
  return id ? std::string_view(id->value) : std::string_view();
}

std::string_view value_of(const XmlNode& element, std::string_view name) {
  const XmlAttribute* attribute = XmlDocument::attribute(element, name);
  return attribute ? attribute->value : std::string_view();
}

bool is_shape_element(const XmlNode& element) {
  constexpr std::array<std::string_view, 8> names{"path",   "rect",    "line",    "text",
                                                  "circle", "ellipse", "polygon", "polyline"};
  return std::find(names.begin(), names.end(), element.name) != names.end();
}

std::unordered_map<std::string_view, std::uint32_t> id_index(const XmlDocument& xml) {
  std::unordered_map<std::string_view, std::uint32_t> index;
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    // `emplace` leaves an entry that is there, so the first element keeps a repeated id. The keys
    // are views: the map must not outlive the ids' text.
    if (const XmlAttribute* id = id_attribute(xml.node(i))) index.emplace(id->value, i);
  }
  return index;
}

const XmlNode* previous_element(const XmlDocument& xml, std::uint32_t element) {
  std::uint32_t parent = xml.node(element).parent;
  if (parent == XmlNode::none) return nullptr;
  // Going back from the element, deeper nodes fail the parent test. For a first child the loop
  // ends without a result.
  for (std::uint32_t i = element - 1; i > parent; --i) {
    if (xml.node(i).parent == parent && xml.node(i).is_element()) return &xml.node(i);
  }
  return nullptr;
}

std::string namespace_attribute(const XmlNode& root) {
  return root.prefix.empty() ? "" : R"( xmlns="http://www.w3.org/2000/svg")";
}

std::string with_root_prefix(std::string_view elements, const XmlNode& root) {
  if (root.prefix.empty()) return std::string(elements);
  std::string text;
  for (std::size_t i = 0; i < elements.size(); ++i) {
    text += elements[i];
    // With the prefix "svg", "<g></g>" becomes "<svg:g></svg:g>". Each "<" is taken for the start
    // of a tag, so the elements must hold no comments or CDATA.
    bool name_follows = text.ends_with("</") || (elements[i] == '<' && !elements.substr(i).starts_with("</"));
    if (name_follows) text.append(root.prefix).append(":");
  }
  return text;
}

}  // namespace purnel

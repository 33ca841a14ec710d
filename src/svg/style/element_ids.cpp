#include "svg/style/element_ids.h"

#include <algorithm>
#include <array>

#include "base/text/percent.h"
#include "base/text/unicode.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

// Drawing programs chain two or three.
constexpr std::size_t longest_chain = 100;

}  // namespace

std::uint32_t ElementIds::find(std::string_view reference) {
  reference = trim(reference);
  if (!reference.starts_with('#')) return XmlNode::none;
  if (elements_.empty()) {
    for (std::uint32_t i = 0; i < xml_.nodes().size(); ++i) {
      const XmlAttribute* id = plain_attribute(xml_.node(i), "id");
      if (id != nullptr) elements_.emplace(id->value, i);
    }
  }
  std::string_view id = reference.substr(1);
  auto found = elements_.find(id);
  if (found == elements_.end()) found = elements_.find(percent_decoded(id).bytes);
  return found == elements_.end() ? XmlNode::none : found->second;
}

std::uint32_t ElementIds::find_href(const XmlNode& node) {
  const XmlAttribute* href = plain_attribute(node, "href");
  if (href == nullptr) href = XmlDocument::attribute(node, "href");
  return href == nullptr ? XmlNode::none : find(href->value);
}

std::vector<const XmlNode*> ElementIds::reference_chain(std::uint32_t element) {
  std::vector<const XmlNode*> chain;
  while (element != XmlNode::none && chain.size() < longest_chain) {
    const XmlNode* node = &xml_.node(element);
    if (std::find(chain.begin(), chain.end(), node) != chain.end()) break;
    chain.push_back(node);
    element = find_href(*node);
  }
  return chain;
}

std::string typed_name(const XmlNode& element) {
  std::string name;
  for (const XmlAttribute& attribute : element.attributes) {
    if (attribute.name != "data-name" && (attribute.prefix != "serif" || attribute.name != "id") &&
        (attribute.prefix != "inkscape" || attribute.name != "label"))
      continue;
    if (attribute.value == name) continue;  // a drawing that went through two programs
    if (!name.empty()) name += ' ';
    name += attribute.value;
  }
  return name;
}

const XmlAttribute* inherited_attribute(const std::vector<const XmlNode*>& chain, std::string_view name) {
  for (const XmlNode* node : chain) {
    if (const XmlAttribute* attribute = plain_attribute(*node, name)) return attribute;
  }
  return nullptr;
}

std::vector<bool> set_aside_nodes(const XmlDocument& xml) {
  constexpr std::array<std::string_view, 7> names{"defs",    "mask",     "symbol",  "marker",
                                                  "pattern", "clipPath", "metadata"};
  std::vector<bool> aside(xml.nodes().size());
  for (std::uint32_t i = 1; i < xml.nodes().size(); ++i) {
    std::uint32_t parent = xml.node(i).parent;
    aside[i] = aside[parent] || std::find(names.begin(), names.end(), xml.node(parent).name) != names.end();
  }
  return aside;
}

}  // namespace purnel

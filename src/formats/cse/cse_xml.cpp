/*
 * Parses the XML of a CSE file and finds elements in it by name. A `CseElement` is no more than a
 * pointer to the document and an index into its nodes, so copies are cheap and the document must
 * outlive them. The searches below an element all go through `visit_below`, which relies on the
 * nodes standing in document order.
 */
#include "formats/cse/cse_xml.h"

#include <algorithm>
#include <string>

#include "base/error.h"
#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

XmlDocument parse_cse_xml(std::string_view text) {
  constexpr std::size_t deepest = 24;
  XmlDocument document = XmlDocument::parse(text);
  const std::vector<XmlNode>& nodes = document.nodes();
  std::vector<std::size_t> depths(nodes.size());
  // A parent stands before its children, so its depth is known by now. The root is left out and
  // keeps depth 0.
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    depths[i] = depths[nodes[i].parent] + 1;
    if (depths[i] > deepest) throw Error("its elements are nested too deep");
  }
  return document;
}

bool CseElement::is(std::string_view name) const {
  return is_same_word(node().name, name);
}

std::optional<std::string_view> CseElement::id() const {
  for (const XmlAttribute& attribute : node().attributes) {
    if (is_same_word(attribute.name, "id")) return trim(attribute.value);
  }
  return std::nullopt;
}

std::optional<std::string_view> CseElement::text() const {
  if (node().first_child == XmlNode::none) return std::nullopt;
  const XmlNode& first = document_->node(node().first_child);
  if (first.is_element()) return std::nullopt;
  return trim(first.text);
}

template <class Use>
void CseElement::visit_below(Use use) const {
  // The first node whose parent stands before this one is outside it. Below node 3, nodes 4, 5 and
  // 6 with parents 3, 4 and 3 are visited; node 7 with parent 0 ends the walk.
  const std::vector<XmlNode>& nodes = document_->nodes();
  // What lies below a node follows it at once.
  for (std::size_t i = index_ + 1; i < nodes.size() && nodes[i].parent >= index_; ++i) {
    if (nodes[i].is_element() && use(CseElement(*document_, i))) return;
  }
}

std::vector<CseElement> CseElement::below() const {
  std::vector<CseElement> elements;
  visit_below([&](CseElement element) {
    elements.push_back(element);
    return false;
  });
  return elements;
}

std::vector<CseElement> CseElement::below(std::string_view name) const {
  std::vector<CseElement> elements = below();
  std::erase_if(elements, [&](const CseElement& element) { return !element.is(name); });
  return elements;
}

std::optional<std::string_view> CseElement::text_of(std::string_view name) const {
  std::optional<std::string_view> text;
  visit_below([&](CseElement element) {
    if (!element.is(name)) return false;
    // The first match ends the search even if it holds no text.
    text = element.text();
    return true;
  });
  return text;
}

std::optional<double> CseElement::number_of(std::string_view name) const {
  std::optional<std::string_view> text = text_of(name);
  if (!text) return std::nullopt;
  std::string number(*text);
  // Makes "12,5" into "12.5".
  std::replace(number.begin(), number.end(), ',', '.');
  return parse_number(number);
}

std::vector<CseElement> cse_elements(const XmlDocument& document) {
  std::vector<CseElement> elements;
  for (std::size_t i = 0; i < document.nodes().size(); ++i) {
    if (document.nodes()[i].is_element()) elements.emplace_back(document, i);
  }
  return elements;
}

}  // namespace purnel

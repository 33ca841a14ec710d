/*
 * Looks up elements by id in an index of the whole document, which the first reference beginning
 * with "#" builds. `find_href` only picks the attribute and leaves the search to `find`.
 */
#include "svg/element_ids.h"

#include "base/unicode.h"
#include "svg/css_selector.h"

namespace purnel {

std::uint32_t ElementIds::find(std::string_view reference) {
  reference = trim(reference);
  if (!reference.starts_with('#')) return XmlNode::none;
  if (elements_.empty()) {
    for (std::uint32_t i = 0; i < xml_.nodes().size(); ++i) {
      const XmlAttribute* id = plain_attribute(xml_.node(i), "id");
      // `emplace` keeps an entry that is already there, so document order decides between equal
      // ids.
      if (id != nullptr) elements_.emplace(id->value, i);
    }
  }
  auto found = elements_.find(reference.substr(1));
  return found == elements_.end() ? XmlNode::none : found->second;
}

std::uint32_t ElementIds::find_href(const XmlNode& node) {
  const XmlAttribute* href = plain_attribute(node, "href");
  if (href == nullptr) href = XmlDocument::attribute(node, "href");
  return href == nullptr ? XmlNode::none : find(href->value);
}

}  // namespace purnel

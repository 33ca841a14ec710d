#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/encodings/xml.h"

namespace purnel {

/// Finds the elements that references name. Of several with one id the first counts.
class ElementIds {
 public:
  explicit ElementIds(const XmlDocument& xml) : xml_(xml) {}

  /// The element that "#id" names, also with "%C3%A9" for "é"; `XmlNode::none` for a missing one or one in
  /// another file.
  std::uint32_t find(std::string_view reference);

  /// The same for what an element's `href` names.
  std::uint32_t find_href(const XmlNode& node);

  /// An element, the one that its `href` names, and so on: gradients and patterns take from the later ones
  /// what they lack themselves.
  std::vector<const XmlNode*> reference_chain(std::uint32_t element);

 private:
  const XmlDocument& xml_;
  std::unordered_map<std::string_view, std::uint32_t> elements_;  // filled when first needed
};

/// What its author typed as an element's name. Ids have to differ, so drawing programs make others of it:
/// Illustrator keeps the name in `data-name`, Affinity in `serif:id` and Inkscape in `inkscape:label`.
std::string typed_name(const XmlNode& element);

/// The attribute of the first element in a chain that has it; null when none does.
const XmlAttribute* inherited_attribute(const std::vector<const XmlNode*>& chain, std::string_view name);

/// For every node, whether it stands inside `defs`, `symbol`, `mask` or another element whose content is
/// drawn elsewhere or never.
std::vector<bool> set_aside_nodes(const XmlDocument& xml);

}  // namespace purnel

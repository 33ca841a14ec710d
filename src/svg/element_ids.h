#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>

#include "base/xml.h"

namespace purnel {

/// Finds the elements that references name. Of several with one id the first counts.
class ElementIds {
 public:
  explicit ElementIds(const XmlDocument& xml) : xml_(xml) {}

  /// The element that "#id" names; `XmlNode::none` for a missing one or one in another file.
  std::uint32_t find(std::string_view reference);

  /// The same for what an element's `href` names.
  std::uint32_t find_href(const XmlNode& node);

 private:
  const XmlDocument& xml_;
  std::unordered_map<std::string_view, std::uint32_t> elements_;  // filled when first needed
};

}  // namespace purnel

#pragma once

#include <cstdint>

#include "base/encodings/xml.h"

namespace purnel {

/// Answers where the elements of an XML text stand after one `text`, and perhaps the guide before it, were
/// replaced. `SvgTree::with_text` needs it.
struct TextReplacement {
  std::uint32_t old_element = 0;
  std::uint32_t new_element = 0;
  std::uint32_t growth = 0;  // in nodes; wraps around when there are fewer

  TextReplacement(const XmlDocument& before, const XmlDocument& after, std::uint32_t old_text,
                  std::uint32_t new_text)
      : old_element(old_text),
        new_element(new_text),
        growth(static_cast<std::uint32_t>(after.nodes().size() - before.nodes().size())) {}

  std::uint32_t renumbered(std::uint32_t element) const {
    if (element == XmlNode::none || element < old_element) return element;
    return element == old_element ? new_element : element + growth;
  }
};

}  // namespace purnel

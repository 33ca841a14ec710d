#pragma once

#include <cstddef>
#include <cstdint>

#include "document/document.h"

namespace purnel {

/// The curves of an object's element, of which its `outline` has only points.
struct DrawnOutline {
  BezierPath path;      // in the design's frame
  Transform to_design;  // from the element's own units
  std::uint32_t element = XmlNode::none;
};

/// Where `use` shows an element several times, its first time counts. Throws an `Error` when there is no such
/// object, and for text.
DrawnOutline drawn_path(const Document& document, std::size_t index);

}  // namespace purnel
